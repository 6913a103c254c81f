/*
 * Decides what follows when a title has finished, and runs the card that offers it. onFinished()
 * chooses between the next episode, a second film, the film's own card and going on live; show()
 * swaps the card, and countDown() may start what follows by itself. Lookups take a turn from
 * `_offer`, which a seek ends, so that a late answer puts no card over a picture that plays again.
 * StillWatching is told about signs of a viewer, and is asked before an episode starts unprompted.
 */
#include "player/ending/end_cards.h"

#include "playback/playback.h"
#include "player/controls/player_controls.h"
#include "player/ending/playback_ending.h"
#include "player/ending/still_watching.h"
#include "store/store.h"
#include "ui/focus/key_filter.h"

EndCards::EndCards(Playback& playback, PlaybackEnding& ending, PlayerControls& controls)
    : _playback(playback), _ending(ending), _controls(controls), _film(playback.request()) {
  connect(&playback, &Playback::finished, this, &EndCards::onFinished);
  // Only the ticking stops. `_countdown` keeps its number, and runCountdown() goes on from there
  // on `restored`.
  connect(&playback, &Playback::suspended, this, [this] { _tick.stop(); });
  connect(&playback, &Playback::restored, this, &EndCards::runCountdown);
  connect(&playback, &Playback::sought, this, [this] { _offer.end(); });
  connect(&playback, &Playback::failureShown, this, [this] {
    if (_card != Bedtime) show(None);
  });
}

void EndCards::start() {
  const PlayRequest& request = _playback.request();
  if (!request.item || request.isLive()) return;
  // An episode that started by itself is no sign of a viewer; any other start counts as a touch at
  // its start second.
  if (request.origin == u"autonext")
    StillWatching::get().startedByItself(*request.item);
  else
    StillWatching::get().touched(request, request.startSeconds);
  connect(&KeyFilter::get(), &KeyFilter::keyComing, this, &EndCards::someoneThere);
  connect(&KeyFilter::get(), &KeyFilter::pointerActed, this, &EndCards::someoneThere);
}

// The keys that answer the question must not wipe out what it is about.
void EndCards::someoneThere() {
  if (_card == AskIfWatching || !_playback.isAccepted()) return;
  const PlayRequest& request = _playback.request();
  StillWatching::get().touched(request, _playback.hasPictureStarted() ? _playback.second()
                                                                      : request.startSeconds);
}

void EndCards::onFinished() {
  if (isUp()) return; // a window that returns from hiding plays the end once more
  const PlayRequest& request = _playback.request();
  if (request.queue || request.is(MediaKind::series)) {
    detach(offerNext());
  } else if (request.then && !std::exchange(_secondFilmOffered, true)) {
    show(DoubleFeature);
    countDown([this] { startSecondFilm(); });
  } else if (request.is(MediaKind::vod)) {
    showFilmDone();
  } else if (_playback.hasCaughtUp()) {
    detach(goOnLive());
  } else {
    emit nothingFollows();
  }
}

QCoro::Task<> EndCards::goOnLive() {
  const auto wanted = _offer.next();
  const bool isReplaced = co_await _ending.goOnLive();
  // Stays silent when a seek has ended the turn during the wait, or when something else has taken
  // the title's place.
  if (wanted() && !isReplaced) emit nothingFollows();
}

// Episodes.

QCoro::Task<> EndCards::offerNext() {
  if (kidsStopHere()) co_return;
  const auto wanted = _offer.next();
  const SeriesOutlook outlook = co_await _ending.resolveNext();
  // A playback that is not accepted although it is visible gets no card. One that is hidden still
  // does, and its countdown waits until it is restored.
  const bool isLeaving = !_playback.isAccepted() && _playback.visibility().isVisible();
  if (!wanted() || isLeaving || isUp()) co_return;
  // Without a next episode, only a known last one brings up the closing card; otherwise the viewer
  // just gets the controls.
  if (!outlook.next) co_return outlook.isLast ? showSeriesDone() : _controls.wake();

  show(Next);
  // Without autoplay the card stays up with no countdown and waits for a button.
  if (Store::get().settings().get(setting::autoplayNext))
    countDown([this] { StillWatching::get().shouldAsk() ? show(AskIfWatching) : moveOn(false); });
}

