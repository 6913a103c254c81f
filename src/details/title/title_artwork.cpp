/*
 * Gathers a title's logo, poster, backdrop and tint from lookups that finish in no fixed order,
 * and emits `changed` as each arrives. Results that come after `close` are dropped.
 */
#include "details/title/title_artwork.h"

#include "backdrop/ambient.h"
#include "metadata/artwork_lookup.h"
#include "metadata/poster_colors.h"
#include "metadata/tmdb.h"
#include "store/store.h"
#include "ui/theme/palette.h"
#include "ui/theme/perf.h"

void TitleArtwork::open(const MediaItem& title, bool lendsAccent) {
  if (Tmdb::isAvailable()) {
    // The timers only mark how long a picture may still come; when one runs out, the signal makes
    // QML read `awaitsLogo` and `lacksBackdrop` again.
    _logoWait.once(500ms, [this] { emit changed(); });
    _backdropWait.once(1500ms, [this] { emit changed(); });
    detach(loadBackdrop(title));
  }
  detach(loadTint(title.cover, lendsAccent));
  emit changed();
}

void TitleArtwork::show(const TmdbDetail& detail) {
  _logoWait.stop();
  _logo = detail.logo;
  _poster = detail.poster;
  // The artwork lookup's backdrop has precedence whichever comes first: it overwrites, while this
  // one only fills a gap.
  if (_backdrop.isEmpty()) _backdrop = detail.backdrop;
  emit changed();
}

void TitleArtwork::close() {
  _life.end();
  // The flag is cleared with the pop, so closing again, as the destructor does, takes back no one
  // else's accent.
  if (std::exchange(_hasLentAccent, false)) AmbientAccent::pop();
}

QCoro::Task<> TitleArtwork::loadBackdrop(MediaItem title) {
  const auto alive = _life.now();
  const ArtworkResult found = co_await Artwork::forItem(title);
  if (!alive()) co_return;
  _backdropWait.stop();
  if (!found.backdrop.isEmpty()) _backdrop = found.backdrop;
  emit changed();
}

QCoro::Task<> TitleArtwork::loadTint(QString cover, bool lendsAccent) {
  const auto alive = _life.now();
  const auto color = co_await DominantColor::of(cover);
  if (!alive() || !color) co_return;
  _tint = *color;
  if (lendsAccent) Ambient::set(color);
  _hasLentAccent =
      lendsAccent && !Perf::reduced() && Store::get().settings().get(setting::ambientAccent);
  if (_hasLentAccent) AmbientAccent::push(_tint);
  emit changed();
}
