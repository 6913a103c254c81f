/*
 * Runs a film's page, from loading what is known of it to playing, downloading or sending it.
 * Opening connects the signals and then starts separate tasks for the info, the versions and the
 * rating, each of which updates its part when it is ready. The version chosen in _versions is what
 * gets played, preloaded, sent or downloaded, while progress and downloads are looked up by the
 * card's own item. After a wait, the tasks that go on to change the page first ask whether it is
 * still open.
 */
#include "details/film/film_page.h"

#include "ambience/flourishes.h"
#include "backend/backend.h"
#include "base/endpoints.h"
#include "cards/open_title.h"
#include "catalog/catalog.h"
#include "catalog/provider_info.h"
#include "details/film/better_copy.h"
#include "downloads/downloads.h"
#include "downloads/offline.h"
#include "downloads/views/download_offer.h"
#include "lists/add_to_list.h"
#include "media/quality.h"
#include "playback/state/watch_progress.h"
#include "player/controls/time_texts.h"
#include "rooms/room_dialogs.h"
#include "store/store.h"
#include "taste/friends/recommend_sheet.h"
#include "taste/taste_profile.h"
#include "trailers/youtube_resolver.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/pages/pages.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"
#include "ui/theme/perf.h"

void FilmPage::open() {
  // These three signals tell of changes in what armAutoTrailer checks, so each of them makes it
  // decide anew.
  connect(&visibility(), &PlaybackVisibility::visibleChanged, this, &FilmPage::armAutoTrailer);
  connect(Page::of(this), &Page::coveredChanged, this, &FilmPage::armAutoTrailer);
  connect(Page::of(this), &Page::closed, this, &FilmPage::armAutoTrailer);
  connect(rails(), &TitleRails::similarFound, this, [this](const auto& similar) {
    // The runtime is passed as known at this moment. At 0 a second film is still found, only
    // without a total length.
    detach(_doubleFeature.find(item(), facts()->detail().runtime, similar));
  });
  // The version is read when the 800 ms are over, so the preload goes by the choice that stands
  // then.
  const auto wishSoon = [this] { _preloadWait.once(800ms, [this] { detach(wishPreload()); }); };
  connect(&_versions, &VersionChoice::changed, this, wishSoon);
  connect(&visibility(), &PlaybackVisibility::visibleChanged, this, wishSoon);

  // Comes after the connections, so that a change made while opening is heard. Without variants
  // from the opener the list is empty.
  _versions.open(item(), _variants.value<QList<MediaItem>>());
  detach(loadInfo());
  detach(loadVersions());
  detach(_rating.open(Quality::cleanTitle(item().name)));
  armAutoTrailer();
}

void FilmPage::takeDetail(const TmdbDetail& detail) {
  _versions.setTmdbId(detail.tmdbId);
  _match = TasteProfile::matchPercent(detail.genres);
  emit changed();
}

void FilmPage::refresh() {
  const MediaMeta& meta = facts()->meta();
  // The end is reckoned from where watching would go on: a film of 120 minutes left at 30 ends 90
  // minutes from now.
  const QString end = endClock(Clock::now(), meta.seconds, unfinishedPosition());
  facts()->showExtent({I18n::l("Durée", "Runtime"),
                       end.isEmpty() || meta.duration.isEmpty()
                           ? meta.duration
                           : I18n::l("%1 · fin %2", "%1 · ends %2").arg(meta.duration, end)});
  emit _rating.changed();
}

// What is known of the film

QCoro::Task<> FilmPage::loadInfo() {
  const auto isOpen = stillOpen();
  Json info;
  if (source()) {
    // The stored info fills the page while the provider is asked. If the fresh answer is null, the
    // stored one stands; if both are, showInfo falls back on what the list said of the item.
    info = co_await ProviderInfo::storedFilm(*source(), item().id);
    if (!isOpen()) co_return;
    if (!info.is_null()) showInfo(info);
    const Json fresh = co_await ProviderInfo::freshFilm(*source(), item().id);
    if (!isOpen()) co_return;
    if (!fresh.is_null()) info = fresh;
  }
  showInfo(info);
}

void FilmPage::showInfo(const Json& info) {
  const Json listed = item().raw.toJson();
  _infoLoading = false;
  facts()->showInfo(info.is_null() ? listed : info, MediaMeta::plotOf(listed));
  refresh();
}

QCoro::Task<> FilmPage::loadVersions() {
  if (!source()) co_return;
  const auto isOpen = stillOpen();
  // The wait is bounded, so that a slow provider can't hold up autoplay and the search for a
  // better copy: after 8 seconds both go on with the versions known by then.
  co_await withTimeout(_versions.complete(*source()), 8s);
  if (!isOpen()) co_return;
  // Uses unfinishedPosition, so a film that counts as watched starts from the beginning, even with
  // its credits left. Nothing starts under a page or dialog that covers this one.
  if (_autoplay && !Page::of(this)->isCovered()) playFrom(unfinishedPosition());

  // Not before the versions are known: one of them may be as good.
  const auto copy = co_await findBetterCopy(item(), _versions.all());
  if (!isOpen()) co_return;
  _betterCopy = copy;
  emit changed();
}

