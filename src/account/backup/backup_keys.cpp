/*
 * Decides by the key's name alone: it must start with `tavlo_`, have neither of two excluded
 * prefixes, and be absent from a fixed list.
 */
#include "account/backup/backup_keys.h"

#include <QStringList>

bool Backup::belongsToHousehold(const QString& key) {
  // Any other `tavlo_` key counts as the household's, so a new key about the device itself must be
  // added here.
  static const QStringList ofTheDevice{
      "tavlo_device_id_v1",
      "tavlo_watchdog_v1",
      "tavlo_maint_last_v1",
      "tavlo_maint_cache_moved_v1",
      "tavlo_downloads_v2",
      "tavlo_restore_hint_v1",
      "tavlo_ep_lastcheck_v1",
      "tavlo_srchealth_v1",
      "tavlo_account_v1",
      "tavlo_current_source_v1",
      "tavlo_sync_dirty_settings_v1",
      "tavlo_sync_dirty_paths_v1",
      "tavlo_sync_last_push_v1",
      "tavlo_data_owner_v1",
      "tavlo_sources_v1",
  };
  return key.startsWith(u"tavlo_") && !key.startsWith(u"tavlo_cache_") &&
         !key.startsWith(u"tavlo_renewed_") && !ofTheDevice.contains(key);
}
