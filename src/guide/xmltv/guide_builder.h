#pragma once

#include "catalog/catalog.h"
#include "guide/xmltv/stored_guide.h"

/// What a guide file is made from.
struct GuideBuild {
  QString documentPath; ///< XMLTV, plain or gzip
  QList<GuideChannel> channels;
  QDateTime at; ///< programmes are kept from a day before it to two days after it
  QString url;  ///< for the head
};

/// Matches the document's channels with the source's, by guide id and by name, and gathers their
/// programmes: at most 300 each. A fault in the document costs the element that it lies in. Fails
/// when the document is no guide at all. Blocks.
Result<StoredGuide> gatherGuide(const GuideBuild& build);

/// Gathers the guide, writes it to `path` and flushes it to the disk. Gives the number of channels
/// that got programmes. Blocks.
Result<int> buildGuideFile(const GuideBuild& build, const QString& path);
