/*
 * Replaces names and years in the stored favourites and lists by those of the source's current
 * cards. A first pass over the keys collects the distinct titles, the catalog is asked about them,
 * and a second pass reads the keys again and swaps in the answers. Stars take their own way, from
 * the rated titles straight to ProfileNotes. Without a catalog for the source nothing is touched.
 */
#include "curation/kept_names.h"

#include "catalog/catalog_db.h"
#include "media/quality.h"
#include "store/personal/keys.h"
#include "store/store.h"

namespace {

/// Calls `edit(title)` for each stored title of an array, or of the lists in it.
void editTitles(Json& stored, const auto& edit) {
  if (stored.is_object()) {
    // Tested before "name", so that a list with a name of its own is searched and not taken for a
    // title.
    if (json::at(stored, "items").is_array())
      editTitles(stored["items"], edit);
    else if (json::at(stored, "name").is_string())
      edit(stored);
  } else if (stored.is_array()) {
    for (Json& each : stored) editTitles(each, edit);
  }
}

/// The stored title with what its card tells today. None where the id now means another title, or
/// none.
QCoro::Task<std::optional<Json>> today(QString sourceId, Json stored) {
  const MediaItem kept = MediaItem::fromStored(stored);
  const auto card = co_await CatalogDb::cardOf(sourceId, Audience::unrestricted(), kept);
  // A card can also be found by its title, so the kept id must be among the card's own.
  if (!card || !card->item.allIds().contains(kept.id)) co_return std::nullopt;
  stored["name"] = card->item.name.toStdString();
  if (const QString year = Quality::yearOf(card->item); !year.isEmpty())
    stored["year"] = year.toStdString();
  // "written" follows the version with the kept id, which needn't be the one that names the card.
  // Without such a version the old text stays.
  const auto version = std::ranges::find(card->versions, kept.id, &MediaItem::id);
  if (version != card->versions.end()) stored["written"] = version->rawName().toStdString();
  co_return stored;
}

/// A film's page keeps its stars under the cleaned title.
QCoro::Task<> renewStars(QString sourceId) {
  ProfileNotes& notes = Store::get().profileNotes();
  const auto today = co_await CatalogDb::namesWithoutMark(sourceId, notes.ratedTitles());
  for (const auto& [former, name] : today.asKeyValueRange()) notes.rateAlike(former, name);
}

} // namespace

QCoro::Task<> renewKeptNames(QString sourceId) {
  Store& store = Store::get();
  if (!co_await CatalogDb::hasAnyCatalog(sourceId)) co_return;
  co_await renewStars(sourceId);
  QStringList keys{Keys::sharedList()};
  for (const Profile& profile : store.profiles().all())
    keys << Keys::of(Keys::favorites, sourceId, profile.id) << Keys::of(Keys::lists, profile.id);

  // Keyed by the whole stored title, so equal copies in several lists are looked up once. Live
  // channels never get in and thus stay as they are.
  std::map<Json, Json> renewed;
  for (const QString& key : std::as_const(keys)) {
    Json stored = store.preferences().json(key);
    editTitles(stored, [&](const Json& title) {
      if (MediaItem::fromStored(title).kind != MediaKind::live) renewed[title] = title;
    });
  }
  for (auto& [former, title] : renewed) title = (co_await today(sourceId, former)).value_or(former);

  bool hasChanged = false;
  for (const QString& key : std::as_const(keys)) {
    const Json before = store.preferences().json(key); // it may have changed meanwhile
    Json stored = before;
    editTitles(stored, [&](Json& title) {
      // A title that was changed during the lookups no longer equals its key and is left alone.
      if (const auto found = renewed.find(title); found != renewed.end()) title = found->second;
    });
    if (stored == before) continue;
    store.preferences().setJson(key, stored);
    hasChanged = true;
  }
  if (hasChanged) store.notifyAndPush(Topic::Favorites | Topic::Lists);
}
