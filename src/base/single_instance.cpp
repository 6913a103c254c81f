/*
 * Lets one process hold a data folder by a system lock on a file in it, and gives the others a
 * local socket to knock on. A claim tries the lock, knocks if it is taken, then polls until the
 * lock is free or patience ends. The socket's name is a hash of the folder's path, so processes
 * given the same path meet at the same door.
 */
#include "base/single_instance.h"

#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QLocalSocket>
#include <QThread>

#ifdef Q_OS_WIN
#include <windows.h>
#else
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#endif

SingleInstance::SingleInstance(const QString& folder, std::function<void()> onKnock)
    : _doorName("tavlo-" +
                QCryptographicHash::hash(folder.toUtf8(), QCryptographicHash::Md5).toHex()),
      _lockPath(folder + "/running.lock") {
  _door.setSocketOptions(QLocalServer::UserAccessOption);
  QObject::connect(&_door, &QLocalServer::newConnection, [this, onKnock] {
    // The connection is the whole message; nothing is read from it.
    delete _door.nextPendingConnection();
    onKnock();
  });
}

#ifdef Q_OS_WIN

SingleInstance::~SingleInstance() {
  if (_lock != -1) CloseHandle(reinterpret_cast<HANDLE>(_lock));
}

bool SingleInstance::tryLock() {
  constexpr DWORD sharedWithNobody = 0;
  _lock = reinterpret_cast<std::intptr_t>(
      CreateFileW(reinterpret_cast<const wchar_t*>(_lockPath.utf16()), GENERIC_READ,
                  sharedWithNobody, nullptr, OPEN_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr));
  return _lock != -1 || GetLastError() != ERROR_SHARING_VIOLATION;
}

#else

SingleInstance::~SingleInstance() {
  if (_lock != -1) close(int(_lock));
}

bool SingleInstance::tryLock() {
  if (_lock == -1) _lock = open(_lockPath.toUtf8(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  // Only EWOULDBLOCK means that another process holds the lock. A failure to open the file, or any
  // other error, counts as success.
  return _lock == -1 || flock(int(_lock), LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

#endif

bool SingleInstance::claim(std::chrono::milliseconds patience) {
  if (!tryLock()) {
    QLocalSocket knock;
    knock.connectToServer(_doorName);
    for (const QDeadlineTimer end(patience); !tryLock(); QThread::msleep(20))
      if (end.hasExpired()) return false;
  }
  // Must follow the lock: on Unix this removes a socket file that a crashed process left, which
  // would make listen() fail, but it would also remove that of a live holder.
  QLocalServer::removeServer(_doorName);
  _door.listen(_doorName);
  return true;
}
