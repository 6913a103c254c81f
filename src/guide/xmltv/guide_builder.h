#pragma once

#include "catalog/catalog.h"
#include "guide/xmltv/stored_guide.h"

/// What a guide file is made from.
struct GuideBuild {
  QStringList documents; ///< files with XMLTV, plain or gzip
  QList<GuideChannel> channels;
  QDateTime at; ///< programmes are kept from a day before it to two days after it
  QString url;  ///< for the head
};

/// Matches the documents' channels with the source's, by guide id and by name, and gathers their
/// programmes: at most 300 each. A fault in a document costs the element that it lies in. Fails
/// when no document is a guide at all. Blocks.
Result<StoredGuide> gatherGuide(const GuideBuild& build);

/// Gathers the guide, writes it to `path` and flushes it to the disk. Gives the number of channels
/// that got programmes. Blocks.
Result<int> buildGuideFile(const GuideBuild& build, const QString& path);
