/*
 * Holds one request at a time: a newer one replaces the older, and taking it clears it, even when
 * it has expired.
 */
#include "curation/watch_next.h"

WatchNext& WatchNext::get() {
  static WatchNext one;
  return one;
}

void WatchNext::place(const QString& entryId) {
  _target = entryId;
  _placedAtMs = Clock::nowMs();
  emit placed();
}

bool WatchNext::hasPending() const {
  return _target && Millis(Clock::nowMs() - _placedAtMs) <= 180s;
}

std::optional<QString> WatchNext::takePending() {
  if (!hasPending()) _target.reset();
  return std::exchange(_target, std::nullopt);
}
