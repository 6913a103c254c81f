#pragma once

#include "base/app_log.h"
#include "peers/peers.h"
#include "playback/engine/engine_player.h"
#include "playback/engine/safe_player.h"
#include "playback/recovery/network_wait.h"
#include "store/store.h"
#include "support/testing.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Waits for a condition while the clock runs some twenty times as fast as the engine's time. It
/// never runs ahead of `engine`'s answers, which would time out on a busy machine.
inline bool hurryUntil(const std::function<bool()>& condition, EnginePlayer* engine = nullptr) {
  std::optional<Pending<bool>> caughtUp;
  QTimer hurry;
  hurry.callOnTimeout([&] {
    if (caughtUp && !caughtUp->isResolved()) return;
    Clock::advance(200ms);
    if (engine) caughtUp = engine->command({"ignore"});
  });
  hurry.start(10ms);
  return waitUntil(condition, 60s);
}

/// The properties of the diagnostic events of that name so far, as the journal shows them.
inline std::vector<std::string> events(const QString& name) {
  std::vector<std::string> found;
  const QString head = "[event] " + name + ' ';
  for (const QString& line : AppLog::tail(600))
    if (const auto at = (line + ' ').indexOf(head); at >= 0)
      found.push_back(line.mid(at + head.size()).toStdString());
  return found;
}

/// The real engine, without a sound device, and the providers that it plays from.
struct EngineTest : testing::Test {
  EngineTest() {
    // At once: a test may end before a real knock has its answer.
    NetworkWait::anyAnswers = [](const auto&) -> QCoro::Task<bool> { co_return true; };
    qputenv("TAVLO_AUDIO_OUTPUT", "null");
    wait(Store::get().init());
  }

  void TearDown() override {
    if (HasFailure()) std::cerr << AppLog::dump(60) << '\n';
    playerCarry().drop();
    EXPECT_TRUE(hurryUntil([] { return SafePlayer::drained().isResolved(); }));
  }

  Peers peers;
};
