#pragma once

#include "store/credential_marks.h"
#include "store/profile.h"
#include "store/records.h"
#include "store/sync/deletions.h"

class Store;

/// All of a household that travels between devices but its settings, as a value. Taking one copies
/// no text, so the work on it can be done off the interface thread.
struct HouseholdCopy {
  QList<Source> sources;
  QString currentSourceId;
  QList<Profile> profiles;
  QString currentProfileId;
  Deletions deletions;
  QMap<QString, QString>
      texts; ///< favourites, history, offers, seen marks, diaries and lists, by their keys

  static HouseholdCopy of(Store& store);
  /// Makes the store, of which `before` is still a true copy, into this one.
  void applyTo(Store& store, const HouseholdCopy& before) const;

  const Source* source(const QString& id) const;
  /// With "default", for what was kept before there was any profile.
  QStringList profileIds() const;

  /// With its addresses filled in; null when there is no JSON under the key.
  Json read(const QString& key, const CredentialMarks& marks) const;
  Json read(QLatin1StringView subject, const Source& source, const QString& profileId) const;
  void write(const QString& key, const CredentialMarks& marks, Json value);
  void write(QLatin1StringView subject, const Source& source, const QString& profileId, Json value);

  bool operator==(const HouseholdCopy&) const = default;
};
