#pragma once

// What benchmarks measure and report with. Times are in milliseconds.

#include "base/endpoints.h"
#include "base/files.h"
#include "support/waits.h"

#include <QAbstractEventDispatcher>
#include <QElapsedTimer>
#include <QFile>
#include <QGuiApplication>
#include <QTemporaryDir>
#include <clocale>
#include <cstdio>
#include <ctime>

#ifdef __GLIBC__
#include <malloc.h>
#endif

using Times = std::vector<double>;

inline double median(Times times) {
  std::ranges::sort(times);
  return times[times.size() / 2];
}

inline void require(bool condition, const char* what) {
  if (!condition) qFatal("%s", what);
}

inline void idle(Millis span) {
  (void)waitUntil([] { return false; }, span);
}

inline double elapsedOf(const QElapsedTimer& timer) { return double(timer.nsecsElapsed()) / 1e6; }

template <class Work> double millisecondsOf(Work work) {
  QElapsedTimer timer;
  timer.start();
  work();
  return elapsedOf(timer);
}

/// Sleeps in the event loop as the program does; polling would be measured too.
template <class T> T finished(QCoro::Task<T> task) {
  std::optional<T> answer;
  whenDone(std::move(task), [&](T value) { answer.emplace(std::move(value)); });
  while (!answer) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  return std::move(*answer);
}

template <class T> T answerOf(QCoro::Task<Result<T>> request) {
  Result<T> answer = finished(std::move(request));
  if (!answer) qFatal("%s", qUtf8Printable(answer.failure().detail));
  return *std::move(answer);
}

/// Whether every number that was reported kept within its limit.
inline bool allMet = true;

inline void report(const char* what, double value, const char* unit,
                   std::optional<double> most = {}) {
  std::printf("%-52s %8.1f %-3s", what, value, unit);
  if (most) std::printf("  at most %-5g %s", *most, value <= *most ? "ok" : "MISSED");
  std::printf("\n");
  allMet = allMet && (!most || value <= *most);
}

/// For a limit that says "never": judges the share of `times` that the line names, since other
/// programs disturb the rest, and prints the worst case beside it.
inline void reportSpread(const char* what, Times times, const char* unit, double most,
                         int percent = 99) {
  std::ranges::sort(times);
  const double judged = times[(times.size() - 1) * percent / 100];
  std::printf("%-52s %8.1f %-3s  at most %-5g %s (%d %% of %zu judged; median %.1f, worst %.1f)\n",
              what, judged, unit, most, judged <= most ? "ok" : "MISSED", percent, times.size(),
              median(times), times.back());
  allMet = allMet && judged <= most;
}

/// A line of the kernel's account of this process, in MB; 0 where there is none.
inline double memory(const QByteArray& line) {
  const QByteArray status = Files::read(u"/proc/self/status"_qs).valueOr({});
  const qsizetype at = status.indexOf(line);
  return at < 0 ? 0 : std::atof(status.constData() + at + line.size()) / 1024;
}

template <class Work> double peakGrowthOf(Work work) {
#ifdef __GLIBC__
  malloc_trim(0);
#endif
  if (QFile peak(u"/proc/self/clear_refs"_qs); peak.open(QFile::WriteOnly)) peak.write("5");
  const double before = memory("VmRSS:");
  work();
  return memory("VmHWM:") - before;
}

/// The longest that a timer of one millisecond had to wait for the interface thread.
template <class Work> double longestHoldOf(Work work) {
  double longest = 0;
  QElapsedTimer sinceTick;
  QTimer tick;
  tick.setTimerType(Qt::PreciseTimer);
  tick.callOnTimeout([&] {
    longest = std::max(longest, double(sinceTick.nsecsElapsed()) / 1e6 - 1);
    sinceTick.start();
  });
  sinceTick.start();
  tick.start(1);
  work();
  return longest;
}

/// The processor time of this thread: neither other programs nor waiting for a renderer count.
inline double threadMs() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

/// The most processor time that this thread uses between two turns of its event loop.
class StretchWatch {
public:
  StretchWatch() {
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::awake,
                     &_context, [this] {
                       const double now = threadMs();
                       _longest = std::max(_longest, now - std::exchange(_last, now));
                     });
  }
  double longest() const { return _longest; }

private:
  double _last = threadMs();
  double _longest = 0;
  QObject _context;
};

/// The process of a benchmark: an application object and an empty data folder.
class Benchmark {
public:
  Benchmark(int& argc, char** argv) : _application(argc, argv) {
    std::setlocale(LC_NUMERIC, "C");
    std::setvbuf(stdout, nullptr, _IONBF, 0);
    Paths::redirect(_data.path());
    Endpoints::set({});
  }
  /// Ends the process as the program does, without unwinding; with 1 when a limit was missed.
  [[noreturn]] void finish() {
    _data.remove();
    std::_Exit(allMet ? 0 : 1);
  }

private:
  QGuiApplication _application;
  QTemporaryDir _data;
};
