#pragma once

#include "store/setting_keys.h"
#include "store/storage/secure_store.h"
#include "store/store_events.h"
#include "store/sync/dirty_settings.h"

/// The user's settings: one map, stored as one document. They are declared in `setting_keys.h`.
class Settings {
public:
  Settings(Preferences& prefs, SecureStore& secure, StoreEvents& events);

  QCoro::Task<> load();

  bool get(const setting::Key<bool>& key) const;
  int get(const setting::Key<int>& key) const;
  qint64 get(const setting::Key<qint64>& key) const;
  double get(const setting::Key<double>& key) const;
  QString get(const setting::Key<QString>& key) const;
  /// Null when absent. Valid until the next change.
  const Json& get(const setting::Key<Json>& key) const { return value(key.name); }

  /// Saves and notifies, as the setting's traits say. Other devices hear of what differs from
  /// before: of a map or list only these entries.
  template <class T> void set(const setting::Key<T>& key, std::type_identity_t<T> value) {
    set(key.name, Json(std::move(value)));
  }
  template <class T> void remove(const setting::Key<T>& key) { remove(key.name); }

  // By stored name, for those who go through all settings.

  /// Null when absent. Valid until the next change.
  const Json& value(const QString& key) const { return json::at(_values, key); }
  void set(const QString& key, Json value);
  void remove(const QString& key);
  QStringList keys(const QString& prefix) const;

  /// Grows with every change.
  quint64 revision() const { return _revision; }
  /// Hands the document to the preferences now.
  void save();

  /// Takes a value of the cloud copy, which needs no push.
  void adopt(const QString& key, Json value);
  /// For another account: every synced setting is as on a new device, and none is dirty.
  void resetSynced();
  DirtySettings& dirty() { return _dirty; }

private:
  void announce(const QString& key, const Json& before);
  void saveAndTell(const QString& key);
  void saveCredential(const QString& key);

  Preferences& _prefs;
  SecureStore& _secure;
  StoreEvents& _events;
  DirtySettings _dirty;
  Json _values;
  QHash<QString, QString> _savedCredentials;
  quint64 _revision = 0;
  Timer _saveTimer;
};
