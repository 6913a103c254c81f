#pragma once

#include "store/source.h"

/// How a backup's sources stand to this device's. One that is known here may have another id and
/// another address key, so what the backup keeps about it is translated.
class SourceMapping {
public:
  SourceMapping(const QList<Source>& ofBackup, const QList<Source>& local);

  /// Those that are new here. One whose id belongs to another provider account is dropped.
  const QList<Source>& added() const { return _added; }

  QString localKey(QString preferenceKey) const;
  QString localSetting(const QString& name) const;
  QString localText(QString storedJson) const;

private:
  struct Twins {
    Source ofBackup;
    Source local;
  };

  QList<Source> _added;
  QList<Twins> _known;
};
