#pragma once

// For tests that have a player on screen. They freeze the `Clock`, so that controls hide and zaps
// commit when the test says so, and let it run only while they wait for a stream.

#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "playback/open_player.h"
#include "player/player.h"
#include "store/store.h"
#include "support/waits.h"
#include "ui/pages/pages.h"

/// Waits while the frozen clock runs at `pace` times the engine's time.
[[nodiscard]] inline bool runUntil(const std::function<bool()>& condition, int pace = 1) {
  QTimer ticks;
  ticks.callOnTimeout([pace] { Clock::advance(pace * 20ms); });
  ticks.start(20ms);
  return waitUntil(condition, 90s);
}

inline Player* openedPlayer() {
  const Page* page = Pages::get().find(u"player"_qs);
  return page ? page->findChild<Player*>() : nullptr;
}

/// The title on screen. Throws when no player is open.
inline Playback& onScreen() {
  if (!openedPlayer()) throw std::runtime_error("no player is open");
  return *openedPlayer()->session()->playback();
}

/// What the engine itself says.
inline QString engineValue(const QString& property) {
  return wait(onScreen().engine()->read(property));
}

/// Waits until the title plays, or the one of that name does, and then lets the controls go.
[[nodiscard]] inline bool startsPlaying(const QString& title = {}) {
  const bool plays = runUntil([&] {
    return (title.isEmpty() || onScreen().request().title == title) && onScreen().isOpened() &&
           !onScreen().isBuffering();
  });
  Clock::advance(4s);
  return plays;
}

inline Catalog currentCatalog() { return Catalog(*Store::get().sources().current()); }

/// The titles of the current source's first category of that kind.
inline QList<MediaItem> firstCategory(MediaKind kind) {
  const auto categories = wait(currentCatalog().categories(kind));
  return *wait(currentCatalog().streams(kind, Audience::unrestricted(), categories->first().id));
}

/// A film that the stored catalog shows to whoever is watching, once it has come.
inline MediaItem shownFilm() {
  Cards films;
  std::ignore = waitUntil([&] {
    const QString source = Store::get().sources().currentId();
    films = wait(CatalogDb::page(source, MediaKind::vod, Audience::current(), {})).valueOr({});
    return !films.isEmpty();
  });
  return films.value(0).item;
}

/// What a screen would open this film or channel with.
inline PlayRequest requestToPlay(const MediaItem& item, int startSeconds = 0) {
  PlayRequest request = wait(playRequestFor(currentCatalog().source(), item));
  request.title = item.kind == MediaKind::live ? item.name : item.cardTitle();
  request.startSeconds = startSeconds;
  return request;
}
