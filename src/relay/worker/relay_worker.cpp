/*
 * Lends the provider's line either to the planned download or to the server. plan() makes the job,
 * download() runs it and stop() cancels it; the server's reader reaches stop() through freeLine()
 * when playback needs the provider. `_lineFreeAt` carries the moment until which an ended stream
 * may still be counted.
 */
#include "relay/worker/relay_worker.h"

#include <QDir>

RelayWorker::RelayWorker(Events events)
    : _events(std::move(events)), _server(_store, {.freeLine = [this] { return freeLine(); },
                                                   .storeChanged = [this] { tellStored(); },
                                                   .gapSpeed = _events.gapSpeed}) {}

bool RelayWorker::plan(const QString& url, qint64 from, qint64 most, const QString& folder) {
  stop();
  if (!QDir().mkpath(folder)) return false;
  const auto set = _store.use(url);
  if (const auto hole = set->firstHole(from, most))
    _job = std::make_shared<DownloadJob>(set, *hole, folder);
  tellStored();
  return bool(_job);
}

QCoro::Task<bool> RelayWorker::download() {
  // This copy keeps the job alive and recognisable during the wait, since stop() or plan() may
  // change `_job` meanwhile.
  const auto job = _job;
  bool cut = false;
  if (job && !_server.isInGap()) {
    _jobHasLine = true;
    cut = co_await job->run([this] {
      if (Clock::steady() - _toldAt >= 500ms) tellStored();
    });
  }
  // When plan() has put another job in place, the end of this run must not cancel it.
  if (job == _job) stop();
  co_return cut;
}

void RelayWorker::stop() {
  if (!_job) return;
  std::exchange(_job, nullptr)->cancel();
  // A job that never ran leaves nothing to count. One that is cut at 10 s frees the line at 12 s.
  if (std::exchange(_jobHasLine, false)) _lineFreeAt = Clock::steady() + releaseGrace;
  tellStored();
}

void RelayWorker::willPlay(const QString& url, Millis lineFreeAt) {
  _lineFreeAt = std::max(_lineFreeAt, lineFreeAt);
  if (_store.byUrl(url)) _store.use(url);
}

void RelayWorker::keepOnly(const QSet<QString>& keep) {
  if (_job && !keep.contains(_job->url())) stop();
  for (const auto& set : PieceStore::Sets(_store.all()))
    if (!keep.contains(set->url)) _store.drop(set->url);
  tellStored();
}

void RelayWorker::trimTo(qint64 most, const QSet<QString>& wanted) {
  // Walks a copy, as dropping changes the store, and asks for the size again before each drop.
  for (const auto& set : PieceStore::Sets(_store.all()))
    if (_store.bytes() > most && !wanted.contains(set->url) && !isDownloading(set->url))
      _store.drop(set->url);
  tellStored();
}

void RelayWorker::dropOutside(const QString& url, const QList<ByteSpan>& wanted) {
  if (const auto set = _store.byUrl(url); set && !isDownloading(url)) set->dropOutside(wanted);
  tellStored();
}

Millis RelayWorker::freeLine() {
  stop();
  // Zero or less means that the line can be used at once.
  return _lineFreeAt - Clock::steady();
}

void RelayWorker::tellStored() {
  _toldAt = Clock::steady();
  QList<StoredTitle> titles;
  for (const auto& set : _store.all()) {
    StoredTitle& title = titles.emplace_back(set->view());
    if (title.bytes() >= StoredTitle::leastBytes) title.localUrl = _server.localUrl(*set);
  }
  _events.stored(std::move(titles));
}
