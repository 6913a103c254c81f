#include "store/personal/watch_history.h"

#include "media/episode_item.h"
#include "store/personal/keys.h"
#include "store/storage/stored_json.h"
#include "store/storage/unreadable.h"

#include <QUrl>

namespace {

QList<WatchEntry> newestFirst(QList<WatchEntry> entries) {
  std::ranges::stable_sort(entries, std::greater(), &WatchEntry::updatedAt);
  return entries;
}

/// Newest first. Two that were kept under different ids may be one title today.
QList<WatchEntry> newestOfEach(QList<WatchEntry> entries,
                               const std::function<QString(const WatchEntry&)>& keyOf) {
  entries = newestFirst(std::move(entries));
  QSet<QString> known;
  entries.removeIf([&](const WatchEntry& entry) {
    const qsizetype before = known.size();
    known << keyOf(entry);
    return known.size() == before;
  });
  return entries;
}

MediaItem itemOf(const WatchEntry& entry) {
  return {.kind = entry.kind, .id = entry.id, .name = entry.title};
}

auto isKnownAs(const QString& id) {
  return [key = EpisodeItem::keyOf(id)](const WatchEntry& entry) {
    return EpisodeItem::keyOf(entry.id) == key;
  };
}

auto isTitle(const QString& id, MediaKind kind) {
  return [isIt = isKnownAs(id), id, kind](const WatchEntry& entry) {
    return isIt(entry) && (entry.kind == kind || entry.id != id);
  };
}

/// `otherIds` are of the title's other versions.
auto isVersionOf(const WatchEntry& title, const QSet<QString>& otherIds) {
  return [isIt = isTitle(title.id, title.kind), kind = title.kind, otherIds](const auto& entry) {
    return isIt(entry) || (entry.kind == kind && otherIds.contains(entry.id));
  };
}

bool holds(const QList<WatchEntry>& entries, const QString& id) {
  return std::ranges::any_of(entries, isKnownAs(id));
}

QSet<QString> keysOf(const QSet<QString>& ids) {
  QSet<QString> keys;
  for (const QString& id : ids) keys << EpisodeItem::keyOf(id);
  return keys;
}

/// Whether any of these films or episodes is the title, or one of it.
bool areOf(const MediaItem& title, const QSet<QString>& ids) {
  if (title.kind != MediaKind::series) return ids.intersects(title.allIds());
  return std::ranges::any_of(ids, [own = title.allIds()](const QString& id) {
    return own.contains(EpisodeItem::seriesOf(id));
  });
}

bool isContinuable(const WatchEntry& entry, const QString& sourceId) {
  return entry.kind != MediaKind::live && !entry.isFinished() && entry.positionSeconds > 5 &&
         (entry.sourceId.isEmpty() || entry.sourceId == sourceId);
}

} // namespace

QList<WatchEntry> WatchHistory::takeSurplus(QList<WatchEntry>& entries, qsizetype most) {
  QList<WatchEntry> surplus;
  for (qsizetype at = entries.size() - 1; at >= most / 2 && entries.size() > most; --at)
    if (entries[at].isFinished()) surplus << entries.takeAt(at);
  while (entries.size() > most) surplus << entries.takeLast();
  return surplus;
}

QList<WatchEntry> WatchHistory::entries(const QString& sourceId) const {
  const Source* source = sourceOf(sourceId);
  return source ? entriesOf(*source).entries : Entries();
}

QList<WatchEntry> WatchHistory::upNextOffers(const QString& sourceId) const {
  const Source* source = sourceOf(sourceId);
  return source ? offersOf(*source).entries : Entries();
}

QSet<QString> WatchHistory::seenIds(MediaKind kind, const QString& sourceId) const {
  const Source* source = sourceOf(sourceId);
  if (!source) return {};
  const QString key = _household.key(Keys::seen, source->id);
  return _seen[kindName(kind) + key].get(_household.stamp(key), [&] {
    const auto kept = SeenMarks::idsIn(_household.prefs.text(key).value_or(QString()), kind);
    if (!hasMoved(*source)) return kept;
    QSet<QString> today;
    for (const QString& id : kept) today << _household.titleIds.today(source->id, kind, id);
    return today;
  });
}

