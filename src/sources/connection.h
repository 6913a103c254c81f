#pragma once

#include "base/result.h"
#include "store/source.h"

/// What came of trying a source's address and login.
struct Connection {
  enum Outcome {
    Works,
    Refused,      ///< a wrong login, or a barred one
    Blocked,      ///< turned away by something that didn't say it was the login
    Expired,      ///< the login is known, the subscription has ended
    Moved,        ///< to `newAddress`
    Unreachable,  ///< nothing listens at the address
    Untrusted,    ///< the server's certificate doesn't hold, so it was asked nothing
    NoAnswer,     ///< something listens, and says nothing in time
    NotAProvider, ///< an answer, but not one of this kind of source
    Empty,        ///< all is well, and there is nothing to watch
    Troubled,     ///< the server fails or turns everybody away for now
  };

  Connection(Outcome outcome, QString newAddress = {})
      : outcome(outcome), newAddress(std::move(newAddress)) {}

  Outcome outcome;
  QString newAddress;

  bool operator==(const Connection&) const = default;
};

/// What a failed request says about the source. A bare 401 or 403 blames no login: see `failureOf`.
Connection connectionOf(const Failure& failure);
/// What is wrong and what to do about it, in one plain sentence; empty when it works.
QString sentenceFor(const Connection& connection, SourceType type);
