#pragma once

#include "peers/household/household.h"

/// Fills the household with what stands in a file: names as real sellers write them, in any
/// language. One row a line, the newest first, its fields apart by tabs:
///
///     channel  CATEGORY  NAME  GUIDE-ID
///     film     CATEGORY  NAME  NAME-WITHOUT-MARKS  YEAR  RATING  GENRE      (or "series")
///
/// What is missing at the end of a line stays empty. Two such providers have the same ids for
/// different titles.
void readOffer(DemoHousehold& household, const QString& file, const QDateTime& now);
