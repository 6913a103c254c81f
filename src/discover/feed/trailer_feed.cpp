/*
 * Plays the pool's trailers one after another in a ring. Every change of film goes through
 * moveTo(), which stops the player, settles the new place and starts play() if the page is
 * visible. Answers that come late are recognised by two turns: `_playing` for the current attempt
 * to play, `_life` for the open page.
 */
#include "discover/feed/trailer_feed.h"

#include "cards/open_title.h"
#include "discover/feed/trailer_pool.h"
#include "store/store.h"
#include "ui/pages/page.h"

void TrailerFeed::componentComplete() {
  Page* page = Page::of(this);
  _visibility.watch(page);
  connect(&_visibility, &PlaybackVisibility::visibleChanged, this, &TrailerFeed::follow);
  connect(page, &Page::closed, this, [this] {
    _life.end();
    follow(false);
  });
  connect(&Store::get(), &Store::favoritesChanged, this, &TrailerFeed::favoriteChanged);
  connect(this, &TrailerFeed::changed, this, &TrailerFeed::favoriteChanged);
  connect(&_playback, &TrailerPlayback::ended, this, [this] {
    // Moving on stops the player, so it waits until the player's own signal is over. The turn is
    // taken now: if the user steps meanwhile, this does nothing.
    later([this, wanted = _playing.now()] {
      if (wanted()) next();
    });
  });
  connect(&_playback, &TrailerPlayback::changed, this, [this] {
    if (!_playback.hasFailed()) return;
    later([this, wanted = _playing.now()] {
      if (wanted()) dropFilm();
    });
  });

  whenDone(TrailerPool::films(), [this, isOpen = _life.now()](const Cards& films) {
    if (!isOpen()) return;
    _films = films;
    _isLoaded = true;
    moveTo(0);
  });
}

void TrailerFeed::step(int direction) {
  _direction = direction;
  moveTo(_place + direction);
}

void TrailerFeed::dropFilm() {
  _films.removeAt(_place);
  // After the removal the next film already sits at `_place`. With place 2 of 5 dropped, going
  // forward stays at 2 and going back moves to 1.
  moveTo(_direction > 0 ? _place : _place - 1);
}

void TrailerFeed::moveTo(qsizetype place) {
  _playing.end();
  _playback.stop();
  _stoppedAt = 0;
  // Adding the size wraps both ways: with 5 films, -1 becomes 4 and 5 becomes 0. An empty list
  // must not reach the remainder.
  _place = hasFilm() ? (place + _films.size()) % _films.size() : 0;
  emit changed();
  if (_visibility.isVisible()) detach(play());
}

QCoro::Task<> TrailerFeed::play() {
  if (!hasFilm()) co_return;
  const auto wanted = _playing.next();
  const QString address = co_await TrailerPool::trailerOf(film());
  if (!wanted()) co_return;
  if (address.isEmpty()) co_return dropFilm();
  _playback.play(address, _stoppedAt);
  detach(TrailerPool::prepare(_films.at((_place + 1) % _films.size()).item));
}

void TrailerFeed::follow(bool visible) {
  if (visible) return detach(play());
  _playing.end();
  // The position has to be read before stop(). If nothing is showing, the earlier one stays for
  // the next play().
  if (_playback.isShowing()) _stoppedAt = _playback.position();
  _playback.stop();
}

void TrailerFeed::openFilm() {
  if (hasFilm()) detach(openTitle(TitleRequest::of(_films.at(_place))));
}

bool TrailerFeed::isFavorite() const {
  return hasFilm() && Store::get().favorites().contains(film());
}

void TrailerFeed::toggleFavorite() {
  if (hasFilm()) Store::get().favorites().toggle(film());
}
