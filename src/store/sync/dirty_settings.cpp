/*
 * Tracks unpushed changes by numbering them, and saves the keys and paths after each change. A key
 * in `_generations` without an entry in `_paths` is dirty as a whole.
 */
#include "store/sync/dirty_settings.h"

#include "store/storage/stored_json.h"

namespace {

const QString keysKey = u"tavlo_sync_dirty_settings_v1"_qs;
const QString pathsKey = u"tavlo_sync_dirty_paths_v1"_qs;

} // namespace

void DirtySettings::load() {
  const Json paths = _prefs.json(pathsKey);
  for (const QString& key : json::texts(_prefs.json(keysKey))) {
    // The first `mark` of a run gives 1, so 0 can't be mistaken for a change made in this run.
    _generations.insert(key, 0);
    if (const QStringList own = json::texts(json::at(paths, key)); !own.isEmpty())
      _paths.insert(key, own);
  }
}

void DirtySettings::mark(const QString& key, const QStringList& paths) {
  if (paths.isEmpty()) return;
  // This has to be known before `_paths[key]` creates an entry, which would narrow a wholly dirty
  // key to a few paths.
  const bool isDirtyAsWhole = _generations.contains(key) && !_paths.contains(key);
  if (isDirtyAsWhole || paths.contains(QString())) {
    _paths.remove(key);
  } else {
    QStringList& own = _paths[key];
    own += paths;
    own.removeDuplicates();
  }
  _generations[key] = ++_generation;
  save();
}

void DirtySettings::markPushed(const QMap<QString, int>& pushed) {
  if (pushed.isEmpty()) return;
  for (const auto& [key, generation] : pushed.asKeyValueRange()) {
    // If change 3 was pushed and change 4 came meanwhile, the numbers differ and the key stays
    // dirty. The -1 keeps keys that are already clean from matching.
    if (_generations.value(key, -1) != generation) continue;
    _generations.remove(key);
    _paths.remove(key);
  }
  save();
}

void DirtySettings::save() {
  Json paths = Json::object();
  for (const auto& [key, own] : _paths.asKeyValueRange()) Stored::append(paths, key, own);
  _prefs.setJson(keysKey, _generations.keys());
  _prefs.setJson(pathsKey, paths);
}
