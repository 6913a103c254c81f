#include "account/sync/cloud_document.h"

#include "store/personal/diary.h"
#include "store/personal/keys.h"
#include "store/personal/seen_marks.h"
#include "store/personal/watch_history.h"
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

struct CopiedHistory {
  QList<WatchEntry> kept; ///< The newest first.
  QList<WatchEntry> left; ///< The copy has no room for them.
};

CopiedHistory historyOfAllSources(const HouseholdCopy& home, const QString& profileId) {
  QList<WatchEntry> all = entriesOfAllSources(home, Keys::history, profileId);
  std::ranges::stable_sort(all, std::greater(), &WatchEntry::updatedAt);
  const auto left = WatchHistory::takeSurplus(all, mostEntriesInCloud);
  return {all, left};
}

/// Without the profiles of which `valueOf` gives null.
template <class ValueOf> Json byProfile(const HouseholdCopy& home, ValueOf valueOf) {
  Json object = Json::object();
  for (const QString& id : home.profileIds())
    if (Json value = valueOf(id); !value.is_null()) Stored::append(object, id, std::move(value));
  return object;
}

template <class ValueOf> Json bySource(const HouseholdCopy& home, ValueOf valueOf) {
  Json object = Json::object();
  for (const Source& source : home.sources)
    Stored::append(object, source.id, byProfile(home, std::bind_front(valueOf, source)));
  return object;
}

/// With those titles of the history for which the copy has no room.
Json seenMarksOf(const HouseholdCopy& home, const Source& source, const QString& profileId) {
  QList<WatchEntry> left = historyOfAllSources(home, profileId).left;
  left.removeIf([&](const WatchEntry& entry) { return entry.sourceId != source.id; });
  SeenMarks marks(home.read(Keys::seen, source, profileId));
  marks.addFinished(left);
  return marks.toJson().empty() ? Json() : marks.toJson();
}

/// Its months; null without any.
Json diaryOf(const HouseholdCopy& home, const QString& profileId) {
  Json diary;
  for (const QString& month : Diary::monthsIn(home.texts.keys(), profileId))
    diary[month.toStdString()] = home.read(Keys::of(Keys::diary, month, profileId), {});
  return diary;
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
  const Json favorites = bySource(home, [&](const Source& source, const QString& profileId) {
    return home.read(Keys::favorites, source, profileId);
  });

  // "favorites", "favorites_by_profile" and "history" are for older versions.
  Json document = Json::object();
  document["favorites"] = ofTheViewer(Keys::favorites);
  if (current) document["favorites_source_id"] = current->id;
  document["favorites_by_source"] = favorites;
  document["history"] = ofTheViewer(Keys::history);
  document["favorites_by_profile"] = json::object(json::at(favorites, home.currentSourceId));
  document["history_by_profile"] = byProfile(
      home, [&](const QString& id) { return Stored::arrayOf(historyOfAllSources(home, id).kept); });
  document["upnext_by_profile"] = byProfile(home, [&](const QString& id) {
    return Stored::arrayOf(entriesOfAllSources(home, Keys::upNext, id));
  });
  document["seen_by_source"] = bySource(home, [&](const Source& source, const QString& profileId) {
    return seenMarksOf(home, source, profileId);
  });
  document["diary_by_profile"] =
      byProfile(home, [&](const QString& id) { return diaryOf(home, id); });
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
