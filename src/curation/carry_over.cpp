#include "curation/carry_over.h"

#include "catalog/catalog_index.h"
#include "media/quality.h"
#include "store/personal/personal_shelf.h"
#include "store/store.h"

#include <map>

namespace {

/// Finds titles in one source, and asks its catalog once for each.
class TitleFinder {
public:
  explicit TitleFinder(QString sourceId) : _sourceId(std::move(sourceId)) {}

  QCoro::Task<std::optional<MediaItem>> find(QString name, MediaKind kind) {
    const std::pair wanted(Quality::cleanTitle(name), kind);
    if (!_cards.contains(wanted)) {
      const auto card =
          co_await CatalogIndex::find(_sourceId, Audience::unrestricted(), wanted.first, {}, kind);
      _cards.emplace(wanted, card);
    }
    const auto& card = _cards[wanted];
    co_return card ? std::optional(card->item) : std::nullopt;
  }

private:
  QString _sourceId;
  std::map<std::pair<QString, MediaKind>, std::optional<VariantGroup>> _cards;
};

} // namespace

QCoro::Task<Result<CarriedOver>> carryOverFrom(QString sourceId) {
  Store& store = Store::get();
  CarriedOver carried;
  const Source* other = store.sources().byId(sourceId);
  const Source* current = store.sources().current();
  if (!other || !current || other == current) co_return carried;
  const Source from = *other;
  const Source to = *current;
  TitleFinder finder(to.id);

  const QList<Profile> profiles = store.profiles().all();
  for (const Profile& profile : profiles) {
    const PersonalShelf old(store.preferences(), from, profile.id);
    QList<MediaItem> favorites;
    for (const MediaItem& favorite : old.favorites()) {
      if (favorite.kind == MediaKind::live) continue;
      ++carried.total;
      if (const auto item = co_await finder.find(favorite.name, favorite.kind)) favorites << *item;
    }
    QList<WatchEntry> places;
    for (const WatchEntry& entry : old.history()) {
      if (entry.kind != MediaKind::vod) continue;
      ++carried.total;
      if (const auto item = co_await finder.find(entry.title, entry.kind))
        places.append({.id = item->id,
                       .title = item->name,
                       .cover = item->cover,
                       .positionSeconds = entry.positionSeconds,
                       .durationSeconds = entry.durationSeconds,
                       .updatedAt = entry.updatedAt,
                       .sourceId = to.id});
    }
    PersonalShelf shelf(store.preferences(), to, profile.id);
    carried.matched += shelf.addFavorites(favorites) + shelf.addHistory(places);
  }
  store.notifyAndPush(Topic::Favorites | Topic::History);
  if (!co_await store.flush()) co_return Failure(Failure::Storage);
  co_return carried;
}
