/*
 * Plays the focused channel in a small engine after a short rest, and gives the stream and the
 * decoder back when something else needs them. follow() and setObstacle() lead to startAfter(),
 * whose timer runs start(); that asks for the address and whether the line is free before it opens
 * the stream. stop() keeps the engine for a while for quick reuse, whereas release() disposes of
 * it and imposes a rest before the next. Obstacles add up: a start needs all of them gone. _start
 * marks the attempt that is still wanted, and _restsUntil the earliest time for another.
 */
#include "live/preview/live_preview.h"

#include "base/app_log.h"
#include "diagnostics/telemetry.h"
#include "playback/engine/safe_player.h"
#include "playback/opening/connection_guard.h"
#include "playback/play_request.h"
#include "store/playback_presence.h"
#include "ui/theme/perf.h"
#include "ui/theme/responsive.h"

namespace {

/// Between one engine's release and the making of the next.
constexpr Millis restAfterRelease = 900ms;

Millis focusRest() { return Perf::reduced() ? 1000ms : 800ms; }
Millis returnRest() { return Perf::low() ? 2500ms : 1200ms; }

void note(const QString& text) { AppLog::add(u"prev"_qs, text); }

void announce(bool hasEngine) { PlaybackPresence::get().videoInScreen(hasEngine); }

QString reasonOf(LivePreview::Obstacle obstacle) {
  using enum LivePreview::Obstacle;
  switch (obstacle) {
  case Hidden: return u"hidden page or app"_qs;
  case FullPlayer: return u"full player"_qs;
  case NoRoom: return u"no room"_qs;
  case Guide: return u"guide"_qs;
  case Comfort: return u"comfort mode"_qs;
  }
  return {};
}

QCoro::Task<> decoderFreed(std::optional<Pending<>> stopped) {
  if (!stopped) co_return;
  const Millis began = Clock::steady();
  // The wait has a limit, so a decoder that hangs delays the full player but doesn't block it for
  // good.
  const bool inTime = co_await SafePlayer::awaitRelease(stopped);
  const qint64 took = (Clock::steady() - began).count();
  note(u"decoder handed back in %1 ms%2"_qs.arg(took).arg(inTime ? "" : " (gave up waiting)"));
  Telemetry::event("preview_handover", {{"ms", took}, {"ok", inTime}});
}

} // namespace

LivePreview::LivePreview(const Source& source)
    : _source(source), _judge({.account = LineAccount::of(source), .use = LineUse::Preview}) {
  const auto followDisplay = [this] {
    setObstacle(Obstacle::NoRoom, !Responsive::roomyPreview());
    setObstacle(Obstacle::Comfort, Perf::comfort());
  };
  connect(&Responsive::get(), &Responsive::changed, this, followDisplay);
  connect(&Perf::get(), &Perf::changed, this, followDisplay);
  // Run once by hand, because the signals tell only of later changes.
  followDisplay();
}

LivePreview::~LivePreview() {
  // release() emits `changed`, which must not reach listeners while this object is being
  // destroyed.
  blockSignals(true);
  release(u"closed"_qs);
}

void LivePreview::follow(const std::optional<MediaItem>& channel) {
  // The same channel again, perhaps from a refreshed list, neither restarts the stream nor clears
  // a failure.
  if (channel && _channel && channel->id == _channel->id) return;
  _channel = channel;
  _failed = false;
  // Nobody sees the old channel any more, and the new one may need its line.
  if (!channel || ProviderLines::get().isFull(LineAccount::of(_source))) stop();
  if (channel) startAfter(focusRest());
  emit changed();
}

void LivePreview::setObstacle(Obstacle obstacle, bool holds) {
  // Repeated reports of the same state end here, so they don't restart the timer or release twice.
  if (holds == _obstacles.contains(obstacle)) return;
  const bool isGuide = obstacle == Obstacle::Guide;
  if (!holds) {
    _obstacles.remove(obstacle);
    // Asks for a start even if other obstacles remain; startAfter() turns that down.
    startAfter(isGuide ? focusRest() : returnRest());
    return;
  }
  _obstacles << obstacle;
  // The guide only stops the stream, so the engine can be reused if the viewer soon returns. Every
  // other obstacle releases it.
  if (isGuide)
    stop();
  else
    release(reasonOf(obstacle));
}

QCoro::Task<> LivePreview::makeRoom() {
  _obstacles << Obstacle::FullPlayer;
  // The line and the decoder are free with the stop: nobody needs to wait for the engine's end.
  const auto stopped = _engine ? std::optional(SafePlayer::stop(*_engine)) : std::nullopt;
  release(reasonOf(Obstacle::FullPlayer));
  return decoderFreed(stopped);
}

void LivePreview::startAfter(Millis wait) {
  // Ends any attempt under way first, even when nothing new may start, so an older start() can't
  // open its stream later.
  _start.end();
  _startTimer.stop();
  if (!_channel || !_obstacles.isEmpty() || isLoaded()) return;
  // The longer wait wins: with 800 ms asked for and an engine released 50 ms ago, the 850 ms left
  // of its rest count.
  wait = std::max(wait, _restsUntil - Clock::steady());
  _startTimer.once(wait, [this] { detach(start(*_channel)); });
}

