#include "base/single_instance.h"

#include <QCryptographicHash>
#include <QLocalSocket>

SingleInstance::SingleInstance(const QString& folder, std::function<void()> onKnock)
    : _doorName("tavlo-" +
                QCryptographicHash::hash(folder.toUtf8(), QCryptographicHash::Md5).toHex()),
      _lock(folder + "/running.lock") {
  _lock.setStaleLockTime(0); // only the holder's death frees it, never its age
  _door.setSocketOptions(QLocalServer::UserAccessOption);
  QObject::connect(&_door, &QLocalServer::newConnection, [this, onKnock] {
    delete _door.nextPendingConnection();
    onKnock();
  });
}

bool SingleInstance::claim(std::chrono::milliseconds patience) {
  if (!_lock.tryLock() && _lock.error() == QLockFile::LockFailedError) {
    QLocalSocket knock;
    knock.connectToServer(_doorName);
    if (!_lock.tryLock(patience)) return false;
  }
  QLocalServer::removeServer(_doorName);
  _door.listen(_doorName);
  return true;
}
