/*
 * Moves what a viewer keeps of a series from its former ids to today's. It first fetches today's
 * episodes, the former numbering and the play addresses, and touches the store only after the last
 * wait. Favourites, places, next-episode offers and seen marks are then changed in one go, and
 * listeners are told once at the end.
 */
#include "curation/renumbered_series.h"

#include "catalog/catalog.h"
#include "catalog/provider_info.h"
#include "media/catalog_keys.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/quality.h"
#include "store/store.h"

namespace {

QString nameOf(const QString& title) {
  return normTitle(Quality::cleanTitle(EpisodeItem::seriesName(title)));
}

/// Where the episodes of the former list stand in today's.
struct Renumbering {
  QList<Episode> today;
  QHash<QString, EpisodeNumber> former;

  // Looks for the same episode id first. If that is gone, the number decides: the one the former
  // list gave the id, or else the one written in the title. A former id 5 that was season 1,
  // episode 2 thus leads to today's season 1, episode 2. Null means that nothing fits, and callers
  // then leave the entry as it is.
  const Episode* find(const QString& formerId, const QString& title = {}) const {
    const auto id = EpisodeItem::split(formerId);
    if (!id) return nullptr;
    auto found = std::ranges::find(today, id->episode, &Episode::id);
    const auto number = former.contains(id->episode) ? std::optional(former.value(id->episode))
                                                     : EpisodeNumber::in(title);
    if (found == today.end() && number)
      found = std::ranges::find(today, *number, &EpisodeNumber::of);
    return found == today.end() ? nullptr : &*found;
  }
};

} // namespace

QCoro::Task<> followSeries(Source source, MediaItem kept, MediaItem today) {
  const auto bundle = co_await ProviderInfo::series(source, today.id);
  if (!bundle || bundle->episodes.isEmpty()) co_return;
  const Renumbering episodes{bundle->episodes, co_await ProviderInfo::lastNumbers(source, kept.id)};
  QHash<QString, QString> addresses;
  for (const Episode& episode : episodes.today)
    if (!source.linksWorkOnce())
      addresses[episode.id] = co_await Catalog(source).episodePlayUrl(episode);

  Store& store = Store::get();
  // The user may have changed source during the waits. Nothing below waits, so this one look is
  // enough.
  if (store.sources().currentId() != source.id) co_return;
  Favorites& favorites = store.favorites();
  WatchHistory& history = store.history();
  const auto idOf = [&](const Episode& episode) { return today.id + u'_' + episode.id; };
  /// The entry as it would have been made today.
  const auto renewed = [&](WatchEntry entry) -> std::optional<WatchEntry> {
    // The id alone doesn't prove that the entry is of this series, so the cleaned names must agree
    // too.
    const bool isOfIt = entry.kind == MediaKind::series && entry.seriesId() == kept.id &&
                        nameOf(entry.title) == nameOf(kept.name);
    const Episode* const episode = isOfIt ? episodes.find(entry.id, entry.title) : nullptr;
    if (!episode) return std::nullopt;
    entry.id = idOf(*episode);
    entry.url = addresses.value(episode->id);
    return entry;
  };

  for (const MediaItem& favorite : favorites.items())
    if (favorite.isSameTitle(kept) && nameOf(favorite.name) == nameOf(kept.name)) {
      favorites.remove({{favorite, source.id}});
      // toggle() would take away a heart that today's series already has.
      if (!favorites.contains(today)) favorites.toggle(today);
    }
  for (const WatchEntry& entry : history.entries())
    if (const auto now = renewed(entry)) history.saveProgress(*now, {entry.id});
  for (const WatchEntry& offer : history.upNextOffers())
    if (const auto now = renewed(offer)) {
      history.remove(offer.id, offer.kind);
      history.saveUpNext(*now, source.id, false);
    }
  QStringList former, marked;
  // Seen marks have no title, so an episode whose id is gone can be found only through the former
  // list's numbers.
  for (const QString& id : history.seenIds(MediaKind::series))
    if (EpisodeItem::seriesOf(id) == kept.id)
      if (const Episode* episode = episodes.find(id)) {
        former << id;
        marked << idOf(*episode);
      }
  history.markSeen(MediaKind::series, marked, true);
  history.markSeen(MediaKind::series, former, false);
  store.notifyListeners(Topic::Favorites | Topic::History);
}
