#pragma once

#include <QString>

namespace Backup {

inline constexpr QLatin1StringView settingsKey("tavlo_settings_v1");
inline constexpr QLatin1StringView profilesKey("tavlo_profiles_v1");
inline constexpr QLatin1StringView deletedKey("tavlo_tombstones_v1");
inline constexpr QLatin1StringView revivedKey("tavlo_revived_v1");

/// Whether a text among the preferences travels in a backup, and leaves with its account. Caches
/// and the state of this device don't.
bool belongsToHousehold(const QString& key);

} // namespace Backup