QString FilmPage::betterSource() const {
  // Looked up at each reading, so a source removed since then gives an empty name.
  const Source* other = _betterCopy ? Store::get().sources().byId(_betterCopy->sourceId) : nullptr;
  return other ? Store::get().sources().labelOf(*other) : QString();
}

// Playing

int FilmPage::resumePosition() const {
  const auto entry = _versions.resumeEntry();
  if (!entry || entry->positionSeconds <= 5) return 0;
  const int position = int(entry->positionSeconds), length = int(entry->durationSeconds);
  // Without a known length the end can't be judged, and the position is kept.
  return length > 0 && WatchProgress::isTrueEnd(position, length) ? 0 : position;
}

int FilmPage::unfinishedPosition() const {
  const auto entry = _versions.resumeEntry();
  return entry && !entry->isFinished() ? int(entry->positionSeconds) : 0;
}

QString FilmPage::playLabel() const {
  const int position = resumePosition();
  if (position == 0) return I18n::l("Regarder", "Watch");
  const QString resume = I18n::l("Reprendre", "Resume");
  // Under a minute there is no time worth naming. 3725 seconds are cut to 62 minutes and shown
  // without spaces, as 1h02.
  return position < 60 ? resume
                       : resume + u" · "_qs + Format::shortLength(position / 60).remove(u' ');
}

void FilmPage::playFrom(int seconds, const std::optional<VariantGroup>& then) {
  const auto ask = [=, this] {
    // Only a start from the beginning counts towards the profile's taste; resuming the same film
    // would count it again. It is recorded when launch calls this, not when the button is pressed.
    if (seconds == 0) TasteProfile::recordGenres(facts()->detail().genres.mid(0, 3), 2);
    return requestFor(seconds, then);
  };
  detach(launch(ask, 15s,
                I18n::l("Lecture impossible — la source ne répond pas.",
                        "Cannot play — the source is not responding.")));
}

QCoro::Task<PlayRequest> FilmPage::requestFor(int seconds, std::optional<VariantGroup> then) const {
  const MediaItem film = item();
  const QStringList ids = _versions.titleIds();
  const bool hasVersions = _versions.hasChoice();
  const auto stored = offlineRequest(film.id, source()->id, _versions.pickedId());
  // A stored copy is preferred, and the provider is then not asked for an address.
  PlayRequest request = stored ? *stored : co_await playRequestFor(*source(), _versions.selected());
  request.title = film.name;
  request.item = film; // progress belongs to the card, whichever version plays
  request.versionId = _versions.selected().id;
  request.versionName = _versions.selected().rawName();
  request.startSeconds = seconds;
  request.hasVersions = hasVersions;
  request.ids = {ids.begin(), ids.end()};
  request.then = then;
  co_return request;
}

QCoro::Task<> FilmPage::wishPreload() {
  // Fetching a link that works once would use it up before the film is played.
  if (!source() || source()->linksWorkOnce()) co_return;
  if (Downloads::get().isDownloaded(item().id, source()->id)) co_return _preload.drop();
  const auto isOpen = stillOpen();
  const MediaItem version = _versions.selected();
  const auto url = co_await withTimeout(Catalog(*source()).playUrl(version), 8s);
  // Another version may have been chosen during the wait, and this address would then belong to
  // the wrong one.
  if (!isOpen() || !url || version != _versions.selected()) co_return;
  _preload.want({.url = *url,
                 .posSec = resumePosition(),
                 .durSec = _versions.resumeEntry().value_or(WatchEntry()).durationSeconds});
}

// Other actions

void FilmPage::toggleFavorite() {
  // The base class toggles first, so the state read next is the new one, and removing a favourite
  // shows no message.
  TitlePage::toggleFavorite();
  if (isFavorite()) showCheckToast(I18n::l("Ajouté aux favoris", "Added to favorites"));
}

void FilmPage::showMore() {
  // Keeps the download row up to date while the menu is open. The connections are cut when it
  // closes, or each opening would leave two more behind.
  const auto following = {connect(&Downloads::get(), &Downloads::changed, this, refreshMenus),
                          connect(&Downloads::get(), &Downloads::tick, this, refreshMenus)};
  whenDone(openMenu([this] { return moreMenu(); }, stillOpen()),
           [links = QList(following)](Nothing) {
             for (const auto& link : links) disconnect(link);
           });
}

