/*
 * Moves the synced settings between this device and the cloud's document. `syncedValuesOf`
 * collects them for a push; `mergeSettings` and `joinSettings` take them in, and the dirty marks
 * decide what of this device's own survives.
 */
#include "account/sync/settings_merge.h"

#include "store/settings.h"
#include "store/storage/stored_json.h"
#include "store/sync/synced_entries.h"

Json syncedValuesOf(const Settings& settings) {
  Json values = Json::object();
  // Only settings that are present here are sent.
  const QStringList present = settings.keys({});
  for (const QString& key : setting::namesWith(setting::Synced))
    if (present.contains(key)) Stored::append(values, key, settings.value(key));
  return values;
}

void mergeSettings(Settings& settings, const Json& ofCloud) {
  for (const QString& key : setting::namesWith(setting::Synced)) {
    if (!json::object(ofCloud).contains(key.toStdString())) continue;
    Json value = json::at(ofCloud, key);
    if (settings.dirty().generations().contains(key)) {
      const QStringList paths = settings.dirty().paths(key);
      // Dirty without paths means that the whole value was changed here, so the cloud's is
      // ignored. With paths, only those parts are laid over it.
      if (paths.isEmpty()) continue;
      value = SyncedEntries::merged(key, value, settings.value(key), paths);
    }
    if (value != settings.value(key)) settings.adopt(key, std::move(value));
  }
}

void joinSettings(Settings& settings, const Json& ofCloud) {
  DirtySettings& dirty = settings.dirty();
  for (const QString& key : setting::namesWith(setting::Synced)) {
    const Json& theirs = json::at(ofCloud, key);
    if (theirs.is_null()) continue;
    const Json all = SyncedEntries::withAll(key, settings.value(key), theirs);
    // The old mark covers everything that this device had set for itself. It is cleared first, so
    // that the new one names just what `all` has beyond the cloud's value.
    if (const auto own = dirty.generations().find(key); own != dirty.generations().end())
      dirty.markPushed({{key, *own}});
    dirty.mark(key, SyncedEntries::changed(key, theirs, all));
    if (all != settings.value(key)) settings.adopt(key, all);
  }
}
