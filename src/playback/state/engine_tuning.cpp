/*
 * Turns the kind of title, the machine and the stored settings into engine options. The
 * constructor reads the settings once, and apply() sends what follows from them and starts a timed
 * report on the decoder; rate and delays go out only when they are set. Options are built from the
 * members, not from the store, so a setter changes its member before it sends. On Windows the
 * report can also mark the direct hardware path as broken and send the decoder choice again.
 */
#include "playback/state/engine_tuning.h"

#include "base/app_info.h"
#include "diagnostics/telemetry.h"
#include "playback/engine/media_boot.h"
#include "playback/opening/inner_guard.h"
#include "store/store.h"
#include "ui/theme/perf.h"

namespace {

#ifdef Q_OS_WIN
constexpr bool hasDirect3d = true;
#else
constexpr bool hasDirect3d = false;
#endif

bool isOn(const setting::Key<bool>& key) { return Store::get().settings().get(key); }

struct CacheMebibytes {
  qint64 ahead;
  qint64 back;
};

// Timeshift is looked at before the reduced mode, but the two never meet: the constructor leaves
// timeshift off on a reduced machine.
CacheMebibytes cacheFor(bool live, bool timeshift, bool reduced) {
  if (timeshift) return {192, 64};
  if (live) return {reduced ? 16 : 32, 2};
  return {reduced ? 64 : 160, 16};
}

} // namespace

EngineTuning::EngineTuning(const PlaybackState& state, std::function<QString()> openError)
    : _state(state), _openError(std::move(openError)),
      _timeshiftOn(state.isLive() && !Perf::reduced() && isOn(setting::liveTimeshift)),
      _softwareDecode(isOn(setting::playerSoftwareDecode)),
      _passthrough(isOn(setting::audioPassthrough)),
      _normalizeAudio(isOn(setting::audioNormalize)) {}

void EngineTuning::apply() {
  _state.engine->selectTrack(EngineTrack::Type::Audio, u"auto"_qs);
  _state.engine->selectTrack(EngineTrack::Type::Subtitle, u"no"_qs);
  tuneNetwork();
  tuneBuffers();
  applyDecoding();
  applyAudio();
  scheduleDecodeReport(6s, 0);
}

double EngineTuning::cushion() const { return _state.isLive() ? 4 : Perf::reduced() ? 8 : 10; }

void EngineTuning::setSoftwareDecode(bool on) {
  _softwareDecode = on;
  Store::get().settings().set(setting::playerSoftwareDecode, on);
  applyDecoding();
}

void EngineTuning::setPassthrough(bool on) {
  _passthrough = on;
  Store::get().settings().set(setting::audioPassthrough, on);
  applyAudio();
}

void EngineTuning::setNormalizeAudio(bool on) {
  _normalizeAudio = on;
  Store::get().settings().set(setting::audioNormalize, on);
  applyAudio();
}

// The stream options travel as one string, so a change to the ranges sends all of them again.
void EngineTuning::doWithoutRanges() {
  _hasRanges = false;
  tuneNetwork();
}

void EngineTuning::setRate(double rate) {
  _rate = rate;
  _state.engine->set(u"speed"_qs, QString::number(rate));
}

void EngineTuning::setAudioDelay(double seconds) {
  _audioDelay = seconds;
  _state.engine->set(u"audio-delay"_qs, QString::number(seconds, 'f', 3));
}

void EngineTuning::setSubDelay(double seconds) {
  _subDelay = seconds;
  _state.engine->set(u"sub-delay"_qs, QString::number(seconds, 'f', 3));
}

// Unlike setSoftwareDecode() this leaves the stored setting alone. The member stays true even when
// the answer is false or late, so isPlain() no longer holds for this engine.
QCoro::Task<bool> EngineTuning::trySoftwareDecoding() {
  _softwareDecode = true;
  co_return (co_await withTimeout(applyDecoding(), 3s)).value_or(false);
}

// Rate and delays count because apply() doesn't write them, so they would linger into the next
// playback. Passthrough and normalising don't, as apply() writes both whether they are on or off.
bool EngineTuning::isPlain() const {
  return !_softwareDecode && _rate == 1 && _audioDelay == 0 && _subDelay == 0;
}

