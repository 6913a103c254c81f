#pragma once

#include "base/json.h"

/// A synced setting that holds an entry per profile, category, channel or team travels entry by
/// entry, so that two devices that change different ones both keep their change.
///
/// A path leads to an entry: "source/vod/n/17". In a list it names an element by its text, or by
/// its "id". The empty path means the whole value.
namespace SyncedEntries {

/// Where the setting was changed. An order is one entry: only what is appended or removed isn't.
QStringList changed(const QString& key, const Json& before, const Json& after);
/// The cloud's value, with the local one at each of the paths.
Json merged(const QString& key, const Json& cloud, const Json& local, const QStringList& paths);
/// The local value with all entries of the other one, which knows nothing of the rest. A limit of a
/// child's time that only one of them has stays.
Json withAll(const QString& key, const Json& local, const Json& other);

} // namespace SyncedEntries
