#include "store/personal/list_reminder.h"

#include "media/episode_item.h"
#include "media/kept_title.h"
#include "media/quality.h"
#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

namespace {

MediaItem titleOf(const WatchEntry& entry) {
  const bool isEpisode = entry.kind == MediaKind::series;
  return {.kind = entry.kind,
          .id = isEpisode ? entry.seriesId() : entry.id,
          .name = isEpisode ? EpisodeItem::seriesName(entry.title) : entry.title};
}

/// Two sources may have the same film under different ids.
auto isThe(const MediaItem& item) {
  return
      [&item, ids = item.allIds(), name = Quality::cleanTitle(item.name)](const MediaItem& other) {
        return other.kind == item.kind &&
               (ids.contains(other.id) || Quality::cleanTitle(other.name) == name) &&
               KeptTitle::isStill({item, {item}}, other);
      };
}

} // namespace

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
  KeptTitles clocked(KeptTitles::OneSource); // two of one id share their time
  const QList<MediaItem> begun = begunTitles();
  const auto wasBegun = [&](const MediaItem& item) {
    return std::ranges::any_of(begun, isThe(item)) || hasSeen(item);
  };
  for (const auto& [item, tombKey] : saved) {
    qint64 savedAt = _household.tombstones.revivedAt(tombKey);
    qint64 firstMet = Stored::whole(json::at(oldClock, itemKey(item))).value_or(0);
    if (savedAt <= 0 && firstMet <= 0) firstMet = now;
    if (firstMet > 0 && clocked.add(item)) Stored::append(clock, itemKey(item), firstMet);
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
  KeptTitles taken;
  const auto take = [&](const MediaItem& item, const QString& tombKey) {
    if (taken.add(item)) saved << Saved{item, tombKey};
  };
  for (const MediaItem& item : _favorites.items())
    take(item, _household.tombKeys(Tomb::Favorite, source, item).first());
  for (const MediaList& list : _lists.all())
    for (const MediaItem& item : list.items)
      take(item, Tomb::listItem(_household.profiles.currentId(), list.id, item).first());
  return saved;
}

QList<MediaItem> ListReminder::begunTitles() const {
  QList<MediaItem> titles;
  for (const Source& source : _household.sources.all())
    for (const WatchEntry& entry : _history.entries(source.id)) titles << titleOf(entry);
  return titles;
}

/// Of what the history has forgotten, only the ids are known.
bool ListReminder::hasSeen(const MediaItem& item) const {
  return std::ranges::any_of(_household.sources.all(), [&](const Source& source) {
    return _history.hasSeen(item, source.id);
  });
}
