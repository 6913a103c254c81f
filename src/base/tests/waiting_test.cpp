/*
 * Exercises timers, time limits, shared operations, turns and worker threads. Small coroutines
 * play slow or failing work, and counters or lists record what ran and in which order. The timer
 * and time limit tests freeze the clock and advance it by hand, so their outcome doesn't hang on
 * real time.
 */
#include "base/cache.h"
#include "base/worker.h"
#include "support/testing.h"

namespace {

QCoro::Task<int> slowly(int value, Millis span) {
  co_await delay(span);
  co_return value;
}

// Fails for 1 only: fed from a counter, the first flight throws and the second succeeds.
QCoro::Task<int> throwAtFirst(int start) {
  co_await delay(1ms);
  if (start == 1) throw std::runtime_error("expected");
  co_return start;
}

QCoro::Task<int> answerOrException(QCoro::Task<int> task) {
  try {
    co_return co_await std::move(task);
  } catch (const std::runtime_error&) {
    co_return -1;
  }
}

} // namespace

TEST(Clock, AdvancingFiresTimersInTheirOrderAndAtTheirTime) {
  Clock::freeze();
  const qint64 start = Clock::nowMs();
  QStringList fired;
  const auto note = [&](QString name) {
    return [&, name] { fired << name + QString::number(Clock::nowMs() - start); };
  };
  Timer beat, late, stopped;
  auto dying = std::make_unique<Timer>();
  late.once(250ms, note("late"));
  beat.every(100ms, note("beat"));
  stopped.once(150ms, note("stopped"));
  // Destroys the very timer whose callback is running, and stops another 30 ms before it is due.
  // Advancing must survive the first, and "stopped" must not show up in the list.
  dying->once(120ms, [&] { dying.reset(), stopped.stop(); });
  Clock::advance(300ms);
  // The beat at 300 shows that a timer due exactly at the end of the advance still fires.
  EXPECT_EQ(fired.join(' '), "beat100 beat200 late250 beat300");
}

TEST(Waiting, ATimeLimitGivesTheAnswerOrNone) {
  Clock::freeze();
  // Both limits start at the same frozen moment: 5 s beats the limit of 6 s, 7 s doesn't, and
  // advancing by 10 s passes them all.
  auto inTime = withTimeout(slowly(1, 5s), 6s);
  auto tooLate = withTimeout(slowly(2, 7s), 6s);
  Clock::advance(10s);
  EXPECT_EQ(wait(std::move(inTime)), 1);
  EXPECT_EQ(wait(std::move(tooLate)), std::nullopt);
}

TEST(Waiting, CallersShareOneFlight) {
  SingleFlight<int> flight;
  int starts = 0;
  const auto start = [&] { return slowly(++starts, 1ms); };
  // Both calls come before the 1 ms is over, so `start` runs once and both get 1. The call after
  // the answer starts a second flight and gets 2.
  auto first = flight.run(start), second = flight.run(start);
  EXPECT_EQ(wait(std::move(first)), 1);
  EXPECT_EQ(wait(std::move(second)), 1);
  EXPECT_EQ(wait(flight.run(start)), 2);
}

TEST(Waiting, AFlightThatThrowsTellsAllCallersAndTheNextStartsAnew) {
  SingleFlight<int> flight;
  Cache<int, int> cache(9, Keep::all(1min));
  int starts = 0;
  const auto start = [&]() -> QCoro::Task<int> { return throwAtFirst(++starts); };
  for (const auto& ask : {std::function([&] { return answerOrException(flight.run(start)); }),
                          std::function([&] { return answerOrException(cache.get(0, start)); })}) {
    // Both ways of asking share the counter, and each needs its first start to be the one that
    // throws.
    starts = 0;
    auto first = ask(), second = ask();
    EXPECT_EQ(wait(std::move(first)), -1);
    EXPECT_EQ(wait(std::move(second)), -1);
    EXPECT_EQ(wait(ask()), 2);
  }
}

TEST(Waiting, ATurnEndsWithTheNextAndWithItsOwner) {
  auto turn = std::make_unique<Turn>();
  // `older` remembers count 1 and `newer` count 2, the current one. Once the owner is gone, the
  // weak pointer finds no count and even `newer` says no.
  const auto older = turn->next(), newer = turn->next();
  EXPECT_FALSE(older());
  EXPECT_TRUE(newer());
  turn.reset();
  EXPECT_FALSE(newer());
}

TEST(Worker, RunsJobsInOrderOnItsOwnThread) {
  Worker worker("test");
  QStringList done;
  worker.post([&] { done << QThread::currentThread()->objectName(); });
  // Only the worker's thread touches `done` here, so it needs no lock; the order of the queue puts
  // the name in before it is read.
  EXPECT_EQ(wait(worker.run([&] { return done.join(' ') + " first"; })), "test first");
  EXPECT_EQ(*wait(inBackground([] { return std::make_unique<int>(7); })), 7);
}

TEST(Worker, AParallelLoopVisitsEveryIndexOnce) {
  // Not a multiple of the slice of 512: 19 slices cover 9728 and the last holds only 273. Slices
  // don't overlap, so plain ints will do.
  std::vector<int> visits(10'001);
  parallelFor(visits.size(), [&](size_t from, size_t to) {
    while (from < to) ++visits[from++];
  });
  EXPECT_THAT(visits, testing::Each(1));
}
