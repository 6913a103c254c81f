#pragma once

// For tests and benchmarks of what goes through the relay.

#include "relay/read_ahead.h"
#include "relay/relay.h"
#include "relay/relay_switch.h"
#include "support/waits.h"

/// As after the program's start, with a backend that has switched the relay on.
inline void makeRelayReady() {
  wait(ReadAhead::init());
  ReadAhead::pretendFree(100 * GiB);
  RelaySwitch::apply({{"relay", true}});
}

/// The same address in a spelling that isn't taken for this machine's, from which nothing is
/// pre-buffered.
inline QString asRemote(QString url) { return url.replace(u"127.0.0.1"_qs, u"127.1"_qs); }

/// Has the relay store these bytes, and skips the grace after that. Answers whether it was cut.
inline bool storeInRelay(const QString& url, qint64 from, qint64 bytes) {
  Relay& relay = Relay::get();
  const bool cut = wait(relay.fetch(url, from, bytes, [] { return true; }));
  wait(relay.dropPiecesOutside({}, {})); // behind the job's hanging up
  Clock::advance(2s);
  return cut;
}
