#include "account/sync/cloud_merge.h"

#include "account/sync/list_merge.h"
#include "account/sync/seen_merge.h"
#include "store/personal/keys.h"
#include "store/personal/seen_marks.h"
#include "store/personal/watch_history.h"
#include "store/storage/stored_json.h"
#include "store/sync/dated_entries.h"
#include "store/sync/version.h"

#include <QCryptographicHash>

namespace {

/// To be marked as seen changes how far an entry is, but not when it was watched.
auto rankOf(const WatchEntry& entry) {
  return std::tuple(entry.positionSeconds, entry.durationSeconds, entry.id);
}

/// Adds the entry, unless there is one that `isRival`: then the later of the two stays.
template <class IsRival>
void keepTheLater(QList<WatchEntry>& entries, const WatchEntry& entry, IsRival isRival) {
  const auto rival = std::ranges::find_if(entries, isRival);
  if (rival == entries.end()) {
    entries << entry;
    return;
  }
  const Version later =
      laterOf(Version{*rival, rival->updatedAt}, Version{entry, entry.updatedAt}, rankOf);
  *rival = later.content;
  rival->updatedAt = later.time;
}

/// Of one account that was entered on two devices, the later entry has the password that works.
void takeNewPassword(const Source& from, Source& to) {
  if (from.pass.isEmpty()) return;
  const Version later = laterOf(Version{from.pass, from.createdAt}, Version{to.pass, to.createdAt});
  to.pass = later.content;
  to.createdAt = later.time;
}

QList<WatchEntry> theNewest(QList<WatchEntry> entries, qsizetype most) {
  std::ranges::stable_sort(entries, std::greater(), [](const WatchEntry& entry) {
    return std::pair(entry.updatedAt, entry.id);
  });
  return entries.mid(0, most);
}

} // namespace

CloudMerge::Outcome CloudMerge::of(HouseholdCopy household, const Kept& kept,
                                   const Json& document) {
  const CredentialMarks formerMarks(household.sources);
  CloudMerge merge(std::move(household), document);
  merge._household.deletions.merge(merge.cloud("deleted"), merge.cloud("revived"));
  merge.mergeSources();
  for (const Source& source : std::as_const(merge._household.sources))
    merge._titles.emplace(source.id, TitlesApart(merge._household, source, kept[source.id]));
  if (!merge._household.sources.isEmpty()) {
    merge.mergeFavorites();
    merge.mergeHistory();
    merge.mergeSeen();
    merge.mergeOffers();
  }
  merge.mergeProfiles();
  merge.mergeDiaries();
  for (const QString& id : merge.profilesWith(merge.cloud("lists")))
    mergeListsOf(merge._household, formerMarks, id, json::at(merge.cloud("lists"), id));
  mergeSharedList(merge._household, formerMarks, merge.cloud("shared_list"));
  return {merge._household, merge._historyRouted, merge._historySkipped, merge._isToBeCompleted};
}

CloudMerge::CloudMerge(HouseholdCopy household, const Json& document)
    : _document(document), _cloudSources(Stored::listOf<Source>(cloud("sources"))),
      _household(std::move(household)) {}

/// With the local ones: a deletion concerns them even when the cloud has nothing left of theirs.
QStringList CloudMerge::profilesWith(const Json& byProfile) const {
  QStringList ids;
  for (const auto& member : json::object(byProfile).items())
    ids << QString::fromStdString(member.key());
  ids += _household.profileIds();
  ids.removeDuplicates();
  return ids;
}

QString CloudMerge::firstProfileId() const { return _household.profileIds().first(); }

const Source* CloudMerge::twinOf(const QString& cloudSourceId) const {
  const auto ofCloud = std::ranges::find(_cloudSources, cloudSourceId, &Source::id);
  if (ofCloud == _cloudSources.end()) return nullptr;
  const auto twin = std::ranges::find(_household.sources, ofCloud->signature(), &Source::signature);
  return twin == _household.sources.end() ? nullptr : &*twin;
}

const Source* CloudMerge::sourceOf(const WatchEntry& entry) const {
  if (std::ranges::count(_cloudSources, entry.sourceId, &Source::id) > 0)
    return twinOf(entry.sourceId);
  if (const Source* named = _household.source(entry.sourceId)) return named;
  const QString host = hostOf(entry.url);
  if (host.isEmpty()) return entry.upNext ? nullptr : _household.source(_household.currentSourceId);
  const auto found = std::ranges::find_if(
      _household.sources, [&](const Source& source) { return hostOf(source.url) == host; });
  return found == _household.sources.end() ? nullptr : &*found;
}

MediaItem CloudMerge::placed(MediaItem title, const Source& source) const {
  title.id = _titles.at(source.id).idFor(title.kind, title.id, title.name);
  return title;
}

