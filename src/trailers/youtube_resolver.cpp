/*
 * Turns the address of a video's page into streams by running yt-dlp as a child process and
 * parsing the JSON that it prints. `candidates` puts a cache in front of that work, and `prefetch`
 * fills the same cache through a queue. Failures aren't thrown: they travel on as empty output and
 * end as an empty list.
 */
#include "trailers/youtube_resolver.h"

#include "base/address.h"
#include "base/app_log.h"
#include "base/cache.h"
#include "base/endpoints.h"
#include "base/limiter.h"
#include "base/worker.h"

#include <QCoreApplication>
#include <QPointer>
#include <QProcess>
#include <QStandardPaths>

namespace {

constexpr Millis timeLimit = 30s;

// Looked up once per run, so a program installed later is found only after a restart.
const QString& program() {
  static const QString path = QStandardPaths::findExecutable(u"yt-dlp"_qs);
  return path;
}

/// What the program prints; nothing when it fails or takes too long.
QCoro::Task<QByteArray> describe(QString watchAddress) {
  const Pending<QByteArray> output;
  // The process deletes itself in the handlers below and may be gone when the wait ends, hence the
  // guarded pointer.
  const QPointer process = new QProcess(qApp);
  QObject::connect(process, &QProcess::finished, process, [output, process](int code) {
    output.resolve(code == 0 ? process->readAllStandardOutput() : QByteArray());
    process->deleteLater();
  });
  QObject::connect(process, &QProcess::errorOccurred, process, [output, process](auto error) {
    output.resolve();
    // `finished` never follows a failed start, so the process must be deleted here. After a crash
    // it does follow, and deletes it there.
    if (error == QProcess::FailedToStart) process->deleteLater();
  });
  process->setStandardInputFile(QProcess::nullDevice());
  process->setStandardErrorFile(QProcess::nullDevice());
  // The "--" ends the options, so that the address can't be read as one.
  process->start(program(), {"--ignore-config", "--no-cache-dir", "--no-playlist", "--no-warnings",
                             "-J", "--", watchAddress});
  const auto printed = co_await withTimeout(output, timeLimit);
  // Killing it leads to `finished`, which also frees the process.
  if (!printed && process) process->kill();
  co_return printed.value_or(QByteArray());
}

QCoro::Task<TrailerStreams> resolve(QString watchAddress) {
  if (!YouTubeResolver::isAvailable() || !Address::isHttp(watchAddress)) co_return TrailerStreams();
  const QByteArray printed = co_await describe(watchAddress);
  // Parsing is left to a worker, to keep the interface thread free.
  TrailerStreams streams = co_await inBackground([printed] {
    return TrailerStream::fromFormats(json::at(json::parse(printed).value_or(Json()), "formats"));
  });
  if (streams.isEmpty()) AppLog::add(u"trailer"_qs, u"no stream was found"_qs);
  co_return streams;
}

} // namespace

bool YouTubeResolver::isAvailable() { return !program().isEmpty(); }

// A slash marks an address, which must be http; anything else counts as an id: "abc" gives the
// site's "/watch?v=abc".
QString YouTubeResolver::watchAddress(const QString& reference) {
  if (reference.contains(u'/')) return Address::isHttp(reference) ? reference : QString();
  const QString site = Endpoints::get().videos;
  if (reference.isEmpty() || site.isEmpty()) return {};
  return Address::withQuery(site + "/watch", {{"v", reference}});
}

QCoro::Task<TrailerStreams> YouTubeResolver::candidates(const QString& watchAddress, bool refresh) {
  // An empty answer is never kept, so the next call tries again.
  static Cache<QString, TrailerStreams> known{
      60, [](const TrailerStreams& streams) { return streams.isEmpty() ? Keep::never : 1h; }};
  const auto start = [&] { return resolve(watchAddress); };
  return refresh ? known.refresh(watchAddress, start) : known.get(watchAddress, start);
}

QCoro::Task<> YouTubeResolver::prefetch(QString watchAddress, std::function<bool()> wanted) {
  static auto& oneAtATime = *new Limiter(1, Limiter::NewestFirst); // waiters may outlast `main`
  // `place` lives until the answer is in, which keeps the next waiter out. The streams are dropped
  // here, as only the cached copy matters.
  const auto place = co_await oneAtATime.enter(std::move(wanted));
  if (place) co_await candidates(watchAddress);
}
