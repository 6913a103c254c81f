#pragma once

#include <QObject>
#include <QSet>

/// What has gone wrong with the stored state, for those who tell the user and the diagnostics.
/// Most of it happens before they are there, so it is kept. Interface thread only.
class StorageReports : public QObject {
  Q_OBJECT

public:
  enum class Trouble {
    PreferencesFromBackup, ///< the latest changes may be missing
    PreferencesLost,       ///< damaged, and there was no backup
    SecretsFromCopy,       ///< an entry or the key was damaged; its copy has stood in
    KeyringLocked,         ///< an entry needs the key that the system's key store didn't give
  };

  static StorageReports& get();

  void note(Trouble trouble) { _troubles << trouble; }
  bool has(Trouble trouble) const { return _troubles.contains(trouble); }

  void noteUnreadable(const QString& key) {
    emit foundUnreadable(_unreadableKeys.emplace_back(key));
  }
  /// Without the ids in them.
  const QStringList& unreadableKeys() const { return _unreadableKeys; }

signals:
  void foundUnreadable(const QString& key);
  /// A change has been made that the disk doesn't take. It is tried again while the program runs.
  void savingFailed();
  /// The disk takes changes again, and has taken those.
  void savingResumed();

private:
  StorageReports() = default;

  QSet<Trouble> _troubles;
  QStringList _unreadableKeys;
};