WatchEntry CloudMerge::placed(WatchEntry entry, const Source& source) const {
  for (QString* id : {&entry.id, &entry.versionId})
    if (!id->isEmpty()) *id = _titles.at(source.id).idFor(entry.kind, *id, entry.title);
  return entry;
}

void CloudMerge::mergeSources() {
  QList<Source>& sources = _household.sources;
  const QList<Source> before = sources;
  const auto isDeleted = [&](const Source& source) {
    return _household.deletions.isDeleted(Tomb::source(source));
  };
  sources.removeIf(isDeleted);
  for (Source source : _cloudSources) {
    if (isDeleted(source)) continue;
    const auto known = std::ranges::find(sources, source.signature(), &Source::signature);
    if (known != sources.end()) {
      takeNewPassword(source, *known);
      continue;
    }
    while (source.id.isEmpty() || std::ranges::count(before + sources, source.id, &Source::id))
      source.id += u'-' + source.syncKey();
    sources << SourceList::withAddressKey(source);
  }
  if (!_household.source(_household.currentSourceId))
    _household.currentSourceId = sources.isEmpty() ? QString() : sources.first().id;
}

void CloudMerge::mergeProfiles() {
  QList<Profile>& profiles = _household.profiles;
  const auto isDeleted = [&](const Profile& profile) {
    return _household.deletions.deleted.value(Tomb::profile(profile.id)) > profile.updatedAt;
  };
  for (const Profile& profile : Stored::listOf<Profile>(cloud("profiles"))) {
    if (isDeleted(profile)) continue;
    const auto known = std::ranges::find(profiles, profile.id, &Profile::id);
    if (known == profiles.end())
      profiles << profile;
    else
      *known = known->mergedWith(profile);
  }
  if (!std::ranges::all_of(profiles, isDeleted)) profiles.removeIf(isDeleted);
}

void CloudMerge::mergeFavorites() {
  const Json& bySource = cloud("favorites_by_source");
  for (const Source& source : std::as_const(_household.sources)) mergeFavoritesOf(source, {});
  if (!bySource.is_object()) return mergeOlderFavorites();
  for (const auto& [id, byProfile] : bySource.items())
    if (const Source* source = twinOf(QString::fromStdString(id)))
      mergeFavoritesOf(*source, byProfile);
}

/// Older versions sent the favourites of one source only, and the oldest didn't say of which.
void CloudMerge::mergeOlderFavorites() {
  const Source* source = twinOf(json::text(cloud("favorites_source_id")));
  if (!source && _cloudSources.size() == 1) source = twinOf(_cloudSources.first().id);
  const Json byProfile = cloud("favorites_by_profile").is_object()
                             ? cloud("favorites_by_profile")
                             : Stored::with({}, firstProfileId(), json::array(cloud("favorites")));
  if (source) return mergeFavoritesOf(*source, byProfile);

  if (std::ranges::all_of(byProfile, [](const Json& list) { return json::array(list).empty(); }))
    return;
  const auto digest = QCryptographicHash::hash(json::bytes(byProfile), QCryptographicHash::Sha256);
  _household.write("tavlo_unscoped_favorites_" + digest.toHex().first(16),
                   CredentialMarks(_household.sources), byProfile);
}

void CloudMerge::mergeFavoritesOf(const Source& source, const Json& byProfile) {
  for (const QString& profileId : profilesWith(byProfile)) {
    const auto before = itemsFromStored(_household.read(Keys::favorites, source, profileId));
    const auto isDeleted = [&](const MediaItem& item) {
      return _household.deletions.isDeleted(
          tombKeysOfKept(Tomb::Favorite, source, profileId, item.kind, item.id, item.name));
    };
    QList<MediaItem> ofCloud;
    for (const MediaItem& item : itemsFromStored(json::at(byProfile, profileId)))
      ofCloud << placed(item, source);
    const auto merged = mergedItems(before, ofCloud, isDeleted, KeptTitles::OneSource);
    if (merged) _household.write(Keys::favorites, source, profileId, storedItems(*merged));
  }
}

void CloudMerge::mergeHistory() {
  const Json older = Stored::with({}, firstProfileId(), cloud("history"));
  const Json& byProfile =
      cloud("history_by_profile").is_object() ? cloud("history_by_profile") : older;
  for (const QString& profileId : profilesWith(byProfile)) {
    QHash<QString, Entries> bySource;
    for (const WatchEntry& entry : Stored::listOf<WatchEntry>(json::at(byProfile, profileId))) {
      const Source* source = sourceOf(entry);
      ++(source ? _historyRouted : _historySkipped);
      if (source) bySource[source->id] << placed(entry, *source);
    }
    for (const Source& source : std::as_const(_household.sources))
      mergeHistoryOf(source, profileId, bySource.value(source.id));
  }
}

