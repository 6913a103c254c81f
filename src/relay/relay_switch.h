#pragma once

#include "base/json.h"

#include <QObject>

/// Whether the relay, and with it all pre-buffering, may be used. The backend decides, and its last
/// decision holds across starts. Off until there is one.
class RelaySwitch : public QObject {
  Q_OBJECT

public:
  static RelaySwitch& get();

  static bool on();
  /// Takes the whole reply of a successful version check.
  static void apply(const Json& manifest);

signals:
  void changed(bool on);
};
