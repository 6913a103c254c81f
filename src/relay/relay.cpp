/*
 * Turns each job and query into orders for a RelayWorker on a thread of its own. `fetch` goes
 * through plan, lease, grace and download; `start` does the same without the lease, and both end
 * in `stop`. Other calls can come in during a co_await, so a job takes `_job.now()` first and asks
 * it afterwards whether it is still the current one. The worker's news comes back as copies posted
 * to the main thread, so queries answer at once.
 */
#include "relay/relay.h"

#include "relay/read_ahead.h"
#include "relay/relay_switch.h"
#include "relay/worker/relay_worker.h"

Relay& Relay::get() {
  static auto* const instance = new Relay;
  return *instance;
}

bool Relay::isUsable() { return RelaySwitch::on() && !ReadAhead::folder().isEmpty(); }

// The worker is made by a post that goes ahead of the first order, so `_worker` is set by the time
// an order dereferences it.
template <class Order> auto Relay::ask(Order order) {
  if (!_thread) {
    const RelayWorker::Events events{
        .stored = [this](auto titles) { onMainThread([this, titles] { _titles = titles; }); },
        .gapSpeed = [this](double speed) { onMainThread([this, speed] { _gapBps = speed; }); }};
    _thread.emplace(u"relay"_qs).post([this, events] { _worker = new RelayWorker(events); });
  }
  return _thread->run([this, order = std::move(order)] { return order(*_worker); });
}

QCoro::Task<bool> Relay::fetch(QString url, qint64 from, qint64 most,
                               std::function<bool()> mayOpen) {
  if (!isUsable()) co_return false;
  stop();
  // Taken after `stop`, which ends the turn: a check taken earlier would be stale at once.
  const auto wanted = _job.now();
  if (!co_await plan(url, from, most) || !wanted()) co_return false;
  _lease = ProviderLines::get().request({LineAccount::ofAddress(url), LineUse::Prefetch, url},
                                        [this] { stop(); });
  if (!co_await _lease.granted() || !wanted()) co_return false;
  co_return co_await download(std::move(mayOpen));
}

QCoro::Task<bool> Relay::start(QString url, QSet<QString> keep, qint64 most) {
  if (!isUsable() || most < StoredTitle::leastBytes) co_return false;
  if (_current == url) co_return true;
  stop();
  const auto wanted = _job.now();
  keep.insert(url);
  // Not awaited, yet its order is queued ahead of the plan's. The title itself was added to
  // `keep`, or its earlier pieces would go too.
  detach(keepOnly(keep));
  if (!co_await plan(url, 0, most) || !wanted()) co_return false;
  detach(download([] { return true; }));
  co_return true;
}

QCoro::Task<bool> Relay::plan(QString url, qint64 from, qint64 most) {
  const auto wanted = _job.now();
  _current = url;
  const bool planned = co_await ask([=, folder = ReadAhead::pieceFolder()](RelayWorker& worker) {
    return worker.plan(url, from, most, folder);
  });
  // A job that has been replaced must not stop, since that would end its successor.
  if (!planned && wanted()) stop();
  co_return planned;
}

QCoro::Task<bool> Relay::download(std::function<bool()> mayOpen) {
  const auto wanted = _job.now();
  // Waits only for what is left of the grace: a line closed 400 ms ago shortens it by 400 ms, and
  // one closed long ago gives 0.
  if (const auto released = releasedAt(_current))
    co_await delay(std::max(*released + RelayWorker::releaseGrace - Clock::steady(), 0ms));

  bool cut = false;
  if (wanted() && mayOpen()) {
    _opened = true;
    _lease.noteAsked();
    const Pending<bool> done;
    // The order only begins the download and returns, so a later order such as `stop` can reach
    // the worker while it runs.
    detach(ask([done](RelayWorker& worker) {
      whenDone(worker.download(), [done](bool cut) { onMainThread([=] { done.resolve(cut); }); });
    }));
    cut = co_await done;
  }
  if (wanted()) stop();
  co_return cut;
}

void Relay::stop() {
  _job.end();
  if (std::exchange(_current, {}).isEmpty()) return;
  // Only a job that got as far as the provider leaves a release time; one ended while planning or
  // waiting for its lease does not.
  if (std::exchange(_opened, false)) _releasedAt = Clock::steady();
  _lease.noteLeaving();
  detach(hangUp(std::move(_lease)));
}

/// The line is the relay's until its connection is closed.
QCoro::Task<> Relay::hangUp(LineLease lease) {
  co_await ask([](RelayWorker& worker) { worker.stop(); });
  lease.reset();
}

// An empty optional is less than any value, so this is the later of both times, or none when
// neither is known.
std::optional<Millis> Relay::releasedAt(const QString& url) const {
  return std::max(_releasedAt, ProviderLines::get().closedAt(LineAccount::ofAddress(url)));
}

StoredTitle Relay::stored(const QString& url) const {
  const auto found = std::ranges::find(_titles, url, &StoredTitle::url);
  return found == _titles.end() ? StoredTitle() : *found;
}

qint64 Relay::storedBytes() const {
  qint64 sum = 0;
  for (const StoredTitle& title : _titles) sum += title.bytes();
  return sum;
}

bool Relay::has(const QString& url) const {
  const StoredTitle title = stored(url);
  return !title.localUrl.isEmpty() && !title.refused && RelaySwitch::on();
}

QString Relay::localUrlFor(const QString& url) {
  if (!has(url)) return {};
  stop();
  const Millis lineFreeAt =
      releasedAt(url).value_or(0ms) + ProviderLines::get().echo(LineAccount::ofAddress(url));
  detach(ask([=](RelayWorker& worker) { worker.willPlay(url, lineFreeAt); }));
  return stored(url).localUrl;
}

// Ends a job whose title is to go, as it would otherwise store on. Without a thread nothing is
// stored yet, and none is started for this.
QCoro::Task<> Relay::keepOnly(QSet<QString> keep) {
  if (!_current.isEmpty() && !keep.contains(_current)) stop();
  if (_thread) co_await ask([=](RelayWorker& worker) { worker.keepOnly(keep); });
}

QCoro::Task<> Relay::trimTo(qint64 most, QSet<QString> wanted) {
  if (storedBytes() > most) co_await ask([=](RelayWorker& worker) { worker.trimTo(most, wanted); });
}

QCoro::Task<> Relay::dropPiecesOutside(QString url, QList<ByteSpan> wanted) {
  if (_thread) co_await ask([=](RelayWorker& worker) { worker.dropOutside(url, wanted); });
}
