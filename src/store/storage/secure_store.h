#pragma once

#include "store/preferences.h"
#include "store/storage/credential_vault.h"

#include <QSet>

/// Secrets by key, whatever state the vault is in. What the vault can't take goes to a sealed twin
/// under the same key in the preferences, and moves into the vault at a later start. An entry that
/// couldn't be read is never overwritten.
class SecureStore {
public:
  /// Joins an entry with a twin that was written without knowing it.
  using Merge = std::function<QString(const QString& entry, const QString& twin)>;

  SecureStore(CredentialVault& vault, Preferences& prefs) : _vault(vault), _prefs(prefs) {}

  /// Without `merge`, the entry wins over such a twin.
  QCoro::Task<std::optional<QString>> read(QString key, Merge merge = {});
  void write(const QString& key, const QString& secret);
  void remove(const QString& key);
  bool readFailed(const QString& key) const { return _failedReads.contains(key); }

  /// Tries again what could be put nowhere. True when nothing is left over.
  bool writeLeftovers();

private:
  QCoro::Task<Result<QString>> readEntry(QString key);
  std::optional<QString> readTwin(const QString& key);
  bool writeEntry(const QString& key, const QString& secret);
  bool writeTwin(const QString& key, const QString& secret);
  void removeTwin(const QString& key);

  CredentialVault& _vault;
  Preferences& _prefs;
  bool _isUsable = true;
  QSet<QString> _failedReads;
  QMap<QString, QString> _leftovers;
};
