#pragma once

#include "base/waiting.h"
#include "store/credential_marks.h"
#include "store/preferences.h"

/// Answers that are slow to ask for again, one file per key. Each reader says how old an answer may
/// be. Nothing here fails: a read misses, a write is lost. Called on the interface thread; files
/// and JSON are handled in the background. What came from a source is stored with that source's
/// `marks`.
class InfoCache {
public:
  /// `prefs` may hold entries of early versions.
  explicit InfoCache(Preferences& prefs) : _prefs(prefs) {}

  /// What is kept of a source, and goes with it.
  enum OfSource { FilmInfo, LiveCategories, LiveChannels, PortalTotals };
  static QString keyOf(OfSource what, const QString& sourceId, const QString& detail = {});

  QCoro::Task<std::optional<Json>> readMap(QString key, Millis ttl = std::chrono::days(14),
                                           CredentialMarks marks = {}) const;
  /// At most 7 days old.
  QCoro::Task<std::optional<Json>> readList(QString key, CredentialMarks marks = {}) const;
  /// A map or a list.
  QCoro::Task<> write(QString key, Json value, CredentialMarks marks = {});
  QCoro::Task<> remove(QString key);
  QCoro::Task<> removeSource(QString sourceId);

  /// Removes files older than 30 days, but for portals' totals, and the oversized entries that
  /// early versions left among the preferences. Gives how many.
  QCoro::Task<int> purgeStale();
  /// Moves the entries that early versions left among the preferences into files. Gives how many.
  QCoro::Task<int> movePreferenceEntriesToDisk();

private:
  QCoro::Task<std::optional<Json>> read(QString key, Millis ttl, Json::value_t type,
                                        CredentialMarks marks) const;

  Preferences& _prefs;
};
