#pragma once

#include "support/waits.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QProcess>
#include <mutex>

/// A session bus of the test's own, with a desktop on it that takes notices and reads markup. Make
/// it before the first notice.
class Desktop : QDBusVirtualObject {
public:
  Desktop() {
    _daemon.setStandardErrorFile(QProcess::nullDevice());
    _daemon.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
    if (!waitUntil([this] { return _daemon.canReadLine(); }))
      throw std::runtime_error("dbus-daemon didn't start");
    const QByteArray address = _daemon.readLine().trimmed();
    qputenv("DBUS_SESSION_BUS_ADDRESS", address);
    QDBusConnection bus = QDBusConnection::connectToBus(QString(address), "desktop");
    bus.registerVirtualObject("/org/freedesktop/Notifications", this);
    bus.registerService("org.freedesktop.Notifications");
  }
  ~Desktop() override {
    QDBusConnection::disconnectFromBus("desktop");
    _daemon.terminate();
    _daemon.waitForFinished();
  }

  /// "title: body" of the notices that are on the screen.
  QStringList shown() const {
    const std::scoped_lock lock(_mutex);
    return _shown.values();
  }

private:
  QString introspect(const QString&) const override { return {}; }

  bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
    const std::scoped_lock lock(_mutex);
    const QVariantList given = call.arguments();
    if (call.member() == u"GetCapabilities")
      return bus.send(call.createReply(QStringList{"body", "body-markup"}));
    if (call.member() == u"CloseNotification" && call.signature() == u"u")
      return _shown.remove(given[0].toUInt()) > 0 && bus.send(call.createReply());
    if (call.member() != u"Notify" || call.signature() != u"susssasa{sv}i") return false;
    _shown[++_lastId] = given[3].toString() + ": " + given[4].toString();
    return bus.send(call.createReply(_lastId));
  }

  QProcess _daemon;
  mutable std::mutex _mutex; ///< calls may come on the bus's thread
  QMap<uint, QString> _shown;
  uint _lastId = 0;
};