void CloudMerge::mergeHistoryOf(const Source& source, const QString& profileId,
                                const Entries& ofCloud) {
  const auto keysOf = [&](const WatchEntry& entry) {
    return tombKeysOfKept(Tomb::History, source, profileId, entry.kind, entry.id, entry.title);
  };
  const auto isDeleted = [&](const WatchEntry& entry) {
    return _household.deletions.isTombstoned(keysOf(entry), entry.updatedAt);
  };
  const auto before = Stored::listOf<WatchEntry>(_household.read(Keys::history, source, profileId));
  Entries entries = before;
  entries.removeIf(isDeleted);
  for (WatchEntry entry : ofCloud) {
    if (isDeleted(entry)) continue;
    for (const QString& key : keysOf(entry)) _household.deletions.deleted.remove(key);
    entry.sourceId = source.id;
    keepTheLater(entries, entry, [&](const WatchEntry& other) {
      return other.id == entry.id && other.kind == entry.kind;
    });
  }
  entries = theNewest(entries, entries.size());
  markForgotten(_household, source, profileId,
                WatchHistory::takeSurplus(entries, WatchHistory::mostEntries));
  if (entries != before) writeEntries(Keys::history, source, profileId, entries);
}

void CloudMerge::mergeSeen() {
  const Json& bySource = cloud("seen_by_source");
  for (const Source& source : std::as_const(_household.sources)) {
    // One login may be there under several ids.
    Json byProfile = Json::object();
    for (const Source& ofCloud : _cloudSources)
      if (ofCloud.signature() == source.signature())
        byProfile = DatedEntries::merged(byProfile, json::object(json::at(bySource, ofCloud.id)));
    const auto idOf = [&](const MediaItem& title) { return placed(title, source).id; };
    for (const QString& profileId : profilesWith(byProfile))
      _isToBeCompleted |=
          mergeSeenMarks(_household, source, profileId,
                         SeenMarks(json::at(byProfile, profileId)).underIds(idOf).toJson());
  }
}

void CloudMerge::mergeDiaries() {
  for (const QString& id : _household.profileIds())
    _isToBeCompleted |= mergeDiary(_household, id, json::at(cloud("diary_by_profile"), id));
}

void CloudMerge::mergeOffers() {
  const Json& byProfile = cloud("upnext_by_profile");
  for (const QString& profileId : profilesWith(byProfile)) {
    QHash<QString, Entries> bySource;
    for (WatchEntry offer : Stored::listOf<WatchEntry>(json::at(byProfile, profileId))) {
      offer.upNext = true;
      offer.positionSeconds = 0;
      if (const Source* source = sourceOf(offer)) bySource[source->id] << placed(offer, *source);
    }
    for (const Source& source : std::as_const(_household.sources))
      mergeOffersOf(source, profileId, bySource.value(source.id));
  }
}

void CloudMerge::mergeOffersOf(const Source& source, const QString& profileId,
                               const Entries& ofCloud) {
  const auto before = Stored::listOf<WatchEntry>(_household.read(Keys::upNext, source, profileId));
  if (before.isEmpty() && ofCloud.isEmpty()) return;
  QSet<QString> begun =
      SeenMarks(_household.read(Keys::seen, source, profileId)).ids(MediaKind::series);
  for (const auto& entry :
       Stored::listOf<WatchEntry>(_household.read(Keys::history, source, profileId)))
    begun << entry.id;
  const auto isOver = [&](const WatchEntry& offer) {
    const auto keys =
        tombKeysOfKept(Tomb::UpNext, source, profileId, offer.kind, offer.id, offer.title);
    return begun.contains(offer.id) || _household.deletions.isTombstoned(keys, offer.updatedAt);
  };

  Entries offers = before;
  offers.removeIf(isOver);
  for (WatchEntry offer : ofCloud) {
    if (isOver(offer)) continue;
    offer.sourceId = source.id;
    keepTheLater(offers, offer,
                 [&](const WatchEntry& other) { return other.seriesId() == offer.seriesId(); });
  }
  offers = theNewest(offers, WatchHistory::mostOffers);
  if (offers != before) writeEntries(Keys::upNext, source, profileId, offers);
}

void CloudMerge::writeEntries(QLatin1StringView subject, const Source& source,
                              const QString& profileId, const Entries& entries) {
  if (entries.isEmpty())
    _household.texts.remove(Keys::of(subject, source.id, profileId));
  else
    _household.write(subject, source, profileId, Stored::arrayOf(entries));
}
