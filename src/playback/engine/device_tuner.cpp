/*
 * Works out a display profile, the memory and the backend's response time, then stores the
 * program's version as a mark and sends the figures to the log and to telemetry. The run is due
 * only while that mark is empty, so a later version doesn't repeat it.
 */
#include "playback/engine/device_tuner.h"

#include "backend/backend.h"
#include "base/app_log.h"
#include "base/system_info.h"
#include "diagnostics/telemetry.h"
#include "playback/engine/media_boot.h"
#include "store/store.h"
#include "ui/theme/perf.h"

#include <QThread>

#ifdef Q_OS_UNIX
#include <unistd.h>
#endif

namespace {

/// 99 where it isn't measured.
double memoryGigabytes() {
#ifdef Q_OS_UNIX
  // Pages times page size, in units of 2^30 bytes: 4,194,304 pages of 4096 bytes give 16.
  return double(sysconf(_SC_PHYS_PAGES)) * double(sysconf(_SC_PAGESIZE)) / (1 << 30);
#else
  return 99;
#endif
}

/// Whatever the status; -1 without an answer.
QCoro::Task<qint64> backendMilliseconds() {
  const Millis began = Clock::steady();
  const auto answer = co_await Http::send(Backend::request(u"/health"_qs, 5s));
  co_return answer ? (Clock::steady() - began).count() : -1;
}

} // namespace

bool DeviceTuner::isDue() { return Store::get().settings().get(setting::deviceTuned).isEmpty(); }

QCoro::Task<> DeviceTuner::run() {
  ensureMediaEngine();
  Settings& settings = Store::get().settings();
  // Only a mode that was never set becomes automatic, so a choice already made is kept.
  if (settings.value(setting::perfMode.name).is_null()) settings.set(setting::perfMode, u"auto"_qs);
  const QString profile = Perf::reduced() ? u"Léger"_qs : u"Riche"_qs;
  const QString memory = QString::number(memoryGigabytes(), 'f', 1);
  const qint64 backend = co_await backendMilliseconds();

  // Set after the wait, so a run that is broken off there stays due. A backend that didn't answer
  // doesn't prevent it.
  settings.set(setting::deviceTuned, Telemetry::appVersion());
  AppLog::add(u"tune"_qs,
              u"PC profile=%1 ram=%2 srv=%3ms has24=false"_qs.arg(profile, memory).arg(backend));
  Telemetry::event(u"device_tuned"_qs, {{"class", "PC"},
                                        {"profile", profile},
                                        {"ram", memory},
                                        {"tv", SystemInfo::isTv()},
                                        {"cores", QThread::idealThreadCount()},
                                        {"srv_ms", backend},
                                        {"has24", false}});
}
