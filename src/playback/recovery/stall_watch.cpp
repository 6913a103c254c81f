/*
 * Times a buffering from began() until ended() or cancel() and turns it into a notice and
 * telemetry. While it lasts, one timer polls how much of a film is cached, and another reports
 * after 6 s and raises the slow notice after 12 s. Reports made once the stream has opened also
 * feed the throughput figures, by which a slow source is noted. The engine is read asynchronously,
 * so an answer changes the state kept here only if its attempt is still the current one.
 */
#include "playback/recovery/stall_watch.h"

#include "diagnostics/telemetry.h"
#include "store/store.h"

namespace {

constexpr int mostReports = 20;
constexpr Millis shortestRebuffer = 2500ms;

} // namespace

StallWatch::StallWatch(const PlaybackState& state, const StreamOpener& opener,
                       const PauseWait& pauseWait, std::function<void()> changed,
                       std::function<void(double)> onAhead)
    : _state(state), _opener(opener), _pauseWait(pauseWait), _changed(std::move(changed)),
      _onAhead(std::move(onAhead)) {}

void StallWatch::began() {
  if (_bufferingSince) return;
  _bufferingSince = Clock::steady();
  _interruptsPlay = _state.opened;
  if (!_state.isLive()) _aheadTimer.every(1s, [this] { detach(readAhead()); });
  // A stall of 13 s passes both steps: the report at 6 s, the notice at 12 s unless a wait is
  // banking. The 0 ms keep this report from counting as a rebuffer.
  _bufferTimer.once(6s, [this] {
    detach(reportStall(u"buffer6s"_qs, 0ms));
    _bufferTimer.once(6s, [this] {
      _slowBanner = !_pauseWait.isBanking();
      _changed();
    });
  });
}

void StallWatch::ended() {
  // Read before cancel(), which clears the start. Without a buffering in progress it is 0, and no
  // rebuffer is reported.
  const auto stalled = _bufferingSince ? Clock::steady() - *_bufferingSince : 0ms;
  cancel();
  if (_interruptsPlay && stalled >= shortestRebuffer) detach(reportStall(u"rebuffer"_qs, stalled));
  if (_slowBanner) _bufferTimer.once(3s, [this] { hideSlowNotice(); });
}

void StallWatch::cancel() {
  _bufferingSince.reset();
  _aheadSeconds.reset();
  _bufferTimer.stop();
  _aheadTimer.stop();
}

void StallWatch::hideSlowNotice() {
  if (std::exchange(_slowBanner, false)) _changed();
}

QCoro::Task<> StallWatch::readAhead() {
  if (!_state.opened && !(_pauseWait.isBanking() && _state.engine->videoSize().width() > 0))
    co_return;
  const auto wanted = _state.attempt.now();
  const auto cached = co_await _state.engine->read(u"demuxer-cache-duration"_qs);
  // The buffering may have ended during the read; a late figure would bring back what cancel() has
  // cleared.
  if (!wanted() || !_bufferingSince) co_return;
  _aheadSeconds = numberIn(cached);
  if (_aheadSeconds) _onAhead(*_aheadSeconds);
  _changed();
}

QCoro::Task<> StallWatch::reportStall(QString trigger, Millis stalled) {
  if (_measured.stallReports >= mostReports) co_return;
  // Counted before the engine is read, so that reports that overlap keep distinct numbers.
  const int number = ++_measured.stallReports;
  Json report{{"kind", _state.request.kindName()},
              {"phase", _state.opened ? "play" : "open"},
              {"trigger", trigger}};
  if (stalled > 0ms) report["ms"] = stalled.count();
  if (!_state.opened && _pauseWait.isBanking()) report["smart"] = true;
  if (_opener.usesRelay()) report["relay"] = true;
  if (!_state.opened) {
    Telemetry::event(u"stall"_qs, report);
    co_return;
  }

  report.update({{"pos", _state.second()}, {"play_s", _measured.playSeconds()}, {"n", number}});
  // Pace and wait are taken before the read, so that they describe the moment of the stall.
  const Pace pace = _pauseWait.pace();
  const auto wait = QString::number(_pauseWait.seconds());
  const auto wanted = _state.attempt.now();
  const auto read = co_await _state.engine->readAll(
      {"cache-speed", "video-bitrate", "demuxer-cache-duration", "width", "height",
       "frame-drop-count", "decoder-frame-drop-count", "hwdec-current"});
  report.update({{"cache", read["demuxer-cache-duration"]},
                 {"speed", read["cache-speed"]},
                 {"bitrate", read["video-bitrate"]},
                 {"res", QString(read["width"] + u'x' + read["height"])},
                 {"drops", read["frame-drop-count"]},
                 {"ddrops", read["decoder-frame-drop-count"]},
                 {"hwdec", read["hwdec-current"]},
                 {"wait", wait},
                 {"lead", qRound(pace.lead)},
                 {"ema", qRound64(pace.speed)},
                 {"rate", qRound64(pace.rate)}});
  Telemetry::event(u"stall"_qs, report);
  // The report goes out even if another attempt has begun meanwhile, but its figures mustn't mix
  // with those of the new one.
  if (wanted())
    noteThroughput(read["cache-speed"].toDouble(), read["video-bitrate"].toDouble(), stalled > 0ms);
}

void StallWatch::noteThroughput(double bytesPerSecond, double bitsPerSecond, bool rebuffer) {
  // A reading of 0 keeps the earlier figure. 500000 bytes per second become 4000 kbit/s.
  if (bytesPerSecond > 0) _measured.recvKbps = bytesPerSecond * 8 / 1000;
  if (bitsPerSecond > 0) _measured.needKbps = bitsPerSecond / 1000;
  if (rebuffer) ++_measured.rebuffers;

  const PlayRequest& request = _state.request;
  if (_measured.rebuffers == 2 && request.source() && !request.isLive() && !request.noBookkeeping)
    Store::get().playbackNotes().noteSlowSource(request.sourceId);

  // From the third rebuffer on, and once until resetMeasurements(). The exchange stands last, so
  // that the flag is set only when the rest holds. While no bitrate is known, needKbps is 0 and
  // nothing is sent.
  if (_measured.rebuffers > 2 && _measured.recvKbps < _measured.needKbps &&
      !std::exchange(_measured.slowReported, true))
    Telemetry::event(u"source_slow"_qs, {{"kind", _state.request.kindName()},
                                         {"recv_kbps", qRound(_measured.recvKbps)},
                                         {"need_kbps", qRound(_measured.needKbps)},
                                         {"rebuffers", _measured.rebuffers},
                                         {"pos", _state.second()},
                                         {"play_s", _measured.playSeconds()}});
  _changed();
}