std::optional<WatchEntry> WatchHistory::resumeFor(const QString& itemId,
                                                  const QString& sourceId) const {
  const Entries all = entries(sourceId);
  const auto found = std::ranges::find_if(all, isKnownAs(itemId));
  return found == all.end() ? std::nullopt : std::optional(*found);
}

QSet<QString> WatchHistory::finishedIds(MediaKind kind, const QString& sourceId) const {
  return _finished[{kind, sourceId}].get(_household.stamp(), [&] {
    QSet<QString> ids = seenIds(kind, sourceId);
    for (const WatchEntry& entry : entries(sourceId))
      if (entry.kind == kind && entry.isFinished()) ids << entry.id;
    return ids;
  });
}

QSet<QString> WatchHistory::finishedEpisodes(const QString& sourceId) const {
  return _finishedEpisodes[sourceId].get(_household.stamp(), [&] {
    QSet<QString> films = finishedIds(MediaKind::vod, sourceId);
    films.removeIf([](const QString& id) { return EpisodeItem::keyOf(id) == id; });
    return keysOf(finishedIds(MediaKind::series, sourceId) | films);
  });
}

bool WatchHistory::hasFinished(const MediaItem& title) const {
  return areOf(title, finishedIds(title.kind));
}

bool WatchHistory::hasSeen(const MediaItem& title, const QString& sourceId) const {
  return areOf(title, seenIds(title.kind, sourceId));
}

QList<WatchEntry> WatchHistory::continueWatching(const QString& sourceId) const {
  const Source* source = sourceOf(sourceId);
  if (!source) return {};
  const Entries watched = entries(sourceId);
  Entries titles;
  for (WatchEntry entry : watched) {
    if (!isContinuable(entry, source->id)) continue;
    entry.sourceId = source->id;
    titles << entry;
  }
  const QSet<QString> seen = keysOf(seenIds(MediaKind::series, sourceId));
  for (const WatchEntry& offer : upNextOffers(sourceId)) {
    if (holds(watched, offer.id) || seen.contains(EpisodeItem::keyOf(offer.id))) continue;
    const auto isOfItsSeries = [&](const WatchEntry& begun) {
      return begun.kind == MediaKind::series && begun.seriesId() == offer.seriesId();
    };
    // Whoever has gone on elsewhere since then won't come back to an episode that was begun.
    titles.removeIf([&](const WatchEntry& begun) {
      return isOfItsSeries(begun) && begun.updatedAt < offer.updatedAt;
    });
    if (std::ranges::none_of(titles, isOfItsSeries)) titles << offer;
  }
  return newestFirst(titles);
}

QList<WatchEntry> WatchHistory::continueWatchingAll() const {
  return _continueAll.get(_household.stamp(), [&] {
    Entries titles;
    for (const Source& source : _household.sources.all()) titles += continueWatching(source.id);
    return newestFirst(titles);
  });
}

void WatchHistory::keepFinished(const WatchEntry& title, const QSet<QString>& otherVersions) {
  const Source* source = sourceOf(title.sourceId);
  if (!source) return;
  Entries before = entries(source->id);
  before.removeIf(std::not_fn(isVersionOf(title, otherVersions)));
  if (Seen seen = seenOf(*source); seen.marks.addFinished(before)) write(*source, seen);
}

