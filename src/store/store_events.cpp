/*
 * Gathers change notices and sends them in one queued call. `notifyListeners` adds topics to
 * `_due`, and `tellListeners` empties it and emits the signals.
 */
#include "store/store_events.h"

void StoreEvents::notifyListeners(Topics topics) {
  if (!_due) QMetaObject::invokeMethod(this, &StoreEvents::tellListeners, Qt::QueuedConnection);
  _due = _due.value_or(Topics()) | topics;
}

void StoreEvents::tellListeners() {
  // `_due` is emptied before the signals, so a listener that calls `notifyListeners` queues a new
  // round instead of adding to one already under way.
  const Topics topics = *std::exchange(_due, std::nullopt);
  emit changed();
  if (topics & Topic::Sources) emit sourcesChanged();
  if (topics & Topic::Settings) emit settingsChanged();
  if (topics & Topic::Audience) emit audienceChanged();
  if (topics & Topic::Arrangements) emit arrangementsChanged();
  if (topics & Topic::Favorites) emit favoritesChanged();
  if (topics & Topic::History) emit historyChanged();
  if (topics & Topic::Lists) emit listsChanged();
}

void StoreEvents::notifyAfterPlayback() {
  _afterPlayback.once(450ms, [this] { notifyListeners(Topic::History); });
}

void StoreEvents::notifyAndPush(Topics topics, Push when) {
  notifyListeners(topics);
  push(when);
}

void StoreEvents::push(Push when) { emit pushWanted(when); }
