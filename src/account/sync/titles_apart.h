#pragma once

#include "account/sync/household_copy.h"
#include "store/personal/kept_of_source.h"

#include <QMultiHash>

/// What this household keeps of a source, by its ids. Another device may have a newer list of the
/// provider, or an earlier version of the program, and keep another title under the same id: the
/// two must not take each other's place.
class TitlesApart {
public:
  /// `kept` has also what stays on this device, such as groups of channels.
  TitlesApart(const HouseholdCopy& home, const Source& source, const QList<KeptOfSource>& kept);

  /// The id under which what another device keeps so is kept here.
  QString idFor(MediaKind kind, const QString& id, const QString& name) const;

private:
  void add(MediaKind kind, const QString& id, const QString& name);

  QMultiHash<QString, MediaItem> _known; ///< films, channels and whole series
};

/// Of what is kept under this id, whichever title has that today. A device that keeps another one
/// under it has removed this one under the id that sets it apart.
QStringList tombKeysOfKept(Tomb::Area area, const Source& source, const QString& profileId,
                           MediaKind kind, const QString& id, const QString& name);
