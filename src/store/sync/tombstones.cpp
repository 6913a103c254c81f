#include "store/sync/tombstones.h"

#include "media/catalog_keys.h"
#include "media/quality.h"
#include "store/storage/stored_json.h"

namespace {

const QString deletedKey = u"tavlo_tombstones_v1"_qs;
const QString revivedKey = u"tavlo_revived_v1"_qs;
// A source's key holds its login, so these lie in the vault: {"deleted":{…},"revived":{…}}.
const QString sourcesKey = u"tavlo_source_tombstones_v1"_qs;
const QString sourcePrefix = u"src|"_qs;
constexpr Millis lifetime = std::chrono::days(180);

QString joined(const QStringList& parts) { return parts.join(u'|'); }

Json timesAsJson(const QMap<QString, qint64>& times, bool ofSources) {
  Json object = Json::object();
  for (const auto& [key, time] : times.asKeyValueRange())
    if (key.startsWith(sourcePrefix) == ofSources) Stored::append(object, key, time);
  return object;
}

QString mergedTimes(const QString& older, const QString& newer) {
  Json merged = json::parse(older).value_or(Json());
  merged.merge_patch(json::parse(newer).value_or(Json::object()));
  return json::dump(merged);
}

} // namespace

QString Tomb::tagOf(const Source& source) {
  if (QString host = hostOf(source.url); !host.isEmpty()) return host;
  return source.mac.isEmpty() ? sourceTypeName(source.type) : source.mac.toLower();
}

QStringList Tomb::title(Area area, const Source& source, const QString& profileId, MediaKind kind,
                        const QString& id) {
  const auto keyOf = [&](const QString& tag) {
    return joined({QChar(char(area)), tag, profileId, itemKey(kind, id)});
  };
  return {keyOf(tagOf(source)), keyOf(loginTagOf(source))};
}

QString Tomb::loginTagOf(const Source& source) { return tagOf(source) + u' ' + source.syncKey(); }

bool Tomb::areNeighbours(const Source& one, const Source& other) {
  return tagOf(one) == tagOf(other) && loginTagOf(one) != loginTagOf(other);
}

QStringList Tomb::loginTagsOf(const Source& source, const QList<Source>& all) {
  const bool hasNeighbour =
      std::ranges::any_of(all, [&](const Source& other) { return areNeighbours(source, other); });
  return hasNeighbour ? QStringList{loginTagOf(source)}
                      : QStringList{loginTagOf(source), tagOf(source)};
}

QString Tomb::allSeen(const QString& loginTag, const QString& profileId) {
  return joined({QChar(char(Seen)), loginTag, profileId});
}

QString Tomb::diary(const QString& loginTag, const QString& profileId) {
  return joined({"d", loginTag, profileId});
}

QString Tomb::list(const QString& profileId, const QString& listId) {
  return joined({"l", profileId, listId});
}

QStringList Tomb::listItem(const QString& profileId, const QString& listId, const MediaItem& item) {
  const QString ofNumber =
      joined({"li", listId == MediaList::sharedId ? listId : profileId, listId, itemKey(item)});
  return {ofNumber, joined({ofNumber, normTitle(Quality::cleanTitle(item.name))})};
}

QString Tomb::profile(const QString& profileId) { return "p|" + profileId; }

QString Tomb::source(const Source& source) { return sourcePrefix + source.signature(); }

QCoro::Task<> Tombstones::load() {
  _savedOfSources = (co_await _secure.read(sourcesKey, mergedTimes)).value_or(QString());
  const Json ofSources = json::parse(_savedOfSources).value_or(Json());
  _all.merge(_prefs.json(deletedKey), _prefs.json(revivedKey));
  _all.merge(json::at(ofSources, "deleted"), json::at(ofSources, "revived"));
}

void Tombstones::save() {
  const auto isOld = [limit = Clock::nowMs() - lifetime.count()](Deletions::Times::iterator entry) {
    return entry.value() < limit;
  };
  const qsizetype forgotten = _all.deleted.removeIf(isOld) + _all.revived.removeIf(isOld);
  if (!std::exchange(_isChanged, false) && forgotten == 0) return;

  _prefs.setJson(deletedKey, timesAsJson(_all.deleted, false));
  _prefs.setJson(revivedKey, timesAsJson(_all.revived, false));
  const QString ofSources = json::dump(
      {{"deleted", timesAsJson(_all.deleted, true)}, {"revived", timesAsJson(_all.revived, true)}});
  if (std::exchange(_savedOfSources, ofSources) != ofSources) _secure.write(sourcesKey, ofSources);
}

void Tombstones::bury(const QString& key, qint64 changedAt) {
  _all.deleted[key] = std::max({Clock::nowMs(), deletedAt(key), revivedAt(key) + 1, changedAt + 1});
  _isChanged = true;
}

void Tombstones::revive(const QString& key) {
  _all.revived[key] = std::max({Clock::nowMs(), revivedAt(key), _all.deleted.take(key) + 1});
  _isChanged = true;
}

void Tombstones::revive(const QStringList& keys) {
  for (const QString& key : keys) revive(key); // another device may have buried any of them
}

void Tombstones::lift(const QStringList& keys) {
  for (const QString& key : keys) _isChanged |= _all.deleted.remove(key) > 0;
}

qint64 Tombstones::deletedAt(const QStringList& keys) const {
  qint64 latest = 0;
  for (const QString& key : keys) latest = std::max(latest, deletedAt(key));
  return latest;
}

void Tombstones::replaceAll(const Deletions& all) { _isChanged |= std::exchange(_all, all) != all; }

void Tombstones::clear() {
  _all = {};
  _isChanged = false;
  _savedOfSources.clear();
  _prefs.remove(deletedKey);
  _prefs.remove(revivedKey);
  _secure.remove(sourcesKey);
}
