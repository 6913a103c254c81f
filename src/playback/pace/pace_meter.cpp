#include "playback/pace/pace_meter.h"

#include "base/address.h"
#include "relay/no_pause.h"
#include "relay/relay.h"
#include "store/store.h"

PaceMeter::PaceMeter(const PlaybackState& state, const StreamOpener& opener,
                     const DiskCacheGuard& disk, PauseWait& pauseWait,
                     std::function<void()> onFullySaved)
    : _state(state), _opener(opener), _disk(disk), _pauseWait(pauseWait),
      _onFullySaved(std::move(onFullySaved)) {}

void PaceMeter::start() {
  const QString url = _opener.candidate();
  if (!_state.isLive() && Address::isHttp(url) && !url.contains(u"127.0.0.1"))
    _timer.every(5s, [this] { detach(measure()); });
}

QCoro::Task<> PaceMeter::measure() {
  if (!_state.opened || _state.buffering) co_return;
  const auto wanted = _state.attempt.now();
  const auto read =
      co_await _state.engine->readAll({"demuxer-cache-duration", "file-size", "cache-speed"});
  if (!wanted()) co_return;
  const double remaining = _state.duration - _state.position;
  if (remaining <= 0) co_return;
  const Sample now{Clock::steady(), read["demuxer-cache-duration"].toDouble(), _state.position};
  if (now.cached >= remaining - 1) co_return _onFullySaved();
  const bool relayed = _opener.usesRelay();
  if (relayed && Relay::get().gapBps() <= 0) co_return;

  Pace pace = _pauseWait.pace();
  if (pace.rate <= 0) pace.rate = read["file-size"].toDouble() / _state.duration;
  const auto before = std::exchange(_last, now);
  // A cache in memory may be full, and then its speed says nothing of the source.
  if (now.cached < 12 || _disk.isWriting()) {
    double speed = relayed ? Relay::get().gapBps() : read["cache-speed"].toDouble();
    if (!relayed && before) speed = std::max(speed, deliveredSince(*before, now, pace.rate));
    if (speed > 0) pace.speed = pace.speed > 0 ? 0.75 * pace.speed + 0.25 * speed : speed;
  }
  if (pace.speed > 0 && pace.rate > 0) {
    pace.lead = NoPause::lead(pace.rate, pace.speed, remaining);
    if (_disk.budget() > 0) pace.lead = std::min(pace.lead, double(*_disk.budget()) / pace.rate);
    remember(pace);
  }
  _pauseWait.setPace(pace);
}

/// What was played and what the cache gained meanwhile; 0 unless it played at its normal speed.
double PaceMeter::deliveredSince(const Sample& before, const Sample& now, double rate) const {
  const double seconds = std::chrono::duration<double>(now.at - before.at).count();
  if (seconds < 3 || seconds > 15 || std::abs(now.position - before.position - seconds) > 1.5)
    return 0;
  return rate * ((now.cached - before.cached) / seconds + 1);
}

void PaceMeter::remember(const Pace& pace) {
  const PlayRequest& request = _state.request;
  if (!request.source() || request.noBookkeeping) return;
  if (_rememberedAt && Clock::steady() - *_rememberedAt <= 60s) return;
  _rememberedAt = Clock::steady();

  auto memory = NoPauseMemory::stored();
  memory.setSpeed(request.sourceId, pace.speed);
  if (!request.seriesId().isEmpty())
    memory.setSeries(request.sourceId, request.seriesId(), {pace.rate, _state.duration});
  memory.store();
}
