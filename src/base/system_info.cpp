/*
 * Asks the system for the space on a drive and for its low-memory signal.
 */
#include "base/system_info.h"

#include <QDir>
#include <QStorageInfo>

#ifdef Q_OS_WIN
#include <windows.h>
#endif

std::optional<SystemInfo::DiskSpace> SystemInfo::diskSpace(const QString& folder) {
  QString existing = folder;
  for (QString above; !QFileInfo::exists(existing) && above != existing; existing = above)
    above = QFileInfo(existing).path();
  const QStorageInfo drive(existing);
  // A drive that isn't ready or has no size gives no answer rather than zeros.
  if (!drive.isValid() || drive.bytesTotal() <= 0) return std::nullopt;
  return DiskSpace{drive.bytesAvailable(), drive.bytesTotal()};
}

bool SystemInfo::isMemoryLow() {
#ifdef Q_OS_WIN
  // Made once and kept for the process. If that fails it stays null, and the answer is false from
  // then on.
  static const HANDLE notification =
      CreateMemoryResourceNotification(LowMemoryResourceNotification);
  BOOL low = FALSE;
  return notification && QueryMemoryResourceNotification(notification, &low) && low;
#else
  return false;
#endif
}
