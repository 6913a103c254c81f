#pragma once

#include "base/waiting.h"

#include <QStringList>

/// Tells a network that is away from a provider that doesn't answer. A router takes minutes to
/// restart, and no try counts meanwhile.
namespace NetworkWait {

/// Whether the household's own network is away, and not only the server of `stream`.
QCoro::Task<bool> isAway(QString stream);

/// Whether one of these servers takes a connection, or refuses it. Nothing is asked of them. Tests
/// put their own network in its place.
using Probe = std::function<QCoro::Task<bool>(QStringList addresses)>;
extern Probe anyAnswers;

/// One that takes none serves nobody else either.
QCoro::Task<bool> takesConnections(QString server);

} // namespace NetworkWait

/// Knows whether the network was away while the viewer waited for a picture, also where it is back
/// before the tries are used up.
class NetworkAbsence {
public:
  /// `stream` is what doesn't play; a file on the disk has none, and needs no network.
  NetworkAbsence(QString stream, std::function<void()> changed)
      : _stream(std::move(stream)), _changed(std::move(changed)) {}

  /// Looks from time to time for as long as the viewer waits. The end of the wait forgets.
  void follow(bool isWaiting);
  bool isNow() const { return _isNow; }
  /// Waits until the network is there. True when it has been away since the viewer waits; false
  /// when the fault lies elsewhere, or when the network hasn't come back for ten minutes.
  QCoro::Task<bool> isOver();

private:
  void lookLater();
  QCoro::Task<> look();
  void note(bool isAway);

  const QString _stream;
  const std::function<void()> _changed;
  bool _isWaiting = false;
  bool _isNow = false;
  bool _wasAway = false;
  Timer _timer;
  Turn _wait;
  Turn _life;
};
