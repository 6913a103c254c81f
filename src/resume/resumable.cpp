/*
 * Keeps the begun titles that an audience may see. Without a child's limits read() answers at
 * once; for a child it returns the previous entries, and judge() sends changed() when the new ones
 * differ.
 */
#include "resume/resumable.h"

#include "catalog/stored_audience.h"
#include "store/store.h"

const QList<WatchEntry>& Resumable::read(const Audience& audience) {
  const auto begun = audience.permitted(Store::get().history().continueWatchingAll());
  if (audience.isKids()) {
    detach(judge(begun));
  } else {
    _reading.end();
    _entries = begun;
  }
  return _entries;
}

QCoro::Task<> Resumable::judge(QList<WatchEntry> begun) {
  const auto wanted = _reading.next();
  QHash<QString, QList<WatchEntry>> bySource;
  for (const WatchEntry& entry : std::as_const(begun)) bySource[entry.sourceId] << entry;
  QList<WatchEntry> fit;
  for (const QString& source : bySource.keys()) {
    fit << co_await permittedHistory(source, bySource[source]);
    // A later read() makes this round stale, so its result is dropped.
    if (!wanted()) co_return;
  }
  begun.removeIf([&](const WatchEntry& entry) { return !fit.contains(entry); });
  if (begun == _entries) co_return;
  _entries = begun;
  emit changed();
}
