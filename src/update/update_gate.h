#pragma once

#include "base/turn.h"
#include "update/update_info.h"

#include <QObject>
#include <QVariantMap>

/// The one check at the start. A newer build takes the program's place until it is put off.
class UpdateGate : public QObject {
  Q_OBJECT

public:
  explicit UpdateGate(const QString& token);

  bool isOffering() const { return _info.has_value(); }
  /// Those of the page "windows_update", while `isOffering`.
  QVariantMap pageProperties();

  /// For the rest of this run.
  Q_INVOKABLE void putOff();

signals:
  void changed();

private:
  std::optional<UpdateInfo> _info;
  Turn _life;
};
