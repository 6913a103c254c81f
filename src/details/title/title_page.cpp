/*
 * Drives what film and series pages share, from the moment QML has set the item until the page
 * closes. Completion copies the current source, opens the artwork, lets the subclass open and then
 * fetches the database's detail, which feeds artwork, facts and rails in turn. Playing goes
 * through `launch`, which passes the age gate before it asks for a stream. Two turns, one for the
 * page and one for the launch, tell resumed coroutines whether their result is still wanted.
 */
#include "details/title/title_page.h"

#include "ambience/flourishes.h"
#include "artwork/logo_art.h"
#include "cards/open_title.h"
#include "diagnostics/telemetry.h"
#include "metadata/tmdb.h"
#include "playback/open_player.h"
#include "profiles/age_gate.h"
#include "store/store.h"
#include "trailers/trailer_viewing.h"
#include "trailers/youtube_resolver.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/page.h"
#include "ui/theme/palette.h"

void TitlePage::componentComplete() {
  const bool isFilm = _item.kind != MediaKind::series;
  Page* page = Page::of(this);
  // The screen is announced to telemetry while the connection is made; the function that this
  // returns is kept for the closing.
  connect(page, &Page::closed, this,
          [this, leave = Telemetry::pushScreen(isFilm ? "fiche_vod" : "fiche_series")] {
            _life.end();
            _launch.end();
            _prefetchDelay.stop();
            _artwork.close();
            leave();
          });
  _visibility.watch(page);
  connect(&_visibility, &PlaybackVisibility::visibleChanged, this, &TitlePage::prefetchTrailer);
  connect(&_facts, &TitleFacts::changed, this, &TitlePage::prefetchTrailer);
  connect(&_facts, &TitleFacts::changed, this, &TitlePage::changed);
  connect(&Store::get(), &Store::changed, this, [this] {
    if (isOtherSource(sourceId())) return; // it is visited from here, and left before we are seen
    refresh();
    emit changed();
  });

  // The source is copied before `open`, which relies on it, and stays the page's own when another
  // becomes current.
  if (const Source* current = Store::get().sources().current()) _source = *current;
  _artwork.open(_item, /*lendsAccent=*/isFilm);
  open();
  detach(loadDetail());
  emit changed();
}

void TitlePage::setItem(const QVariant& item) {
  _item = item.value<MediaItem>();
  emit itemChanged();
}

void TitlePage::toggleFavorite() { Store::get().favorites().toggle(_item, sourceId()); }

void TitlePage::showTrailer() { openTrailerAt(trailerAddress()); }

bool TitlePage::isFavorite() const { return Store::get().favorites().contains(_item, sourceId()); }

QString TitlePage::trailerAddress() const {
  return YouTubeResolver::isAvailable() ? YouTubeResolver::watchAddress(_facts.trailer())
                                        : QString();
}

void TitlePage::openTrailerAt(const QString& watchAddress) const {
  openTrailer(watchAddress, _artwork.backdrop().isEmpty() ? _item.cover : _artwork.backdrop());
}

QCoro::Task<> TitlePage::launch(std::function<QCoro::Task<PlayRequest>()> ask, Millis limit,
                                QString failure) {
  const auto wanted = _launch.next();
  if (!_source || !co_await passesAgeGate() || !wanted()) co_return;

  // Only a portal takes its time: for the others no spinner flashes up.
  auto asking = withTimeout(ask(), limit);
  std::optional<BusyDialog> spinner;
  if (!asking.isReady()) spinner.emplace();
  const auto request = co_await std::move(asking);
  if (!wanted() || (spinner && spinner->wasDismissed())) co_return;
  spinner.reset();
  // Running out of time and getting an answer without a stream end in the same message.
  if (!request || !request->hasStream()) co_return showToast(failure);
  ColorBloom::run(C::accent(), [request] { detach(openPlayer(*request)); });
}

QCoro::Task<bool> TitlePage::passesAgeGate() {
  // This joins the launch's turn instead of starting one, which would make the waiting `launch`
  // give up.
  const auto wanted = _launch.now();
  // Title and source are copied, so that the question after the wait concerns the same title as
  // the one before.
  const MediaItem title = _item;
  const QString source = sourceId();
  const QString certification = co_await AgeGate::certificationOf(title, _facts.detail().cert);
  co_return wanted() && co_await AgeGate::allow(title, certification, source);
}

QCoro::Task<> TitlePage::loadDetail() {
  const auto isOpen = stillOpen();
  const TmdbDetail detail = co_await Tmdb::matchItem(_item, /*persist=*/true);
  // The logo is loaded before it is shown. That is a second wait, so the page is checked again
  // after it.
  if (isOpen() && !C::isLight() && !detail.logo.isEmpty()) co_await LogoArt::warm(detail.logo);
  if (!isOpen()) co_return;
  // The artwork is told even when the title wasn't found, which ends its wait for a logo at once.
  _artwork.show(detail);
  if (!detail.found) co_return;
  _facts.show(detail);
  takeDetail(detail);
  detach(_rails.show(detail, _item.kind));
}

/// Resolving costs a second of processor time, which a page that is only passed doesn't spend.
void TitlePage::prefetchTrailer() {
  if (!_visibility.isVisible()) return _prefetchDelay.stop();
  if (trailerAddress().isEmpty() || trailerAddress() == _prefetched) return;
  // The address is noted only when the delay has passed, so a page left within 750 ms tries again
  // when it is next visible, while later changes of the facts don't resolve the same trailer
  // twice.
  _prefetchDelay.once(750ms, [this] {
    _prefetched = trailerAddress();
    detach(YouTubeResolver::prefetch(_prefetched, stillOpen()));
  });
}