void WatchHistory::saveProgress(WatchEntry entry, const QSet<QString>& otherVersions,
                                qint64 watchedSeconds) {
  const Source* source = sourceOf(entry.sourceId);
  if (!source) return;
  entry.sourceId = source->id;
  const auto isVersion = isVersionOf(entry, otherVersions);
  const bool wasFinished = std::ranges::any_of(entries(source->id), [&](const WatchEntry& known) {
    return known.isFinished() && isVersion(known);
  });
  _diary.note(entry, watchedSeconds, entry.isFinished() && !wasFinished);
  removeEntries(*source,
                [&](const WatchEntry& other) { return other.id != entry.id && isVersion(other); });
  const QStringList tombKeys = _household.tombKeys(Tomb::History, *source, itemOf(entry));
  Entries list = entries(source->id);
  const auto before = std::ranges::find_if(list, isTitle(entry.id, entry.kind));
  // The last to watch wins, also over a device whose clock is ahead.
  entry.updatedAt = std::max({entry.updatedAt, _household.tombstones.deletedAt(tombKeys) + 1,
                              before == list.end() ? 0 : before->updatedAt + 1});
  list.removeIf(isTitle(entry.id, entry.kind));
  list.prepend(entry);
  const Entries surplus = takeSurplus(list, mostEntries);
  write(Keys::history, *source, list);
  if (!surplus.isEmpty())
    if (Seen seen = seenOf(*source); seen.marks.addFinished(surplus)) write(*source, seen);
  dropOffer(*source, entry.id, Offer::Used);
  _household.tombstones.lift(tombKeys);
  _household.tombstones.save();
  _household.events.push();
}

void WatchHistory::saveUpNext(WatchEntry entry, const QString& sourceId, bool notify) {
  const Source* source = _household.sources.byId(sourceId);
  if (!source) return;
  if (std::ranges::any_of(entries(sourceId), isTitle(entry.id, entry.kind))) return;
  if (keysOf(seenIds(entry.kind, sourceId)).contains(EpisodeItem::keyOf(entry.id))) return;

  entry.upNext = true;
  entry.sourceId = sourceId;
  entry.positionSeconds = 0;
  Entries offers = upNextOffers(sourceId);
  // The last to be made wins, also over a device whose clock is ahead.
  const QStringList tombKeys = _household.tombKeys(Tomb::UpNext, *source, itemOf(entry));
  entry.updatedAt = std::max(entry.updatedAt, _household.tombstones.deletedAt(tombKeys) + 1);
  offers.removeIf([&](const WatchEntry& offer) {
    if (offer.seriesId() != entry.seriesId()) return false;
    entry.updatedAt = std::max(entry.updatedAt, offer.updatedAt + 1);
    return true;
  });
  offers.prepend(entry);
  write(Keys::upNext, *source, offers.mid(0, mostOffers));
  if (notify) _household.events.notifyListeners(Topic::History);
}

void WatchHistory::markSeen(const QList<MediaItem>& titles, bool seen) {
  const Source* source = _household.sources.current();
  if (!source || titles.isEmpty()) return;
  const MediaKind kind = titles.first().kind;
  Tombstones& tombstones = _household.tombstones;
  qint64 clearedAt = 0;
  for (const QString& tag : Tomb::loginTagsOf(*source, _household.sources.all()))
    clearedAt = std::max(clearedAt,
                         tombstones.deletedAt(Tomb::allSeen(tag, _household.profiles.currentId())));
  Seen known = seenOf(*source);
  SeenMarks& marks = known.marks;
  const auto unmark = [&](const MediaItem& title) {
    bury(Tomb::Seen, *source, title, marks.timeOf(title.kind, title.id));
    marks.remove(title.kind, title.id);
  };
  QSet<QString> keys;
  for (const MediaItem& title : titles) {
    keys << EpisodeItem::keyOf(title.id);
    if (seen) {
      const qint64 deletedAt =
          tombstones.deletedAt(_household.tombKeys(Tomb::Seen, *source, title));
      marks.add(title, std::max({Clock::nowMs(), deletedAt, clearedAt}) + 1);
    } else {
      unmark(title);
    }
  }
  const auto isMarked = [&](MediaKind of, const QString& id) {
    const QString key = EpisodeItem::keyOf(id);
    return keys.contains(key) && (of == kind || key != id);
  };
  for (const MediaKind of : {MediaKind::vod, MediaKind::series})
    for (const MediaItem& title : seen ? QList<MediaItem>() : marks.titles(of))
      if (isMarked(of, title.id)) unmark(title);
  write(*source, known);

  const auto isMeant = [&](const WatchEntry& entry) { return isMarked(entry.kind, entry.id); };
  if (seen) {
    Entries list = entries();
    for (WatchEntry& entry : list) {
      if (!isMeant(entry) || entry.isFinished()) continue;
      if (entry.durationSeconds < 1) entry.durationSeconds = entry.positionSeconds;
      entry.positionSeconds = entry.durationSeconds;
    }
    write(Keys::history, *source, list);
  } else {
    removeEntries(*source, isMeant);
  }
  finish(Push::Soon);
}

