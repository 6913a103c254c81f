#include "store/personal/list_reminder.h"

#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

std::optional<ListReminder::Nudge> ListReminder::find() {
  const Source* source = _household.sources.current();
  const QList<Saved> saved = source ? candidates(*source) : QList<Saved>();
  if (saved.isEmpty()) return std::nullopt;

  const QString clockKey = _household.profileKey(Keys::listReminder);
  const Json oldClock = _household.prefs.json(clockKey);
  Json clock = Json::object();
  const qint64 now = Clock::nowMs();
  qint64 earliest = now;
  std::optional<Nudge> best;
  for (const auto& [item, tombKey] : saved) {
    qint64 savedAt = _household.tombstones.revivedAt(tombKey);
    qint64 firstMet = Stored::whole(json::at(oldClock, itemKey(item))).value_or(0);
    if (savedAt <= 0 && firstMet <= 0) firstMet = now;
    if (firstMet > 0) Stored::append(clock, itemKey(item), firstMet);
    if (savedAt <= 0) savedAt = firstMet;

    const auto age = std::chrono::floor<std::chrono::days>(Millis(now - savedAt)).count();
    if (item.kind == MediaKind::live || age < 7 || savedAt >= earliest || wasBegun(item)) continue;
    earliest = savedAt;
    best = Nudge{int(age), item};
  }
  _household.prefs.setJsonOrRemove(clockKey, clock);
  return best;
}

QList<ListReminder::Saved> ListReminder::candidates(const Source& source) const {
  QList<Saved> saved;
  QSet<QString> taken;
  const auto take = [&](const MediaItem& item, const QString& tombKey) {
    if (!taken.contains(itemKey(item))) saved << Saved{item, tombKey};
    taken << itemKey(item);
  };
  for (const MediaItem& item : _favorites.items())
    take(item, _household.tombKeys(Tomb::Favorite, source, item.kind, item.id).first());
  for (const MediaList& list : _lists.all())
    for (const MediaItem& item : list.items)
      take(item, Tomb::listItem(_household.profiles.currentId(), list.id, item).first());
  return saved;
}

bool ListReminder::wasBegun(const MediaItem& item) const {
  const auto ids = item.allIds();
  const auto isOfItem = [&](const WatchEntry& entry) {
    if (entry.kind != item.kind) return false;
    if (item.kind != MediaKind::series) return ids.contains(entry.id);
    return entry.id == item.id || entry.id.startsWith(item.id + u'_');
  };
  return std::ranges::any_of(_history.entries(), isOfItem) || _history.hasFinished(item);
}
