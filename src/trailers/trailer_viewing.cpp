/*
 * Opens the trailer page and runs its playback: once QML has set the address, the page's
 * visibility starts and stops the player.
 */
#include "trailers/trailer_viewing.h"

#include "ui/pages/pages.h"

void addTrailerPages(Pages& pages) { pages.add("trailer", "Tavlo.Trailers", "TrailerScreen"); }

void openTrailer(const QString& watchAddress, const QString& backdrop) {
  Pages::get().push("trailer", {{"watchAddress", watchAddress}, {"backdrop", backdrop}});
}

void TrailerViewing::componentComplete() {
  Page* page = Page::of(this);
  _visibility.watch(page);
  connect(&_visibility, &PlaybackVisibility::visibleChanged, this, &TrailerViewing::follow);
  // Queued, so that the page closes only after the player has finished emitting `ended`.
  connect(
      &_playback, &TrailerPlayback::ended, page, [page] { page->close(); }, Qt::QueuedConnection);
  connect(page, &Page::closed, &_playback, &TrailerPlayback::stop);
  _playback.play(_watchAddress);
}

void TrailerViewing::follow(bool visible) {
  if (visible) return _playback.play(_watchAddress, _stoppedAt);
  // A trailer hidden again before it shows keeps the earlier position, so a second interruption
  // doesn't lose the place.
  if (_playback.isShowing()) _stoppedAt = _playback.position();
  _playback.stop();
}
