#pragma once

#include "store/profile_list.h"
#include "store/source_list.h"
#include "store/title_ids.h"

/// What every module of personal data stands on: the preferences, the settings, and whose data of
/// which source are meant. A test makes one over preferences in memory.
struct Household {
  Household(Preferences& prefs, CredentialVault& vault, StoreEvents& events);
  Q_DISABLE_COPY_MOVE(Household)

  /// Reads everything, and brings what older versions stored into today's form.
  QCoro::Task<> load();

  /// "tavlo_<subject>_<source>_<profile>_v1", for the current profile.
  QString key(QLatin1StringView subject, const QString& sourceId) const;
  /// "tavlo_<subject>_<profile>_v1", for the current profile.
  QString profileKey(QLatin1StringView subject) const;
  /// The tombstone keys of a title of today, for the current profile.
  QStringList tombKeys(Tomb::Area area, const Source& source, const MediaItem& title) const;
  /// Leaves a tombstone for a title that `source` has no more. `has` says whether another login at
  /// its host, for which it then doesn't count, has the title too.
  void bury(Tomb::Area area, const Source& source, const MediaItem& title,
            const std::function<bool(const Source&)>& has, qint64 changedAt = 0);

  /// Differs whenever anything that was derived from stored data may be out of date.
  using Stamp = std::tuple<quint64, quint64, quint64, QString>;
  Stamp stamp() const;
  /// The same for what was decoded from one key.
  Stamp stamp(const QString& key) const;

  Preferences& prefs;
  CredentialVault& vault;
  StoreEvents& events;
  SecureStore secure;
  Settings settings;
  Tombstones tombstones;
  SourceList sources;
  ProfileList profiles;
  TitleIds titleIds{prefs};

private:
  QObject _listener;
};

/// A value that is made anew only when its stamp has changed. Screens ask for favourites and
/// history for every tile they draw; nobody has to remember to reset a cache.
template <class T> class Memo {
public:
  template <class Make> const T& get(Household::Stamp stamp, const Make& make) const {
    if (_stamp != stamp) {
      _value = make();
      _stamp = std::move(stamp);
    }
    return _value;
  }

private:
  mutable std::optional<Household::Stamp> _stamp;
  mutable T _value{};
};
