#include "account/sync/last_push.h"

#include "store/storage/stored_json.h"
#include "store/store.h"

namespace {

constexpr auto timesMember = "pushed_at";
/// {"at":…,"settings":{…}}: the paths by setting, an empty one for a whole value.
const QString storedKey = u"tavlo_sync_last_push_v1"_qs;

} // namespace

void LastPush::stamp(Json& document) {
  _times[_store.device().id.toStdString()] = Clock::nowMs();
  document[timesMember] = _times;
}

void LastPush::hasArrived(const QMap<QString, int>& settings) {
  DirtySettings& dirty = _store.settings().dirty();
  Json brought = json::object(json::at(_store.preferences().json(storedKey), "settings"));
  for (const QString& key : settings.keys()) {
    QStringList paths = json::texts(json::at(brought, key));
    paths += dirty.paths(key).isEmpty() ? QStringList(QString()) : dirty.paths(key);
    paths.removeDuplicates();
    brought[key.toStdString()] = paths;
  }
  dirty.markPushed(settings);
  _store.preferences().setJson(
      storedKey, {{"at", json::at(_times, _store.device().id)}, {"settings", brought}});
}

bool LastPush::isKnownTo(const Json& document) {
  _times = json::object(json::at(document, timesMember));
  // Copies of older versions don't say.
  const auto known = json::integer(json::at(_times, _store.device().id));
  const Json push = _store.preferences().json(storedKey);
  if (!known || !push.is_object()) return true;

  _store.preferences().remove(storedKey);
  if (*known >= json::integer(json::at(push, "at")).value_or(0)) return true;
  for (const auto& [key, paths] : json::object(json::at(push, "settings")).items())
    for (const QString& path : json::texts(paths))
      _store.settings().dirty().mark(QString::fromStdString(key), path);
  return false;
}

void LastPush::forget(Store& store) { store.preferences().remove(storedKey); }
