#include "playback/pace/live_run_up.h"

#include "media/quality.h"

namespace {

constexpr Millis runUp = 30s;
constexpr double briefWait = 0.2;
constexpr double wantedReserve = 1;
/// Gathers that reserve within the run-up. The pitch stays.
constexpr double slowSpeed = 0.96;
/// Every thread of a software decoder holds one picture back, and these are enough up to full HD.
constexpr int decoderThreads = 3;
constexpr int tallestForFewThreads = 1200;

/// Those whose name didn't tell, by their id.
QSet<QString> largeChannels;

bool isLarge(const MediaItem& channel) {
  return Quality::qRank(channel.name) == 4 || largeChannels.contains(channel.id);
}

} // namespace

void LiveRunUp::prepare() {
  end();
  const bool live = _state.isLive();
  const bool fewThreads = live && !isLarge(*_state.request.item);
  // To the engine, 0 means its own choice.
  _state.engine->set(u"demuxer-lavf-analyzeduration"_qs, live ? u"0.1"_qs : u"0"_qs);
  _state.engine->set(u"vd-lavc-threads"_qs, QString::number(fewThreads ? decoderThreads : 0));
  if (live) _pauseWait.setForStart(briefWait);
}

void LiveRunUp::openSucceeded(bool maySlowDown) {
  if (!_state.isLive()) return;
  _endTimer.once(runUp, [this] { end(); });
  if (!isLarge(*_state.request.item)) detach(lookAtPicture());
  if (maySlowDown) _lookTimer.every(500ms, [this] { detach(lookAtReserve()); });
}

void LiveRunUp::end() {
  if (!_state.isLive()) return;
  _endTimer.stop();
  _lookTimer.stop();
  setSlow(false);
  _pauseWait.setForStart(std::nullopt);
}

QCoro::Task<> LiveRunUp::lookAtPicture() {
  const auto wanted = _state.attempt.now();
  const auto read = co_await _state.engine->readAll({"height", "hwdec-current"});
  if (!wanted() || read["height"].toInt() <= tallestForFewThreads || read["hwdec-current"] != u"no")
    co_return;
  largeChannels.insert(_state.request.item->id);
  _reopen();
}

QCoro::Task<> LiveRunUp::lookAtReserve() {
  const auto wanted = _state.attempt.now();
  const auto reserve = numberIn(co_await _state.engine->read(u"demuxer-cache-duration"_qs));
  if (!wanted() || !_lookTimer.isActive()) co_return;
  setSlow(reserve < wantedReserve);
  if (!_slow) _lookTimer.stop();
}

void LiveRunUp::setSlow(bool slow) {
  if (std::exchange(_slow, slow) != slow)
    _state.engine->set(u"speed"_qs, QString::number(slow ? slowSpeed : 1));
}