void EndCards::moveOn(bool byUser) {
  stopCountdown();
  if (!kidsStopHere()) _ending.playNext(byUser);
}

void EndCards::cancelNext() {
  show(None);
  _controls.wake();
}

void EndCards::keepGoing() {
  StillWatching::get().touched(_playback.request(), _playback.second());
  // Taken down before moveOn(), which may put up Bedtime; the other way round that card would
  // vanish at once.
  show(None);
  moveOn(true);
}

void EndCards::backToWhereAsleep() {
  const StillWatching& watch = StillWatching::get();
  if (watch.backToTouch()) detach(_ending.goBack(*watch.backToTouch(), watch.slept()));
}

bool EndCards::kidsStopHere() {
  Store& store = Store::get();
  if (!store.profiles().currentIsKids() || !_playback.request().is(MediaKind::series)) return false;
  _playback.countEpisode();
  if (!store.screenTime().episodesReached()) return false;
  _playback.setPlaying(false, u"bedtime"_qs);
  show(Bedtime);
  return true;
}

void EndCards::showSeriesDone() {
  // Filled before show(), because `seriesWrap` is announced by cardChanged and is read again then.
  _seriesWrap = SeriesWrap::of(_playback.request().title, Store::get().diary().entries());
  show(SeriesDone);
}

// Films.

void EndCards::showFilmDone() {
  show(FilmDone);
  detach(_film.loadIdeas());
}

// From its page, which chooses the version and minds the age limit.
void EndCards::startSecondFilm() {
  // Does nothing once another card has replaced the offer.
  if (_card != DoubleFeature) return;
  TitleRequest second = TitleRequest::of(*_playback.request().then);
  second.autoplay = true;
  show(None);
  emit titleChosen(second);
}

void EndCards::watchAgain() {
  show(None);
  _playback.seekTo(0);
  _playback.setPlaying(true);
}

void EndCards::openIdea(const QVariant& card) {
  emit titleChosen(TitleRequest::of(card.value<TitleCard>().group));
}

// The card and its countdown.

void EndCards::show(Card card) {
  // Comes before the comparison, so that showing the same card again still ends its countdown.
  stopCountdown();
  if (std::exchange(_card, card) == card) return;
  _controls.setCovered(isUp());
  emit cardChanged();
}

void EndCards::countDown(std::function<void()> atZero) {
  _countdown = countdownStart();
  _atZero = std::move(atZero);
  emit countdownChanged();
  runCountdown();
}

void EndCards::runCountdown() {
  if (_countdown == 0 || !_playback.isAccepted()) return;
  _tick.every(1s, [this] {
    // The tenth tick finds 1 and acts, so 0 is never counted down to on screen. The actions passed
    // in stop the ticking themselves, through show() or moveOn().
    if (_countdown == 1) return _atZero();
    --_countdown;
    emit countdownChanged();
  });
}

void EndCards::stopCountdown() {
  _tick.stop();
  if (std::exchange(_countdown, 0) != 0) emit countdownChanged();
}

QString EndCards::nextName() const {
  // A second film named in the request goes before a known next episode.
  if (const auto& second = _playback.request().then) return second->item.cardTitle();
  const auto next = _ending.knownNext();
  return next ? EpisodeItem::prettyTitle(next->item.name) : QString();
}

QString EndCards::nextCover() const {
  if (const auto& second = _playback.request().then) return second->item.cover;
  const auto next = _ending.knownNext();
  return next ? next->item.cover : QString();
}

bool EndCards::canGoBackToTouch() { return StillWatching::get().backToTouch().has_value(); }

int EndCards::episodeLimit() { return Store::get().screenTime().episodeLimit(); }
