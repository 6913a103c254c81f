#pragma once

#include "store/preferences.h"

/// How the backend tells this installation from others.
struct DeviceIdentity {
  QString id;
  QString name = u"Cet appareil"_qs;
  QString platform = u"other"_qs;

  /// The id is random, and made at the first start.
  static DeviceIdentity load(Preferences& prefs);
};
