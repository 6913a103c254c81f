#include "base/clock.h"

#include <QCoreApplication>
#include <QThread>
#include <algorithm>
#include <atomic>
#include <mutex>
#include <vector>

namespace {

constexpr qint64 running = -1;
std::atomic<qint64> frozenAt = running;
std::atomic<qint64> advanced = 0;
std::atomic<qint64> dateShift = 0;

template <class SystemClock> qint64 read() {
  return std::chrono::duration_cast<Millis>(SystemClock::now().time_since_epoch()).count();
}

/// The armed timers of all threads, in the order in which they were armed.
class ArmedTimers {
public:
  /// Never destroyed: a static timer may stop later.
  static ArmedTimers& get() {
    static auto* const timers = new ArmedTimers;
    return *timers;
  }
  void add(Timer* timer) {
    const std::scoped_lock lock(_mutex);
    _entries.push_back({timer, QThread::currentThreadId()});
  }
  void remove(Timer* timer) {
    const std::scoped_lock lock(_mutex);
    std::erase_if(_entries, [&](const Entry& entry) { return entry.timer == timer; });
  }
  std::vector<Timer*> ofThisThread() {
    const std::scoped_lock lock(_mutex);
    std::vector<Timer*> timers;
    for (const Entry& entry : _entries)
      if (entry.thread == QThread::currentThreadId()) timers.push_back(entry.timer);
    return timers;
  }

private:
  struct Entry {
    Timer* timer;
    Qt::HANDLE thread;
  };
  std::mutex _mutex;
  std::vector<Entry> _entries;
};

} // namespace

QDateTime Clock::now() { return QDateTime::fromMSecsSinceEpoch(nowMs()); }

qint64 Clock::nowMs() {
  const qint64 frozen = frozenAt;
  return (frozen == running ? read<std::chrono::system_clock>() : frozen) + advanced + dateShift;
}

Millis Clock::steady() {
  const qint64 frozen = frozenAt;
  return Millis((frozen == running ? read<std::chrono::steady_clock>() : frozen) + advanced);
}

void Clock::set(const QDateTime& now) { dateShift += now.toMSecsSinceEpoch() - nowMs(); }

void Clock::freeze() {
  if (frozenAt != running) return;
  const QDateTime date = now();
  frozenAt = read<std::chrono::steady_clock>();
  set(date);
  for (Timer* timer : ArmedTimers::get().ofThisThread()) timer->follow();
}

void Clock::advance(Millis span) {
  const Millis goal = steady() + span;
  const auto moveTo = [](Millis time) { advanced += std::max(time - steady(), 0ms).count(); };
  for (;;) {
    QCoreApplication::sendPostedEvents();
    const auto timers = ArmedTimers::get().ofThisThread();
    const auto next = std::ranges::min_element(timers, {}, &Timer::_due);
    if (next == timers.end() || (*next)->_due > goal) break;
    moveTo((*next)->_due);
    (*next)->fire();
  }
  moveTo(goal);
  for (Timer* timer : ArmedTimers::get().ofThisThread()) timer->follow();
}

void Clock::skip(Millis span) { advanced += span.count(); }

Timer::Timer() {
  _real.setSingleShot(true);
  _real.setTimerType(Qt::PreciseTimer);
  QObject::connect(&_real, &QTimer::timeout, &_real, [this] { fire(); });
}

Timer::~Timer() { stop(); }

void Timer::once(Millis after, std::function<void()> action) {
  _period.reset();
  _action = std::move(action);
  arm(after);
}

void Timer::every(Millis period, std::function<void()> action) {
  _period = std::max(period, 1ms);
  _action = std::move(action);
  arm(*_period);
}

void Timer::stop() {
  if (!isActive()) return;
  ArmedTimers::get().remove(this);
  _real.stop();
  // What the action holds may own this timer: it goes last.
  const auto action = std::exchange(_action, nullptr);
}

Millis Timer::remaining() const { return isActive() ? std::max(_due - Clock::steady(), 0ms) : 0ms; }

void Timer::arm(Millis after) {
  _due = Clock::steady() + std::max(after, 0ms);
  ArmedTimers::get().remove(this);
  ArmedTimers::get().add(this);
  follow();
}

void Timer::follow() {
  constexpr Millis longest(std::numeric_limits<int>::max());
  if (frozenAt != running && remaining() > 0ms)
    _real.stop();
  else
    _real.start(std::min(remaining(), longest));
}

void Timer::fire() {
  const auto action = _action;
  if (_period)
    arm(*_period);
  else
    stop();
  action();
}
