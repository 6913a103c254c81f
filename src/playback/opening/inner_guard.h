#pragma once

#include <QHostAddress>
#include <QTcpServer>

/// An HTTP proxy on loopback for streams whose address another device has named. Wherever a
/// redirect or a list of segments leads the engine, no request reaches a server of this machine.
/// For one thread.
class InnerGuard {
public:
  using Test = std::function<bool(const QHostAddress&)>;

  static bool isThisMachine(const QHostAddress& address);

  /// That of the interface thread.
  static InnerGuard& get();
  explicit InnerGuard(Test isInner = isThisMachine);

  /// What the engine takes as "http-proxy".
  QString address() const;

private:
  const Test _isInner;
  QTcpServer _door;
};
