/*
 * Runs a close on a frozen clock with hooks that throw, hang or were removed, and notes the order
 * of the steps.
 */
#include "base/app_shutdown.h"
#include "support/testing.h"

TEST(AppShutdown, NeitherAHangingNorAFailingHookHoldsTheExit) {
  Clock::freeze();
  QStringList done;
  const auto noting = [&](QString step, Millis span) {
    return [&done, step, span] { return done << step, delay(span); };
  };
  (void)AppShutdown::registerHook([]() -> QCoro::Task<> { throw std::runtime_error("broken"); });
  (void)AppShutdown::registerHook(noting("hangs", 1h));
  // Calling what registerHook returned takes the hook out again, so "removed" must not show up.
  AppShutdown::registerHook(noting("removed", 0ms))();

  // The second request must not repeat a step.
  for (int request = 0; request < 2; ++request)
    AppShutdown::close([&] { done << "hide"; }, noting("save", 10ms), [&] { done << "exit"; });
  Clock::advance(1199ms);
  EXPECT_EQ(done.join(' '), "hide hangs save");
  Clock::advance(1ms);
  settle();
  EXPECT_EQ(done.join(' '), "hide hangs save exit");
}