QCoro::Task<> LivePreview::start(MediaItem channel) {
  // The rest may have grown since the timer was set. The 0 ms is raised to what remains of it.
  if (Clock::steady() < _restsUntil) co_return startAfter(0ms); // the last one was cut meanwhile
  const auto wanted = _start.now();
  // Started before the address is awaited, so that the two questions run side by side.
  auto askingForOthers = ConnectionGuard::isTakenByOthers(_source);
  const PlayRequest request = co_await playRequestFor(_source, channel);
  const bool isTaken = co_await std::move(askingForOthers);
  // The focus may have moved or an obstacle appeared during the waits; both end _start. Nothing
  // before this line touches the engine.
  if (!wanted()) co_return;
  if (isTaken) co_return fail(u"another screen has the line"_qs);
  if (!request.hasStream()) co_return fail(u"no address"_qs);
  // The engine may be in its idle time after a stop; without this, the timer would release it
  // under the new stream.
  _idleTimer.stop();
  if (!_engine) createEngine();
  applyMute();
  _engine->open({.url = request.link(),
                 .line = request.lineClaim(LineUse::Preview),
                 .takeUp = [this](StreamReport cut) { return leave(cut); }});
  _loadedId = channel.id;
  _failed = false;
  emit changed();
}

void LivePreview::createEngine() {
  const Millis began = Clock::steady();
  _engine = EnginePlayer::create({.cacheBytes = 8 << 20, .logLevel = "error"});
  _engine->set("demuxer-max-back-bytes", "0");
  _engine->set("cache-on-disk", "no");
  _engine->set("sid", "no");
  _engine->set("sub-visibility", "no");
  _engine->set("stream-lavf-o", "reconnect=1,reconnect_streamed=1"); // so it asks, see `leave`
  connect(_engine.get(), &EnginePlayer::hasPictureChanged, this, &LivePreview::changed);
  connect(_engine.get(), &EnginePlayer::soundOnlyChanged, this, &LivePreview::changed);
  // After stop() nothing is loaded, so a late end or load error of the old stream isn't noted as a
  // failure.
  const auto streamIsGone = [this] {
    if (isLoaded()) fail(u"no stream"_qs);
    _loadedId.reset();
  };
  connect(_engine.get(), &EnginePlayer::loadFailed, this, streamIsGone);
  connect(_engine.get(), &EnginePlayer::gaveWay, this, [this] { fail(u"gave way"_qs); });
  connect(_engine.get(), &EnginePlayer::completedChanged, this, [streamIsGone](bool ended) {
    if (ended) streamIsGone();
  });
  announce(true);
  note(u"created in %1ms"_qs.arg((Clock::steady() - began).count()));
}

/// A stream that is cut may be wanted elsewhere: it isn't taken up, and the next one may have to
/// wait.
QCoro::Task<std::optional<Millis>> LivePreview::leave(StreamReport cut) {
  const auto wanted = _start.now();
  cut.isLive = true;
  const auto verdict = co_await _judge.judge(cut);
  // An attempt that was replaced while the judge was deciding imposes no rest. Either way the
  // empty result tells the engine not to resume.
  if (wanted() && verdict.goesOn()) restFor(verdict.rest);
  co_return std::nullopt;
}

void LivePreview::restFor(Millis span) {
  // Only ever extends the rest: a 900 ms release doesn't shorten a longer wait that a verdict
  // asked for.
  _restsUntil = std::max(_restsUntil, Clock::steady() + span);
}

void LivePreview::setMuted(bool muted) {
  _muted = muted;
  if (_engine) applyMute();
  emit changed();
}

void LivePreview::applyMute() {
  // Muting also deselects the audio track, so no sound is decoded for nothing.
  _engine->set("aid", _muted ? "no" : "auto");
  _engine->setVolume(_muted ? 0 : 100);
}

void LivePreview::fail(const QString& why) {
  note(why);
  // Set before stop(), whose idle callback reads it to decide against another try.
  _failed = true;
  stop();
}

void LivePreview::stop() {
  _start.end();
  _startTimer.stop();
  _loadedId.reset();
  // An active idle timer means that the engine was stopped already; setting it again would prolong
  // the engine's life with each call.
  if (_engine && !_idleTimer.isActive()) {
    _engine->stop();
    _idleTimer.once(keptAfterStop, [this] {
      release(u"idle"_qs);
      if (!_failed) startAfter(focusRest()); // the focus may just have come to a channel
    });
  }
  emit changed();
}

void LivePreview::release(const QString& reason) {
  _start.end();
  _startTimer.stop();
  _idleTimer.stop();
  _loadedId.reset();
  // The timers and the pending start are ended above even without an engine, since a start may be
  // waiting to create one.
  if (!_engine) return;

  // Disconnected before disposal, so that signals from the dying engine can't count as a failure
  // or change the state here.
  _engine->disconnect(this);
  SafePlayer::dispose(std::exchange(_engine, nullptr));
  restFor(restAfterRelease);
  announce(false);
  note(u"released (%1)"_qs.arg(reason));
  emit changed();
}
