#include "account/sync/last_push.h"

#include "store/storage/stored_json.h"
#include "store/store.h"

namespace {

constexpr auto timesMember = "pushed_at";
/// {"at":…,"settings":{setting:{path:…}}}: when each was pushed, an empty path for a whole value.
const QString storedKey = u"tavlo_sync_last_push_v1"_qs;
/// For so long another device's push, begun before ours had arrived, may still replace it.
constexpr Millis longestJourney = 30s;

qint64 timeIn(const Json& time) { return json::integer(time).value_or(0); }

} // namespace

void LastPush::stamp(Json& document) {
  Json& own = _times[_store.device().id.toStdString()];
  // Never below an earlier one, or that would look lost once the clock was put back.
  const qint64 last = timeIn(json::at(_store.preferences().json(storedKey), "at"));
  own = std::max({Clock::nowMs(), timeIn(own) + 1, last + 1});
  document[timesMember] = _times;
}

void LastPush::hasArrived(const QMap<QString, int>& settings) {
  DirtySettings& dirty = _store.settings().dirty();
  const Json& now = json::at(_times, _store.device().id);
  Json brought = json::object(json::at(_store.preferences().json(storedKey), "settings"));
  for (const QString& key : settings.keys()) {
    Json paths = json::object(json::at(brought, key));
    const QStringList own = dirty.paths(key);
    for (const QString& path : own.isEmpty() ? QStringList(QString()) : own)
      paths[path.toStdString()] = now;
    brought[key.toStdString()] = paths;
  }
  dirty.markPushed(settings);
  _store.preferences().setJson(storedKey, {{"at", now}, {"settings", brought}});
}

bool LastPush::isKnownTo(const Json& document) {
  _times = json::object(json::at(document, timesMember));
  const Json push = _store.preferences().json(storedKey);
  // Copies of older versions don't say.
  if (!json::at(document, timesMember).is_object() || !push.is_object()) return true;

  const qint64 known = timeIn(json::at(_times, _store.device().id));
  const qint64 settled = Clock::nowMs() - longestJourney.count();
  Json unsettled = Json::object();
  for (const auto& [key, paths] : json::object(json::at(push, "settings")).items()) {
    QStringList missed;
    for (const auto& [path, time] : json::object(paths).items())
      if (timeIn(time) > known)
        missed << QString::fromStdString(path);
      else if (timeIn(time) > settled)
        unsettled[key][path] = time;
    _store.settings().dirty().mark(QString::fromStdString(key), missed);
  }
  const qint64 at = timeIn(json::at(push, "at"));
  if (at > settled)
    _store.preferences().setJson(storedKey, {{"at", at}, {"settings", unsettled}});
  else
    _store.preferences().remove(storedKey);
  return known >= at;
}

void LastPush::forget(Store& store) { store.preferences().remove(storedKey); }
