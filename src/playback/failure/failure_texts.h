#pragma once

#include "playback/opening/connection_guard.h"
#include "sources/connection.h"

#include <QString>

/// All that may explain why a playback failed, in the order in which it counts.
struct FailureSigns {
  std::optional<AccountConnections> connFull;
  bool pictureDead = false;
  bool cutShort = false;
  bool startsOver = false; ///< a retry can't go on where it was cut
  QString httpStatus;
  bool emptyReply = false;
  /// These leave no doubt, and count before all others.
  bool badCertificate = false;
  Connection standing = Connection::Works; ///< of the login
  bool isNotice = false;                   ///< a short message came in the title's place
  QString lineHolder;    ///< the recording or cast of ours that has the account's last line
  bool lineLost = false; ///< to another screen, which the provider prefers
  bool isLive = false;
};

struct FailureText {
  QString title;
  QString detail;
  bool tellsCause = true; ///< else the engine's last words may help
};

/// The cause in one sentence, and what the viewer can do about it.
FailureText failureTextFor(const FailureSigns& signs);
/// What is so while the provider turns the account away, which explains all else; else empty.
QString lockoutText(const Connection& standing);
/// The warning while a stream opens on an account that is full.
QString connectionsFullText(AccountConnections connections);
/// The two rates side by side; empty unless less arrives than the video needs.
QString slowRatesText(double recvKbps, double needKbps);
