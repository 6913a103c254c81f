#pragma once

#include "base/waiting.h"
#include "store/credential_marks.h"

/// Answers that are slow to ask for again, one file per key. Each reader says how old an answer may
/// be. Nothing here fails: a read misses, a write is lost. Called on the interface thread; files
/// and JSON are handled in the background. What came from a source is stored with that source's
/// `marks`.
namespace InfoCache {

QCoro::Task<std::optional<Json>> readMap(QString key, Millis ttl = std::chrono::days(14),
                                         CredentialMarks marks = {});
/// At most 7 days old.
QCoro::Task<std::optional<Json>> readList(QString key, CredentialMarks marks = {});
/// A map or a list.
QCoro::Task<> write(QString key, Json value, CredentialMarks marks = {});
QCoro::Task<> remove(QString key);
/// The lists, totals and film information of a source.
QCoro::Task<> removeSource(QString sourceId);

/// Removes files older than 30 days, but for portals' totals, and the oversized entries that early
/// versions left among the preferences. Gives how many.
QCoro::Task<int> purgeStale();
/// Moves the entries that early versions left among the preferences into files. Gives how many.
QCoro::Task<int> movePreferenceEntriesToDisk();

} // namespace InfoCache
