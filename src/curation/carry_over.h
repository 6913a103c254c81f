#pragma once

#include "base/result.h"
#include "base/waiting.h"

struct CarriedOver {
  int matched = 0; ///< titles that were found and added
  int present = 0; ///< titles that were there already
  int total = 0;   ///< titles that were looked for
  /// The current source's lists were not all there: what is missing may still come.
  bool isEarly = false;
};

/// Finds every profile's favourite films and series of another source, and its places in films,
/// again in the current source, by title and year. Nothing is removed or replaced. It fails when
/// the disk doesn't take the result.
QCoro::Task<Result<CarriedOver>> carryOverFrom(QString sourceId);
