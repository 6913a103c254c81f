/*
 * Plays one channel in an engine of its own and turns the engine's signals into the states that
 * the interface shows. A channel passes through expect while its address is looked up, then
 * through open, which builds a fresh engine; after that enter, fail and release move things on.
 * Engine, watchdog and the mark for video on the screen are given up together in release, while
 * the channel outlives a failure and goes only in close.
 */
#include "multiscreen/multiscreen_cell.h"

#include "playback/engine/safe_player.h"
#include "store/playback_presence.h"
#include "ui/texts/i18n.h"

std::function<bool()> MultiscreenCell::expect(const MediaItem& channel) {
  if (!_engine) {
    _channel = channel;
    enter(Opening);
  }
  return _expected.next();
}

void MultiscreenCell::open(const PlayRequest& request, bool audio) {
  // Ends the turn that expect handed out, and with it a takeUp of the previous engine that still
  // waits for its verdict.
  _expected.end();
  release();
  _channel = request.item;
  _account = request.lineAccount();
  _refused = false;
  createEngine();
  setAudio(audio);
  enter(Opening);
  const LineClaim line = request.lineClaim(LineUse::Cell);
  _judge.emplace(line);
  _engine->open({.url = request.link(), .line = line, .takeUp = [this](StreamReport cut) {
                   return takeUp(cut);
                 }});
}

void MultiscreenCell::createEngine() {
  _engine = EnginePlayer::create({.cacheBytes = 32 << 20, .logLevel = "error"});
  _engine->set("demuxer-max-back-bytes", "0");
  _engine->set("cache-on-disk", "no");
  _engine->set("sid", "no");
  _engine->set("stream-lavf-o", "reconnect=1,reconnect_streamed=1,reconnect_delay_max=15");
  // This also keeps the pre-buffering and the screensaver away.
  PlaybackPresence::get().videoInScreen(true);

  const EnginePlayer* engine = _engine.get();
  connect(engine, &EnginePlayer::logged, this, [this](const EngineLogLine& line) {
    // loadFailed is told no reason, so a 403 seen in the log is kept here until it asks.
    _refused = _refused || line.text.contains(u"HTTP error 403");
  });
  // Each move of the position winds the watchdog up again in enter, so only a stream that stands
  // still for the whole of `patience` fails.
  connect(engine, &EnginePlayer::positionChanged, this, [this] { enter(Playing); });
  connect(engine, &EnginePlayer::gaveWay, this, [this] { fail(NoLine); });
  connect(engine, &EnginePlayer::loadFailed, this, &MultiscreenCell::loadFailed);
  connect(engine, &EnginePlayer::completedChanged, this, [this](bool completed) {
    if (completed)
      fail(isTryBesideOthers() && StreamJudge::isClip(_engine->position()) ? NoLine : Failed);
  });
}

QCoro::Task<std::optional<Millis>> MultiscreenCell::takeUp(StreamReport cut) {
  const auto wanted = _expected.now();
  cut.isLive = true;
  const auto verdict = co_await _judge->judge(cut);
  if (!wanted()) co_return std::nullopt;
  if (verdict.goesOn()) co_return verdict.rest;
  fail(NoLine);
  co_return std::nullopt;
}

void MultiscreenCell::loadFailed() {
  // The reason is worked out before fail runs, since fail gives up the engine that
  // isTryBesideOthers reads.
  const bool isBlocked = !_engine->blockers().isEmpty();
  const bool isLimitKnown = ProviderLines::get().limit(_account).origin != LineLimit::Unknown;
  if (isBlocked && !isLimitKnown) return fail(Unsure);
  fail(isBlocked || _refused || isTryBesideOthers() ? NoLine : Failed);
}

/// To find out whether there is another line. Then a failure tells that there is none, whatever the
/// provider has answered.
bool MultiscreenCell::isTryBesideOthers() const {
  const ProviderLines& lines = ProviderLines::get();
  // An engine that isn't idle counts for one holder itself: with two holders 2 > 1 means another
  // one is there, with one holder 1 > 1 means there is none.
  const int own = _engine->isIdle() ? 0 : 1;
  return lines.limit(_account).origin != LineLimit::Known && lines.holders(_account).size() > own;
}

void MultiscreenCell::close() {
  _expected.end();
  release();
  _channel.reset();
  enter(Empty);
}

void MultiscreenCell::setAudio(bool on) {
  if (_engine) _engine->setVolume(on ? 100 : 0);
}

void MultiscreenCell::enter(State state) {
  // expect enters Opening without an engine, so the lookup of an address isn't timed.
  if (_engine) _watchdog.once(patience, [this] { fail(Failed); });
  // Only Playing after Playing is silent, as it comes with every position. Opening after Opening
  // is announced, because open has put in another engine.
  if (std::exchange(_state, state) != Playing || state != Playing) emit changed();
}

void MultiscreenCell::fail(State why) {
  release();
  enter(why);
}

void MultiscreenCell::release() {
  _watchdog.stop();
  // Makes a second release harmless, and keeps each videoInScreen(false) paired with the true from
  // createEngine.
  if (!_engine) return;
  // Comes before the disposal, so that no late signal of the old engine changes the state of this
  // cell.
  _engine->disconnect(this);
  SafePlayer::dispose(std::exchange(_engine, nullptr));
  PlaybackPresence::get().videoInScreen(false);
}

QString MultiscreenCell::trouble() const {
  if (_state == NoLine)
    return I18n::l("Toutes les connexions de ton abonnement sont prises.",
                   "All connections of your subscription are in use.");
  if (_state == Unsure)
    return I18n::l("Ton fournisseur ne dit pas combien de chaînes il permet à la fois.",
                   "Your provider doesn't say how many channels it allows at once.");
  if (_state == Failed)
    return I18n::l("Chaîne indisponible pour le moment.", "This channel is unavailable right now.");
  return {};
}
