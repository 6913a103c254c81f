/*
 * Stores an offer of the next episode for series whose last episode was finished recently. The run
 * picks the series from the history, then looks up what follows each of them, one after the other.
 * Profile and history can change during those lookups, so both are checked again before anything
 * is stored.
 */
#include "curation/up_next_catch_up.h"

#include "metadata/series_episodes.h"
#include "store/store.h"

QCoro::Task<int> UpNextCatchUp::run() {
  Store& store = Store::get();
  const Source* current = store.sources().current();
  if (!current || !current->describesTitles()) co_return 0;
  // A copy, because the pointer belongs to the store and the source is needed across the waits
  // below.
  const Source source = *current;
  const QString profileId = store.profiles().currentId();
  const QString doneKey = u"tavlo_upnext_catchup_v1_%1_%2"_qs.arg(source.id, profileId);
  if (store.preferences().flag(doneKey).value_or(false)) co_return 0;
  // Set before the work begins, so a second call during the waits returns at once. A run that is
  // cut short is not repeated either.
  store.preferences().setFlag(doneKey, true);

  WatchHistory& history = store.history();
  const auto finished =
      seriesToCatchUp(history.entries(source.id), history.upNextOffers(source.id), Clock::nowMs());
  int stored = 0;
  for (const WatchEntry& entry : finished) {
    const auto outlook = co_await SeriesEpisodes::after(
        source,
        {.kind = MediaKind::series, .id = entry.id, .name = entry.title, .cover = entry.cover});
    if (store.profiles().currentId() != profileId) break;
    const auto isStillFinished = [&](const WatchEntry& now) {
      return now.id == entry.id && now.isFinished();
    };
    if (std::ranges::none_of(history.entries(source.id), isStillFinished))
      continue; // forgotten meanwhile
    if (!outlook || !outlook->next) continue;
    history.saveUpNext(SeriesEpisodes::offerOf(*outlook->next), source.id, true);
    // Counted from the offers as they stand after saving, so one that the history did not take
    // adds nothing.
    stored += int(std::ranges::count(history.upNextOffers(source.id), outlook->next->item.id,
                                     &WatchEntry::id));
  }
  co_return stored;
}

QList<WatchEntry> UpNextCatchUp::seriesToCatchUp(const QList<WatchEntry>& history,
                                                 const QList<WatchEntry>& offers, qint64 nowMs) {
  QList<WatchEntry> episodes = history;
  episodes.removeIf([](const WatchEntry& entry) {
    return entry.kind != MediaKind::series || !EpisodeItem::split(entry.id);
  });
  // Newest first, so the first entry met of a series below is its latest.
  std::ranges::stable_sort(episodes, std::greater(), &WatchEntry::updatedAt);

  QSet<QString> settled;
  for (const WatchEntry& offer : offers) settled << offer.seriesId();
  // Five seconds or less don't count as begun.
  for (const WatchEntry& entry : std::as_const(episodes))
    if (!entry.isFinished() && entry.positionSeconds > 5) settled << entry.seriesId();

  QList<WatchEntry> due;
  for (const WatchEntry& entry : std::as_const(episodes)) {
    if (settled.contains(entry.seriesId())) continue;
    // Marked whether due or not, so the latest entry alone decides: if that one was opened for 3
    // seconds, an older finished episode is not taken in its place.
    settled << entry.seriesId();
    if (entry.isFinished() && Millis(nowMs - entry.updatedAt) <= std::chrono::days(30))
      due << entry;
  }
  return due.mid(0, 5);
}