Menu FilmPage::moreMenu() {
  Menu menu{.title = I18n::l("Plus d’options", "More options"), .closeButton = true};
  // At 0 the play button starts from the beginning anyway, so the row would add nothing.
  if (resumePosition() > 0)
    menu.rows.push_back({{.icon = "replay", .text = I18n::l("Recommencer", "Start over")},
                         [this] { playFrom(0); }});
  menu.rows.push_back(addToListRow(item()));
  if (Endpoints::get().hasBackend())
    menu.rows.push_back({{.icon = "cast", .text = I18n::l("Envoyer sur la TV", "Send to the TV")},
                         [this] { detach(sendIfAllowed()); }});
  addRecommendRow(menu.rows, item());
  if (source()) menu.rows.push_back(downloadRow());
  return menu;
}

QCoro::Task<> FilmPage::sendIfAllowed() {
  const auto isOpen = stillOpen();
  if (co_await passesAgeGate() && isOpen()) co_await sendToTv(_versions.selected(), item().name);
}

MenuRow FilmPage::downloadRow() {
  SheetRow look{.code = "download",
                .icon = "download",
                .text = I18n::l("Télécharger", "Download"),
                .stays = true};
  const Download* known = Downloads::get().forId(item().id, source()->id);
  // A failed download is offered again like one never begun. In the other states the row has no
  // action and only tells how things stand, such as 43% for a progress of 0.426.
  if (!known || known->status == DlStatus::failed) return {look, [this] { return download(); }};
  const bool isDone = known->status == DlStatus::done;
  look.icon = isDone ? "download_done" : "downloading";
  look.text =
      isDone ? I18n::l("Téléchargé", "Downloaded") : u"%1%"_qs.arg(qRound(known->progress() * 100));
  return {look};
}

QCoro::Task<> FilmPage::download() {
  const auto isOpen = stillOpen();
  const TmdbDetail& detail = facts()->detail();
  // The item stays the card's, while the stream is the chosen version. The longer of the two
  // runtimes is taken, so one that is missing does no harm: 0 and 5400 seconds give 90 minutes.
  DownloadWish wish{.item = item(),
                    .sourceId = source()->id,
                    .stream = _versions.selected(),
                    .certification = detail.cert,
                    .minutes = std::max(detail.runtime, facts()->meta().seconds / 60)};
  // The file will hold the chosen stream, so its extension must come from there and not from the
  // card.
  wish.item.ext = wish.stream->ext;
  if (!co_await passesAgeGate() || !isOpen()) co_return;
  // A link that works once is not fetched here; the wish then goes on without an address.
  if (!source()->linksWorkOnce()) {
    wish.url = co_await Catalog(*source()).playUrl(*wish.stream);
    if (!isOpen() || wish.url.isEmpty()) co_return;
  }
  const QString added = I18n::l("« %1 » ajouté aux téléchargements.", "\"%1\" added to downloads.");
  co_await offerDownload(wish, added.arg(wish.item.name), isOpen);
}

void FilmPage::openBetterCopy() {
  // The switch must succeed before the page is replaced, because the new page shows an item that
  // belongs to the other source.
  if (!_betterCopy || !switchToSource(_betterCopy->sourceId)) return;
  const auto& [film, versions] = _betterCopy->card;
  Pages::get().replace(
      Page::of(this), "fiche_vod",
      {{"item", QVariant::fromValue(film)}, {"variants", QVariant::fromValue(versions)}});
}

// Trailers

bool FilmPage::hasTrailer() const {
  // Also true when a trailer can merely be searched for, so showTrailer may still end with a
  // message that none was found.
  return TitlePage::hasTrailer() ||
         (YouTubeResolver::isAvailable() && Endpoints::get().hasBackend());
}

void FilmPage::showTrailer() {
  if (TitlePage::hasTrailer()) return TitlePage::showTrailer();
  detach(lookUpTrailer());
}

QCoro::Task<> FilmPage::lookUpTrailer() {
  const auto isOpen = stillOpen();
  const auto found =
      co_await runWithSpinner(Backend::trailer(Quality::cleanTitle(item().name), I18n::code()));
  // A cancelled lookup has to leave here, before its value is read.
  if (!isOpen() || found.cancelled) co_return;
  const QString address = YouTubeResolver::watchAddress(found.value->value_or(QString()));
  if (address.isEmpty())
    co_return showToast(I18n::l("Bande-annonce introuvable", "Trailer not found"));
  openTrailerAt(address);
}

/// Ends the trailer behind the page, and waits anew if the page is still the one in use.
void FilmPage::armAutoTrailer() {
  // Both are stopped before the checks, so that a page which is covered, closed or hidden is left
  // with neither a trailer nor a pending one.
  _autoTrailerWait.stop();
  _autoTrailer.stop();
  const Page* page = Page::of(this);
  if (Perf::reduced() || !page || !page->isOpen() || page->isCovered() || !visibility().isVisible())
    return;
  _autoTrailerWait.once(autoTrailerDelay, [this] {
    // The address is read after the delay, since the details that supply it may arrive in the
    // meantime.
    if (!trailerAddress().isEmpty()) _autoTrailer.play(trailerAddress());
  });
}
