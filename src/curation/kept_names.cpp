#include "curation/kept_names.h"

#include "catalog/catalog_db.h"
#include "media/quality.h"
#include "store/personal/keys.h"
#include "store/store.h"

namespace {

/// Calls `edit(title)` for each stored title of an array, or of the lists in it.
void editTitles(Json& stored, const auto& edit) {
  if (stored.is_object()) {
    if (json::at(stored, "items").is_array())
      editTitles(stored["items"], edit);
    else if (json::at(stored, "name").is_string())
      edit(stored);
  } else if (stored.is_array()) {
    for (Json& each : stored) editTitles(each, edit);
  }
}

/// Empty where the id now means another title, or none.
QCoro::Task<QString> nameToday(QString sourceId, MediaItem kept) {
  const auto card = co_await CatalogDb::recognize(sourceId, Audience::unrestricted(), kept);
  const bool isSame = card && card->item.allIds().contains(kept.id);
  co_return isSame ? card->item.name : QString();
}

/// A film's page keeps its stars under the cleaned title.
QCoro::Task<> renewStars(QString sourceId) {
  ProfileNotes& notes = Store::get().profileNotes();
  const QSet<QString> rated = notes.ratedTitles();
  for (const QString& title : rated)
    if (const QString today = Quality::cleanTitle(co_await CatalogDb::nameToday(sourceId, title));
        !today.isEmpty() && today != title)
      notes.rateAlike(title, today);
}

} // namespace

QCoro::Task<> renewKeptNames(QString sourceId) {
  Store& store = Store::get();
  if (!co_await CatalogDb::hasAnyCatalog(sourceId)) co_return;
  co_await renewStars(sourceId);
  QStringList keys{Keys::sharedList()};
  for (const Profile& profile : store.profiles().all())
    keys << Keys::of(Keys::favorites, sourceId, profile.id) << Keys::of(Keys::lists, profile.id);

  QHash<std::pair<QString, QString>, QString> names; // by key and old name
  const auto placeOf = [](const Json& title) {
    const MediaItem item = MediaItem::fromStored(title);
    return std::pair(itemKey(item), item.name);
  };
  QList<MediaItem> kept;
  for (const QString& key : std::as_const(keys)) {
    Json stored = store.preferences().json(key);
    editTitles(stored, [&](const Json& title) {
      const MediaItem item = MediaItem::fromStored(title);
      if (item.kind != MediaKind::live) kept << item;
    });
  }
  for (const MediaItem& item : std::as_const(kept))
    if (const QString name = co_await nameToday(sourceId, item);
        !name.isEmpty() && name != item.name)
      names.insert({itemKey(item), item.name}, name);
  if (names.isEmpty()) co_return;

  for (const QString& key : std::as_const(keys)) {
    const Json before = store.preferences().json(key); // it may have changed meanwhile
    Json stored = before;
    editTitles(stored, [&](Json& title) {
      if (const QString name = names.value(placeOf(title)); !name.isEmpty())
        title["name"] = name.toStdString();
    });
    if (stored != before) store.preferences().setJson(key, stored);
  }
  store.notifyAndPush(Topic::Favorites | Topic::Lists);
}
