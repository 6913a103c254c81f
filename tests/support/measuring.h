#pragma once

// What benchmarks measure and report with. Times are in milliseconds.

#include "base/files.h"
#include "base/waiting.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>
#include <cstdio>

#ifdef __GLIBC__
#include <malloc.h>
#endif

using Times = std::vector<double>;

inline double median(Times times) {
  std::ranges::sort(times);
  return times[times.size() / 2];
}

template <class Work> double millisecondsOf(Work work) {
  QElapsedTimer timer;
  timer.start();
  work();
  return double(timer.nsecsElapsed()) / 1e6;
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

/// A line of the kernel's account of this process, in MB; 0 where there is none.
inline double memory(const QByteArray& line) {
  const QByteArray status = files::read(u"/proc/self/status"_qs).valueOr({});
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
