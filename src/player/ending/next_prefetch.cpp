/*
 * Fetches the next episode's file through the relay after the playing title has been fully saved.
 * fullySaved() waits 45 seconds, then begin() checks the network, other streams and the free room
 * before it starts the relay, and watchOthers() gives way when somebody else streams. stop() ends
 * the round, and the coroutines compare theirs after waiting before they act. `_starting` and
 * `_url` mark a round as taken, so that a second one does not start beside it.
 */
#include "player/ending/next_prefetch.h"

#include "base/system_info.h"
#include "diagnostics/telemetry.h"
#include "playback/ahead/preload.h"
#include "playback/opening/connection_guard.h"
#include "playback/playback.h"
#include "player/ending/next_episode.h"
#include "relay/no_pause.h"
#include "relay/read_ahead.h"
#include "relay/relay.h"
#include "store/store.h"

namespace {

void reportPrefetch(const Json& facts) { Telemetry::event(u"prefetch"_qs, facts); }
void reportSkip(const char* why) { reportPrefetch({{"phase", "skip"}, {"why", why}}); }

QCoro::Task<bool> othersWatch(std::optional<Source> source, bool ownOpen) {
  // An unknown answer counts as nobody watching.
  co_return (co_await ConnectionGuard::othersStreaming(source, ownOpen)).value_or(false);
}

/// Empty unless that is a provider's file. A portal's addresses are made when they are played.
QCoro::Task<QString> nextFileAfter(PlayRequest playing) {
  const auto source = playing.source();
  if (!source || source->linksWorkOnce()) co_return QString();
  const auto outlook = co_await lookUpNext(playing);
  const QString url = outlook && outlook->next ? outlook->next->url : QString();
  co_return PreloadPlan::isFile(url) ? url : QString();
}

} // namespace

NextPrefetch::NextPrefetch(Playback& playback) : _playback(playback) {
  connect(&playback, &Playback::fullySaved, this, &NextPrefetch::fullySaved);
  connect(&playback, &Playback::candidateOpening, this, &NextPrefetch::stop);
  connect(&playback, &Playback::sought, this, &NextPrefetch::stop);
  connect(&playback, &Playback::suspended, this, &NextPrefetch::stop);
  connect(&playback, &Playback::failureShown, this, &NextPrefetch::stop);
}

void NextPrefetch::stop() {
  // Ended first, so that a begin() or watchOthers() still waiting does nothing when it wakes.
  _round.end();
  _timer.stop();
  _starting = false;
  if (_url.isEmpty()) return;
  Relay& relay = Relay::get();
  // The relay may have moved on to another file, which must not be stopped from here.
  if (relay.current() == _url) relay.stop();
  reportPrefetch({{"phase", "stop"}, {"mb", relay.stored(std::exchange(_url, {})).bytes() / MiB}});
}

qint64 NextPrefetch::maxBytesFor(std::optional<qint64> free, qint64 wanted) {
  // With a guess of 2 GB and a title budget of 8 GB, a wish for 5 gives 5, a wish for 12 gives 8,
  // and a wish for 1 gives 2.
  return std::max(ReadAhead::guessBudget(free), std::min(wanted, ReadAhead::titleBudget(free)));
}

bool NextPrefetch::mayRun() const {
  return _playback.isAccepted() && _playback.usesRelay() && Preload::isAllowed();
}

void NextPrefetch::fullySaved() {
  if (_starting || !_url.isEmpty() || !mayRun()) return;
  _starting = true;
  _timer.once(45s, [this] {
    whenDone(begin(), [this, wanted = _round.now()](Nothing) {
      // After a stop() a new round may already be starting, and an old one that finishes late must
      // not clear its mark.
      if (wanted()) _starting = false;
    });
  });
}

QCoro::Task<> NextPrefetch::begin() {
  // Asks for the permission again too, as it may have changed during a wait.
  const auto goesOn = [this, wanted = _round.now()] { return wanted() && mayRun(); };
  if (!goesOn()) co_return;
  if (SystemInfo::isMetered().value_or(false)) co_return reportSkip("metered");
  const bool others = co_await othersWatch(_playback.request().source(), false);
  if (!goesOn()) co_return;
  if (others) co_return reportSkip("others");

  const QString url = co_await nextFileAfter(_playback.request());
  const auto free = co_await ReadAhead::freeBytes();
  if (!goesOn() || url.isEmpty()) co_return;
  const qint64 wanted = wantedBytes();
  const qint64 most = maxBytesFor(free, wanted);
  if (most < StoredTitle::leastBytes) co_return reportSkip("room");

  QSet<QString> keep{_playback.request().url};
  for (const PreloadTarget& target : Preload::get().ranked()) keep << target.url;
  // Set before the wait, so that a stop() in the meantime knows which file to stop.
  _url = url;
  const auto sameRound = _round.now();
  const bool started = co_await Relay::get().start(url, keep, most);
  // The round's end has already cleared `_url`, and by now it may belong to a newer round; so it
  // is left alone here.
  if (!sameRound()) co_return;
  if (!started) co_return _url.clear();
  Json facts{{"phase", "start"}, {"max_mb", most / MiB}};
  if (wanted > 0) facts["want_mb"] = wanted / MiB;
  reportPrefetch(facts);
  watchIn(10s);
}

/// Five minutes at least.
qint64 NextPrefetch::wantedBytes() const {
  const auto memory = NoPauseMemory::stored();
  const PlayRequest& playing = _playback.request();
  const auto series = memory.seriesOf(playing.sourceId, playing.seriesId());
  // A series with no remembered rate borrows that of the title now playing.
  const double rate = series.rate > 0 ? series.rate : _playback.pace().rate;
  const double speed = memory.speedOf(playing.sourceId);
  // A rate of 1,000,000 bytes a second asks for at least 300,000,000 bytes, however small the lead
  // is.
  return std::max(NoPause::leadBytes(rate, series.seconds, speed), qRound64(rate * 300));
}

void NextPrefetch::watchIn(Millis span) {
  _timer.once(span, [this] { detach(watchOthers()); });
}

QCoro::Task<> NextPrefetch::watchOthers() {
  // The watch ends here without arming itself again. `_url` stays set, so no new round begins
  // before a stop().
  if (Relay::get().current() != _url) co_return;
  const auto wanted = _round.now();
  // Unlike the check in begin(), this one runs after the relay was started for this file, hence
  // the `true`.
  const bool others = co_await othersWatch(_playback.request().source(), true);
  if (!wanted()) co_return;
  // The first look comes after 10 seconds, the later ones 120 seconds apart.
  if (!others) co_return watchIn(120s);
  reportSkip("others");
  stop();
}
