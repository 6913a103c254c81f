#pragma once

#include "catalog/remembered.h"
#include "store/store.h"

/// The titles of all sources that the viewer can go on with. Screens also follow
/// `Remembered::changed`: a child's come a moment later.
inline QList<WatchEntry> resumableTitles() {
  return Remembered::get().permitted(Store::get().history().continueWatchingAll());
}
