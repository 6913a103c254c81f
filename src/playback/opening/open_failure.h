#pragma once

#include "base/json.h"
#include "base/waiting.h"
#include "sources/lines/line_claim.h"
#include "sources/provider_link.h"

/// When an open deserves another try at the same address, and when empty replies end it.
class OpenFailurePolicy {
public:
  void newAttempt();
  /// For a retry by the viewer.
  void reset();
  /// True once: for the first error that a decoder may get over by itself.
  bool retrySameOnError(const QString& text);
  /// True once per attempt: for the third empty reply or a later one, from 8 s on.
  bool emptyReplyFails(const QString& logLine, Millis sinceOpen);

  /// The attempt got an answer without a single byte. A film's engine doesn't ask again by itself.
  bool gotEmptyReply() const { return _emptyCount > 0; }

private:
  bool _decoderRetried = false;
  int _emptyCount = 0;
  bool _emptyFired = false;
};

/// The text without its addresses, fit to be shown and sent.
QString sanitized(const QString& text);

/// Whether a line of the engine's log says that the server's certificate doesn't hold.
bool refusesCertificate(const QString& logLine);

namespace PlayFailKey {

/// The "host" and "title" that name a failed title; empty ones are left out.
Json of(const QString& url, const QString& title);

} // namespace PlayFailKey

/// What an address really answers, in a few words: "html http200", "net timeout" …
/// It is asked only where the account has a line that no viewer could need.
QCoro::Task<QString> sniff(ProviderLink link, LineAccount account);
