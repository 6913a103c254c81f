#pragma once

#include "peers/peers.h"

/// What happens to accounts outside the program: in a mailbox, on a phone, at the operator's.
class AccountDesk {
public:
  explicit AccountDesk(const Peers& peers) : _peers(peers) {}

  /// Makes a verified account, and gives its token.
  QString open(const QString& email, const QString& password) const;
  /// Of the last mail; empty once it is used.
  QString codeFor(const QString& email) const;
  /// The token is refused from now on; the next sign-in gives a new one, with the same cloud copy.
  void withdrawToken(const QString& email) const;
  void sendFromPhone(const QString& code, const Peers::Source& source) const;

private:
  const Peers& _peers;
};
