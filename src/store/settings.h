#pragma once

#include "store/storage/secure_store.h"
#include "store/store_events.h"
#include "store/sync/dirty_settings.h"

/// The user's settings: one map, stored as one document. A value that is absent, null or of another
/// type reads as `absent`.
class Settings {
public:
  Settings(Preferences& prefs, SecureStore& secure, StoreEvents& events);

  QCoro::Task<> load();

  /// Null when absent. Valid until the next change.
  const Json& value(const QString& key) const { return json::at(_values, key); }
  bool flag(const QString& key, bool absent = false) const;
  QString text(const QString& key, const QString& absent = {}) const;
  int integer(const QString& key, int absent = 0) const;
  double number(const QString& key, double absent = 0) const;
  QStringList keys(const QString& prefix) const;
  /// Grows with every change.
  quint64 revision() const { return _revision; }

  /// Saves and notifies. Keys that no screen watches ("last_section", "no_pause", "multiview|…",
  /// "live_fmt|…", "live_resume_…") notify nobody and are saved 1.5 s after the last change.
  /// `path` says that only this place inside a synced value has changed.
  void set(const QString& key, Json value, const QString& path = {});
  void remove(const QString& key);
  /// Hands the document to the preferences now.
  void save();

  const DirtySettings& dirty() const { return _dirty; }

private:
  void announce(const QString& key, const QString& path);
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
