#pragma once

#include "store/preferences.h"

/// Which synced settings were changed on this device and not pushed yet, and where inside them.
class DirtySettings {
public:
  explicit DirtySettings(Preferences& prefs) : _prefs(prefs) {}

  void load();
  /// `paths` are those of `SyncedEntries::changed`. The empty one means that the whole value counts
  /// as changed, and goes on counting so.
  void mark(const QString& key, const QStringList& paths);
  /// `pushed` is what `generations` said before the push: a key that has changed since stays dirty.
  void markPushed(const QMap<QString, int>& pushed);
  void clear() { markPushed(QMap(_generations)); }

  /// The dirty keys, each with the number of its last change in this run (0 for an earlier run).
  const QMap<QString, int>& generations() const { return _generations; }
  /// Empty for a key that is clean, or dirty as a whole.
  QStringList paths(const QString& key) const { return _paths.value(key); }

private:
  void save();

  Preferences& _prefs;
  QMap<QString, int> _generations;
  QMap<QString, QStringList> _paths;
  int _generation = 0;
};
