#pragma once

// For tests that talk to the peers as a configured source would.

#include "peers/peers.h"
#include "store/source.h"
#include "support/waits.h"

/// The source that a user would have added; its id is its type's name unless one is given.
inline Source sourceOf(const Peers::Source& typed, const QString& id = {}) {
  return {.id = id.isEmpty() ? typed.type : id,
          .type = typed.type == u"m3u"       ? SourceType::m3u
                  : typed.type == u"stalker" ? SourceType::stalker
                                             : SourceType::xtream,
          .name = typed.name,
          .url = typed.url,
          .user = typed.user,
          .pass = typed.password,
          .mac = typed.mac};
}

/// While it lives, time jumps ahead by `step` twenty times a second: over the pauses between a
/// client's tries or, with a long step, over its time limits.
class FastClock {
public:
  explicit FastClock(Millis step = 200ms) {
    QObject::connect(&_ticks, &QTimer::timeout, [step] { Clock::advance(step); });
    _ticks.start(50ms);
  }

private:
  QTimer _ticks;
};
