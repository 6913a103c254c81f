#include "store/device_identity.h"

#include "store/storage/cipher.h"

#include <QSysInfo>

DeviceIdentity DeviceIdentity::load(Preferences& prefs) {
  const QString key = u"tavlo_device_id_v1"_qs;
  if (prefs.text(key).value_or(QString()).isEmpty())
    prefs.setText(key, Cipher::randomBytes(16).toHex());
  const QString host = QSysInfo::machineHostName().trimmed().left(100);
  // "windows" is the backend's word for the desktop program, wherever it runs.
  return {*prefs.text(key), host.isEmpty() ? u"PC Windows"_qs : host, u"windows"_qs};
}
