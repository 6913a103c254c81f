/*
 * Finds a stream that really starts, and keeps the engine and the transport that play it. play()
 * stops what ran before and starts findStream(), which hands one candidate after another to
 * tryStream() until one begins. The engine's signals answer through _begun, which tryStream()
 * awaits. Each wait is followed by a check of _turn, because stop() or a new play() may have come
 * in between.
 */
#include "trailers/trailer_playback.h"

#include "playback/engine/safe_player.h"
#include "store/playback_presence.h"
#include "trailers/youtube_resolver.h"

TrailerPlayback::TrailerPlayback(Role role, QObject* parent)
    : QObject(parent), _role(role), _muted(role == Role::Backdrop) {}

TrailerPlayback::~TrailerPlayback() {
  // The owner may be half destroyed by now, so stop() must not signal to it.
  blockSignals(true);
  stop();
}

void TrailerPlayback::play(const QString& watchAddress, double start) {
  stop();
  setState(State::Starting);
  detach(findStream(watchAddress, start));
}

void TrailerPlayback::stop() {
  // The turn ends first: release() resolves _begun, and a waiting findStream() must then see that
  // it is no longer wanted.
  _turn.end();
  // Leaves Showing before the engine goes, as isPaused() uses _engine whenever isShowing() holds.
  setState(State::Idle);
  release();
}

void TrailerPlayback::togglePause() {
  if (isShowing()) _engine->setPaused(!isPaused());
}

void TrailerPlayback::setMuted(bool muted) {
  _muted = muted;
  applyVolume();
  // The exchange empties _silent, so unmuting again doesn't add the sound twice.
  if (!muted && isShowing() && _silent) detach(addSound(*std::exchange(_silent, std::nullopt)));
  emit changed();
}

qreal TrailerPlayback::progress() const {
  return _engine && _engine->duration() > 0 ? position() / _engine->duration() : 0;
}

QCoro::Task<> TrailerPlayback::findStream(QString watchAddress, double start) {
  const auto wanted = _turn.now();
  const bool insists = _role == Role::Feature;
  for (const bool refresh : {false, true}) {
    const TrailerStreams streams = co_await YouTubeResolver::candidates(watchAddress, refresh);
    if (!wanted()) co_return;
    // A length of -1 takes the whole list. With three candidates a Feature makes up to three
    // attempts in each round, a Backdrop one in all.
    for (const TrailerStream& stream : streams.mid(0, insists ? -1 : 1)) {
      const bool hasBegun = co_await tryStream(stream, start);
      if (!wanted()) co_return;
      if (hasBegun) co_return setState(State::Showing);
    }
    if (!insists) break;
  }
  setState(State::Failed);
  release();
}

QCoro::Task<bool> TrailerPlayback::tryStream(TrailerStream stream, double start) {
  const auto wanted = _turn.now();
  // Fixed before the wait, so _silent matches what was requested even if setMuted() is called
  // meanwhile.
  const bool muted = _muted;
  // emplace() replaces the transport of the stream tried before, along with its server.
  const auto playable = co_await _transport.emplace().playable(stream, muted);
  if (!wanted() || !playable) co_return false;

  if (!_engine) makeEngine();
  _silent = muted && stream.audio ? std::optional(stream) : std::nullopt;
  // The engine is reused between candidates and keeps its options, so headers and sound of the
  // last one must be cleared.
  _engine->command({"change-list", "http-header-fields", "clr", ""});
  for (const auto& [name, value] : stream.video.headers)
    _engine->command({"change-list", "http-header-fields", "append", name + ": " + value});
  _engine->command({"change-list", "audio-files", "clr", ""});
  if (!playable->audio.isEmpty())
    _engine->command({"change-list", "audio-files", "append", playable->audio});
  // Renewed before open(), so a result of the previous candidate can't count for this one. The
  // first change of position means success; a load failure, release() or 12 seconds without either
  // mean false.
  _begun = {};
  _engine->open({.url = playable->video,
                 .start = start > 0 ? std::optional(start) : std::nullopt,
                 .line = LineClaim{.account = {u"video site"_qs}, .use = LineUse::Preview}});
  co_return (co_await withTimeout(_begun, startLimit)).value_or(false);
}

QCoro::Task<> TrailerPlayback::addSound(TrailerStream stream) {
  const auto wanted = _turn.now();
  const auto playable = co_await _transport->playable(stream, /*muted=*/false);
  if (wanted() && playable) _engine->command({"audio-add", playable->audio});
}

void TrailerPlayback::makeEngine() {
  _engine = EnginePlayer::create({.cacheBytes = 16 << 20});
  _engine->set("loop-file", _role == Role::Backdrop ? "inf" : "no");
  applyVolume();
  connect(engine(), &EnginePlayer::positionChanged, this, [this] {
    _begun.resolve(true);
    emit progressChanged();
  });
  connect(engine(), &EnginePlayer::loadFailed, this, [this] { _begun.resolve(false); });
  connect(engine(), &EnginePlayer::playingChanged, this, &TrailerPlayback::changed);
  connect(engine(), &EnginePlayer::completedChanged, this, [this](bool completed) {
    if (completed && isShowing()) emit ended();
  });
  emit engineChanged();
}

void TrailerPlayback::release() {
  _begun.resolve(false);
  if (const auto engine = std::exchange(_engine, nullptr)) {
    // Disconnected first, so a late signal can't resolve _begun for a later stream.
    engine->disconnect(this);
    SafePlayer::dispose(engine);
    emit engineChanged();
  }
  _transport.reset();
}

void TrailerPlayback::setState(State state) {
  const bool wasShowing = isShowing();
  _state = state;
  // Reports only entering and leaving Showing; Starting to Failed, for instance, changes nothing
  // there.
  if (wasShowing != isShowing()) PlaybackPresence::get().videoInScreen(isShowing());
  emit changed();
}

void TrailerPlayback::applyVolume() {
  if (_engine) _engine->setVolume(_muted ? 0 : _role == Role::Backdrop ? 70 : 100);
}
