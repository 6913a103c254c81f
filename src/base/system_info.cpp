#include "base/system_info.h"

#include <QDir>
#include <QStorageInfo>

#ifdef Q_OS_WIN
#include <windows.h>
#endif

std::optional<SystemInfo::DiskSpace> SystemInfo::diskSpace() {
  const QStorageInfo drive(QDir::homePath());
  if (!drive.isValid() || drive.bytesTotal() <= 0) return std::nullopt;
  return DiskSpace{drive.bytesAvailable(), drive.bytesTotal()};
}

QString SystemInfo::human(qint64 bytes) {
  constexpr double kilo = 1024, mega = kilo * kilo, giga = mega * kilo;
  const auto count = static_cast<double>(bytes);
  if (count >= giga) return QString::number(count / giga, 'f', 1) + u" Go"_qs;
  if (count >= mega) return QString::number(qRound(count / mega)) + u" Mo"_qs;
  return QString::number(qRound(count / kilo)) + u" Ko"_qs;
}

bool SystemInfo::isMemoryLow() {
#ifdef Q_OS_WIN
  static const HANDLE notification =
      CreateMemoryResourceNotification(LowMemoryResourceNotification);
  BOOL low = FALSE;
  return notification && QueryMemoryResourceNotification(notification, &low) && low;
#else
  return false;
#endif
}
