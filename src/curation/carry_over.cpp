/*
 * Goes through the profiles one by one, reads favourites and history under the other source, looks
 * the titles up in the current source's catalog and adds what it finds to the profile's shelf
 * there. One TitleFinder serves all profiles, so a title that several of them keep is searched
 * once. The change is announced after the last profile and then flushed; a failed flush turns the
 * whole result into a storage failure.
 */
#include "curation/carry_over.h"

#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "media/quality.h"
#include "store/personal/personal_shelf.h"
#include "store/store.h"

namespace {

/// The history knows titles as the provider writes them, with their year.
MediaItem withYearOf(const QList<WatchEntry>& history, MediaItem kept) {
  const auto entry = std::ranges::find_if(history, [&](const WatchEntry& entry) {
    return entry.kind == kept.kind && entry.id == kept.id;
  });
  // A year that the favourite tells itself wins over the one in the history.
  if (entry != history.end() && Quality::yearOf(kept).isEmpty())
    kept.raw.setText("year", Quality::markedYear(entry->title));
  return kept;
}

/// Finds the titles of one source in another, and looks each up once.
class TitleFinder {
public:
  TitleFinder(QString from, QString to) : _from(std::move(from)), _to(std::move(to)) {}

  QCoro::Task<std::optional<MediaItem>> find(MediaItem kept) {
    // Built before the lines below change `kept`, so that the same title leads to the same key
    // next time.
    const QString wanted = itemKey(kept) + u'|' + Quality::yearOf(kept);
    if (!_found.contains(wanted)) {
      // The old source is asked while the id still belongs to the title.
      kept = co_await CatalogDb::withYear(_from, kept);
      kept.id.clear(); // the other source means another title by it
      const auto card = co_await CatalogDb::cardOf(_to, Audience::unrestricted(), kept);
      // A miss is stored too, as nullopt, and isn't searched again.
      _found.insert(wanted, card ? std::optional(card->item) : std::nullopt);
    }
    co_return _found.value(wanted);
  }

private:
  QString _from;
  QString _to;
  QHash<QString, std::optional<MediaItem>> _found;
};

} // namespace

QCoro::Task<Result<CarriedOver>> carryOverFrom(QString sourceId) {
  Store& store = Store::get();
  CarriedOver carried;
  const Source* other = store.sources().byId(sourceId);
  const Source* current = store.sources().current();
  // Nothing to carry over is no failure: the counts stay at zero.
  if (!other || !current || other == current) co_return carried;
  // Copied before the first co_await, because the store's sources may change while this is
  // suspended.
  const Source from = *other;
  const Source to = *current;
  TitleFinder finder(from.id, to.id);
  // Decided before the searches, so an import that ends during them still counts as early.
  carried.isEarly =
      CatalogImport::get().busy(to.id) || !co_await CatalogDb::hasCatalog(to.id, MediaKind::vod);

  const QList<Profile> profiles = store.profiles().all();
  for (const Profile& profile : profiles) {
    const PersonalShelf old(store.preferences(), from, profile.id);
    const QList<WatchEntry> history = old.history();
    QList<MediaItem> favorites;
    for (const MediaItem& favorite : old.favorites()) {
      if (favorite.kind == MediaKind::live) continue;
      ++carried.total;
      if (const auto item = co_await finder.find(withYearOf(history, favorite))) favorites << *item;
    }
    QList<WatchEntry> places;
    for (const WatchEntry& entry : history) {
      if (entry.kind != MediaKind::vod) continue;
      ++carried.total;
      if (const auto item = co_await finder.find({.id = entry.id, .name = entry.title}))
        places.append({.id = item->id,
                       .title = item->name,
                       .cover = item->cover,
                       .positionSeconds = entry.positionSeconds,
                       .durationSeconds = entry.durationSeconds,
                       .updatedAt = entry.updatedAt,
                       .sourceId = to.id});
    }
    PersonalShelf shelf(store.preferences(), to, profile.id);
    // With 10 found and 7 of them added, `matched` grows by 7 and `present` by 3. Titles that
    // weren't found show only in `total`.
    const auto count = [&](qsizetype found, std::optional<int> added) {
      if (!added) return; // something is stored that can't be read
      carried.matched += *added;
      carried.present += int(found) - *added;
    };
    count(favorites.size(), shelf.addFavorites(favorites));
    count(places.size(), shelf.addHistory(places));
  }
  store.notifyAndPush(Topic::Favorites | Topic::History);
  if (!co_await store.flush()) co_return Failure(Failure::Storage);
  co_return carried;
}