void EngineTuning::tuneNetwork() {
  // A stream without ranges is taken up again from its first byte: a film would start over.
  _state.engine->set(
      u"stream-lavf-o"_qs,
      u"reconnect=1,reconnect_streamed=%1,reconnect_on_network_error=1,reconnect_delay_max=15,"
      u"seekable=%2"_qs.arg(int(_state.isLive()))
          .arg(_hasRanges ? -1 : 0));
  _state.engine->set(u"network-timeout"_qs, u"20"_qs);
  // Written in either case, so that a proxy set for an earlier title doesn't stay in the engine.
  _state.engine->set(u"http-proxy"_qs,
                     _state.request.isFromOutside ? InnerGuard::get().address() : QString());
}

void EngineTuning::tuneBuffers() {
  EnginePlayer& engine = *_state.engine;
  const auto cache = cacheFor(_state.isLive(), _timeshiftOn, Perf::reduced());
  // The shift turns mebibytes into bytes: 32 becomes 33554432.
  engine.set(u"demuxer-max-bytes"_qs, QString::number(cache.ahead << 20));
  engine.set(u"demuxer-max-back-bytes"_qs, QString::number(cache.back << 20));
  if (_timeshiftOn) return;
  engine.set(u"hr-seek-framedrop"_qs, u"yes"_qs);
  engine.set(u"cache-secs"_qs, u"3600"_qs);
}

// The result tells whether the engine took the command. Only trySoftwareDecoding() waits for it;
// the other callers let it go.
Pending<bool> EngineTuning::applyDecoding() {
  return _state.engine->command(
      {u"set"_qs, u"hwdec"_qs, _softwareDecode ? u"no"_qs : VideoPath::hardwareValue()});
}

void EngineTuning::applyAudio() {
  _state.engine->set(u"audio-spdif"_qs,
                     _passthrough ? u"ac3,eac3,dts,dts-hd,truehd"_qs : QString());
  _state.engine->set(u"af"_qs, _normalizeAudio ? u"dynaudnorm=g=7:m=10"_qs : QString());
}

void EngineTuning::scheduleDecodeReport(Millis after, int attempt) {
  _reportTimer.once(after, [this, attempt] { detach(reportDecode(attempt)); });
}

// A look that comes too early schedules another instead of reporting. With a title that neither
// opens nor fails, the looks come about 6, 18, 30 and 42 s after apply(), and the fourth reports
// whatever it finds. cancel() stops only the timer, not a look already waiting for the engine.
QCoro::Task<> EngineTuning::reportDecode(int attempt) {
  const auto alive = _life.now();
  const auto read = co_await _state.engine->readAll({u"hwdec-current"_qs, u"video-format"_qs});
  if (!alive()) co_return;
  const auto hwdec = read.value(u"hwdec-current"_qs);
  const auto codec = read.value(u"video-format"_qs);

  // Two empty answers earn just one more look. A title that has opened is reported at the second,
  // even if both are still empty.
  const bool tooEarly = attempt == 0 && hwdec.isEmpty() && codec.isEmpty();
  const bool stillOpening = attempt < 3 && !_state.opened && !_state.failed;
  if (tooEarly || stillOpening) co_return scheduleDecodeReport(12s, attempt + 1);

  Telemetry::event(u"decode"_qs, {{"hwdec", hwdec}, {"codec", codec}, {"live", _state.isLive()}});
  if (hasDirect3d) verifyZeroCopy(hwdec);
}

void EngineTuning::verifyZeroCopy(const QString& hwdec) {
  const DecodeOutcome outcome{.broken = VideoPath::d3d11DirectBroken(),
                              .version = Telemetry::appVersion(),
                              .error = _openError(),
                              .failed = _state.failed,
                              .hwdec = hwdec,
                              .opened = _state.opened,
                              .software = _softwareDecode};
  if (!shouldDemoteDecoder(outcome)) return;
  // Marked before applyDecoding(), which asks VideoPath for the hardware value anew.
  VideoPath::markD3d11DirectBroken();
  Telemetry::event(u"hwdec_demoted"_qs,
                   {{"got", hwdec}, {"plat", AppInfo::platform}, {"ver", outcome.version}});
  applyDecoding();
}