void WatchHistory::remove(const QString& itemId, MediaKind kind, const QString& sourceId) {
  const Source* source = sourceOf(sourceId);
  if (!source) return;
  const bool wasWatched = std::ranges::any_of(entries(sourceId), isTitle(itemId, kind));
  if (!wasWatched && holds(upNextOffers(sourceId), itemId)) {
    dropOffer(*source, itemId, Offer::Dismissed);
    return finish(Push::Soon);
  }
  removeEntries(*source, isTitle(itemId, kind));
  dropOffer(*source, itemId, Offer::Used);
  // Also without an entry here: another device may have one.
  bury(Tomb::History, *source, {.kind = kind, .id = itemId});
  finish(Push::Now);
}

void WatchHistory::forgetEpisodes(const QList<std::pair<QString, MediaKind>>& watched,
                                  const QStringList& offerIds, const QString& sourceId) {
  const Source* source = sourceOf(sourceId);
  if (!source || (watched.isEmpty() && offerIds.isEmpty())) return;
  for (const auto& [id, kind] : watched) {
    const Entries known = entries(source->id);
    if (const auto slept = std::ranges::find_if(known, isTitle(id, kind)); slept != known.end())
      _diary.forget(*slept, Clock::now().date().addDays(-1));
    removeEntries(*source, isTitle(id, kind));
    dropOffer(*source, id, Offer::Used);
    bury(Tomb::History, *source, {.kind = kind, .id = id});
  }
  for (const QString& id : offerIds) dropOffer(*source, id, Offer::Dismissed);
  finish(Push::Now);
}

void WatchHistory::clear() {
  const Source* source = _household.sources.current();
  if (!source) return;
  _diary.clear(*source, entries());
  removeEntries(*source, [](const WatchEntry&) { return true; });
  for (const WatchEntry& offer : upNextOffers()) dropOffer(*source, offer.id, Offer::Dismissed);
  for (const QString& tag : Tomb::loginTagsOf(*source, _household.sources.all()))
    _household.tombstones.bury(Tomb::allSeen(tag, _household.profiles.currentId()),
                               seenOf(*source).marks.latest());
  for (const auto subject : {Keys::history, Keys::upNext, Keys::seen, Keys::recentChannels})
    _household.prefs.remove(_household.key(subject, source->id));
  emit _household.events.recentChannelsChanged();
  finish(Push::Soon);
}

const Source* WatchHistory::sourceOf(const QString& id) const {
  return id.isEmpty() ? _household.sources.current() : _household.sources.byId(id);
}

WatchHistory::List WatchHistory::entriesOf(const Source& source) const {
  const QString key = _household.key(Keys::history, source.id);
  return _lists[key].get(_household.stamp(key), [&] {
    const Json stored = readOrKeepAside(_household.prefs, key, Json::value_t::array);
    List list =
        withIdsOfToday(source, Stored::listOf<WatchEntry>(CredentialMarks(source).fillIn(stored)));
    list.entries = newestOfEach(
        list.entries, [](const WatchEntry& entry) { return itemKey(entry.kind, entry.id); });
    return list;
  });
}

WatchHistory::List WatchHistory::offersOf(const Source& source) const {
  const QString key = _household.key(Keys::upNext, source.id);
  return _lists[key].get(_household.stamp(key), [&] {
    auto offers =
        Stored::listOf<WatchEntry>(CredentialMarks(source).fillIn(_household.prefs.json(key)));
    for (WatchEntry& offer : offers) {
      offer.upNext = true;
      offer.sourceId = source.id;
    }
    List list = withIdsOfToday(source, offers);
    list.entries = newestOfEach(list.entries, std::mem_fn(&WatchEntry::seriesId));
    return list;
  });
}

