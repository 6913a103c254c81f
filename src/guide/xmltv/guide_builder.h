#pragma once

#include "catalog/catalog.h"
#include "guide/xmltv/stored_guide.h"

/// What a guide file is made from.
struct GuideBuild {
  QString document; ///< a file with XMLTV, plain or gzip
  QList<GuideChannel> channels;
  QDateTime at;        ///< programmes are kept from a day before it to two days after it
  QString url;         ///< for the head
  bool isPart = false; ///< for `joinGuideFiles`: how sure a match is stands before the channel's id
};

/// Matches the document's channels with the source's, by guide id and by name, and gathers their
/// programmes: at most 300 each. A fault in the document costs the element that it lies in. Fails
/// when the document is no guide at all. Blocks.
Result<StoredGuide> gatherGuide(const GuideBuild& build);

/// Gathers the guide, writes it to `path` and flushes it to the disk. Blocks.
Result<XmltvStatus> buildGuideFile(const GuideBuild& build, const QString& path);

/// The guides of one source, each in a file of its own.
struct GuideJoin {
  QStringList parts; ///< of two that know a channel equally well, the first counts
  QString before;    ///< the guide up to now: it stands in while a part is missing
  QDateTime at;
  QString url;
};

/// Makes one guide file of several. It is as old as the oldest of them. Blocks.
Result<XmltvStatus> joinGuideFiles(const GuideJoin& join, const QString& path);
