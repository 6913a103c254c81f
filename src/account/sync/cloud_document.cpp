#include "account/sync/cloud_document.h"

#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

namespace {

constexpr qsizetype mostEntriesInCloud = 200;

QList<WatchEntry> entriesOfAllSources(const HouseholdCopy& home, QLatin1StringView subject,
                                      const QString& profileId) {
  QList<WatchEntry> all;
  for (const Source& source : home.sources) {
    for (WatchEntry entry : Stored::listOf<WatchEntry>(home.read(subject, source, profileId))) {
      entry.sourceId = source.id;
      entry.upNext = subject == Keys::upNext;
      all << entry;
    }
  }
  return all;
}

Json historyOfAllSources(const HouseholdCopy& home, const QString& profileId) {
  QList<WatchEntry> all = entriesOfAllSources(home, Keys::history, profileId);
  std::ranges::stable_sort(all, std::greater(), &WatchEntry::updatedAt);
  return Stored::arrayOf(all.mid(0, mostEntriesInCloud));
}

/// Without the profiles of which `valueOf` gives null.
template <class ValueOf> Json byProfile(const HouseholdCopy& home, ValueOf valueOf) {
  Json object = Json::object();
  for (const QString& id : home.profileIds())
    if (Json value = valueOf(id); !value.is_null()) Stored::append(object, id, std::move(value));
  return object;
}

Json favoritesBySource(const HouseholdCopy& home) {
  Json object = Json::object();
  for (const Source& source : home.sources)
    Stored::append(object, source.id, byProfile(home, [&](const QString& profileId) {
                     return home.read(Keys::favorites, source, profileId);
                   }));
  return object;
}

Json sourcesWithoutKeys(QList<Source> sources) {
  for (Source& source : sources) source.addressKey.clear();
  return Stored::arrayOf(sources);
}

} // namespace

Json cloudDocumentOf(const HouseholdCopy& home, Json settings) {
  const Source* current = home.source(home.currentSourceId);
  const auto ofTheViewer = [&](QLatin1StringView subject) {
    return current ? Json(json::array(home.read(subject, *current, home.currentProfileId)))
                   : Json::array();
  };
  const CredentialMarks marks(home.sources);
  const Json favorites = favoritesBySource(home);

  // "favorites", "favorites_by_profile" and "history" are for older versions.
  Json document = Json::object();
  document["favorites"] = ofTheViewer(Keys::favorites);
  if (current) document["favorites_source_id"] = current->id;
  document["favorites_by_source"] = favorites;
  document["history"] = ofTheViewer(Keys::history);
  document["favorites_by_profile"] = json::object(json::at(favorites, home.currentSourceId));
  document["history_by_profile"] =
      byProfile(home, [&](const QString& id) { return historyOfAllSources(home, id); });
  document["upnext_by_profile"] = byProfile(home, [&](const QString& id) {
    return Stored::arrayOf(entriesOfAllSources(home, Keys::upNext, id));
  });
  document["deleted"] = home.deletions.deletedAsJson();
  document["revived"] = home.deletions.revivedAsJson();
  document["settings"] = std::move(settings);
  document["profiles"] = Stored::arrayOf(home.profiles);
  document["sources"] = sourcesWithoutKeys(home.sources);
  document["lists"] = byProfile(home, [&](const QString& id) {
    const QString key = Keys::of(Keys::lists, id);
    return home.texts.contains(key) ? Json(json::array(home.read(key, marks))) : Json();
  });
  if (home.texts.contains(Keys::sharedList()))
    document["shared_list"] = home.read(Keys::sharedList(), marks);
  return document;
}
