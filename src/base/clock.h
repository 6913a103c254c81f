#pragma once

#include <QDateTime>
#include <QTimer>
#include <chrono>
#include <functional>
#include <optional>

using namespace std::chrono_literals;
using Millis = std::chrono::milliseconds;

/// The one source of time. It runs like the system's, but tests can move it. Any thread may read.
namespace Clock {

/// Local time.
QDateTime now();
/// Milliseconds since 1970.
qint64 nowMs();
/// For spans: never jumps when the system's date is changed.
Millis steady();

/// For tests: the date from here on. No timer fires for it.
void set(const QDateTime& now);
/// For tests: time stands still but for `advance`, and timers fire only there.
void freeze();
/// For tests: moves time on, firing this thread's timers in their order and delivering the events
/// that each posts.
void advance(Millis span);
/// For tests: moves time on as if this thread had been blocked. No timer fires for it.
void skip(Millis span);

} // namespace Clock

/// A timer on `Clock`'s time. It belongs to the thread that made it. Starting replaces what was
/// armed; destroying stops it. The action may do either.
class Timer {
public:
  Timer();
  ~Timer();
  Q_DISABLE_COPY_MOVE(Timer)

  void once(Millis after, std::function<void()> action);
  void every(Millis period, std::function<void()> action);
  void stop();
  bool isActive() const { return bool(_action); }
  Millis remaining() const;

private:
  friend void Clock::advance(Millis);
  friend void Clock::freeze();
  void arm(Millis after);
  void follow();
  void fire();

  QTimer _real;
  std::function<void()> _action;
  std::optional<Millis> _period;
  Millis _due{};
};