WatchHistory::List WatchHistory::withIdsOfToday(const Source& source, Entries entries) const {
  List list{.entries = std::move(entries)};
  for (WatchEntry& entry : list.entries) {
    bool hasMoved = false;
    for (QString* id : {&entry.id, &entry.versionId}) {
      if (id->isEmpty()) continue;
      const QString today = _household.titleIds.today(source.id, entry.kind, *id);
      const QString stored = std::exchange(*id, today);
      list.storedIds.insert(itemKey(entry.kind, today), stored);
      hasMoved |= stored != today;
    }
    // A panel's address ends in the id of what it plays, which is another title's by now.
    const QString played = entry.versionId.isEmpty() ? entry.id : entry.versionId;
    if (hasMoved && QUrl(entry.url).fileName().section(u'.', 0, 0) != played.section(u'_', -1))
      entry.url.clear();
  }
  return list;
}

bool WatchHistory::hasMoved(const Source& source) const {
  return !_household.titleIds.moved(source.id, MediaKind::vod).isEmpty() ||
         !_household.titleIds.moved(source.id, MediaKind::series).isEmpty();
}

WatchHistory::Seen WatchHistory::seenOf(const Source& source) const {
  Seen seen{SeenMarks(_household.prefs.json(_household.key(Keys::seen, source.id)))};
  if (!hasMoved(source)) return seen; // there may be thousands
  seen.marks = seen.marks.underIds([&](const MediaItem& title) {
    const QString today = _household.titleIds.today(source.id, title.kind, title.id);
    seen.storedIds.insert(itemKey(title.kind, today), title.id);
    return today;
  });
  return seen;
}

void WatchHistory::write(const Source& source, const Seen& seen) {
  const QString key = _household.key(Keys::seen, source.id);
  if (!hasMoved(source)) return _household.prefs.setJsonOrRemove(key, seen.marks.toJson());
  const auto keptId = [&](const MediaItem& title) {
    const auto known = seen.storedIds.constFind(itemKey(title));
    return known != seen.storedIds.cend() ? *known
                                          : _household.titleIds.toKeep(source.id, title).id;
  };
  _household.prefs.setJsonOrRemove(key, seen.marks.underIds(keptId).toJson());
}

void WatchHistory::write(QLatin1StringView subject, const Source& source, Entries entries) {
  const auto stored = (subject == Keys::history ? entriesOf(source) : offersOf(source)).storedIds;
  for (WatchEntry& entry : entries)
    for (QString* id : {&entry.id, &entry.versionId})
      if (const auto known = stored.constFind(itemKey(entry.kind, *id)); known != stored.cend())
        *id = *known;
      else if (!id->isEmpty())
        *id = _household.titleIds.keptIdFor(source.id, entry.kind, *id, entry.title);
  _household.prefs.setJsonOrRemove(_household.key(subject, source.id),
                                   CredentialMarks(source).hideIn(Stored::arrayOf(entries)));
}

/// Each removed entry leaves a tombstone.
void WatchHistory::removeEntries(const Source& source,
                                 const std::function<bool(const WatchEntry&)>& matches) {
  const Entries before = entries(source.id);
  Entries kept;
  for (const WatchEntry& entry : before) {
    if (!matches(entry))
      kept << entry;
    else
      bury(Tomb::History, source, itemOf(entry), entry.updatedAt);
  }
  if (kept.size() < before.size()) write(Keys::history, source, kept);
}

void WatchHistory::dropOffer(const Source& source, const QString& id, Offer why) {
  Entries offers = upNextOffers(source.id);
  const auto found = std::ranges::find_if(offers, isKnownAs(id));
  if (found == offers.end()) return;
  if (why == Offer::Dismissed) bury(Tomb::UpNext, source, itemOf(*found), found->updatedAt);
  offers.erase(found);
  write(Keys::upNext, source, offers);
}

void WatchHistory::bury(Tomb::Area area, const Source& source, const MediaItem& title,
                        qint64 changedAt) {
  const auto knows = [&](const Source& other) {
    return std::ranges::any_of(entries(other.id), isTitle(title.id, title.kind)) ||
           holds(upNextOffers(other.id), title.id) ||
           seenIds(title.kind, other.id).contains(title.id);
  };
  _household.bury(area, source, title, knows, changedAt);
}

void WatchHistory::finish(Push when) {
  _household.tombstones.save();
  _household.events.notifyAndPush(Topic::History, when);
}
