/*
 * The way from a card or a listed item to its title page. `findListed` finds a source that has the
 * title, `openTitle` settles which item a series stands for today, and `switchToSource` makes its
 * source the current one. The user may go elsewhere during the waits, so `openTitle` and
 * `openListed` note the top page first and stop if it has changed. The switch comes after those
 * checks, so an abandoned request leaves the source as it was.
 */
#include "cards/open_title.h"

#include "cards/page_sources.h"
#include "catalog/catalog_db.h"
#include "media/episode_item.h"
#include "media/quality.h"
#include "store/store.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/navigator.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

QString titlePageOf(const MediaItem& item) {
  return item.kind == MediaKind::series ? u"fiche_series"_qs : u"fiche_vod"_qs;
}

/// Where the card lies that was pressed, so that its poster can fly into the page.
QRectF pressedPoster() {
  const Page* const page = Pages::get().top();
  FocusTile* const tile = page ? page->focusedTile() : nullptr;
  // Any other focused tile, or none, gives an empty rectangle.
  return tile && tile->isCalled(u"poster-card"_qs) ? Focus::placeOf(tile) : QRectF();
}

QVariantMap titlePageProperties(const TitleRequest& request) {
  QVariantMap properties{{"item", QVariant::fromValue(request.item)},
                         {"cardPlace", pressedPoster()}};
  // Only the page of a film is given versions and autoplay.
  if (request.item.kind != MediaKind::series)
    properties.insert(
        {{"variants", QVariant::fromValue(request.versions)}, {"autoplay", request.autoplay}});
  return properties;
}

} // namespace

QCoro::Task<std::optional<TitleRequest>> findListed(MediaItem item) {
  const Audience audience = Audience::current();
  const QString current = Store::get().sources().currentId();
  // The current source comes first, so that a title it has opens without a switch.
  if (const auto card = co_await CatalogDb::cardOf(current, audience, item))
    co_return TitleRequest::of(*card);

  const QStringList others = Store::get().sources().idsBesides(current);
  for (const QString& other : others)
    if (const auto card = co_await CatalogDb::cardOf(other, audience, item))
      co_return TitleRequest::of(*card, other);
  // An adult's may be of a catalog that isn't stored, unless its id now means another title.
  if (audience.isRestricted() || co_await CatalogDb::groupOf(current, audience, item.id, item.kind))
    co_return std::nullopt;
  // Without a source id the request counts for the current source.
  co_return TitleRequest{item};
}

namespace {

/// A series is asked for by its id, which its provider may have given to another one since the
/// household kept it. None when it is in the catalog no more.
QCoro::Task<std::optional<TitleRequest>> seriesToday(TitleRequest request) {
  const SourceList& sources = Store::get().sources();
  const Source* const known =
      request.sourceId.isEmpty() ? sources.current() : sources.byId(request.sourceId);
  // A source that is gone can't be asked. The request goes back as it is, and `switchToSource`
  // deals with the missing source.
  if (!known) co_return request;
  // A copy, because the list of sources may change during the wait.
  const Source source = *known;
  const MediaItem kept = request.item;
  const auto today = co_await CatalogDb::itemToday(source.id, Audience::current(), kept);
  if (!today) co_return std::nullopt;
  request.item = *today;
  co_return request;
}

QString notInCatalog(const MediaItem& item) {
  return I18n::l("« %1 » n'est plus dans ton catalogue.", "“%1” is no longer in your catalog.")
      .arg(Quality::cleanTitle(item.name));
}

} // namespace

// Picks, among the ids grouped under one series, the one that the user has been watching, so that
// its progress and track choices are found again.
QCoro::Task<MediaItem> versionWatched(QString sourceId, MediaItem series) {
  const QSet<QString> ids = series.allIds();
  // If another id is lower, the card doesn't show the group's lowest, and that counts as a choice
  // to be kept. Only a series under its lowest id is looked into further.
  const bool isChosen = std::ranges::any_of(
      ids, [&](const QString& id) { return Quality::isLowerId(id, series.id); });
  if (ids.size() < 2 || isChosen) co_return series;
  const WatchHistory& history = Store::get().history();
  QString watched;
  // The traces are tried from the strongest to the weakest: history entries, then episodes marked
  // as seen, then track choices. The first match holds, as later ones are taken only while
  // `watched` is empty.
  for (const WatchEntry& entry : history.entries(sourceId))
    if (watched.isEmpty() && ids.contains(entry.seriesId())) watched = entry.seriesId();
  for (const QString& id : history.seenIds(MediaKind::series, sourceId))
    if (watched.isEmpty() && ids.contains(EpisodeItem::seriesOf(id)))
      watched = EpisodeItem::seriesOf(id);
  for (const QString& id : ids) // a choice of sound or subtitles
    for (const auto track : {PlaybackNotes::Track::Audio, PlaybackNotes::Track::Subtitles})
      if (watched.isEmpty() && Store::get().playbackNotes().seriesTrack(sourceId, id, track))
        watched = id;
  if (watched.isEmpty() || watched == series.id) co_return series;
  const auto card =
      co_await CatalogDb::groupOf(sourceId, Audience::current(), watched, MediaKind::series);
  // When the catalog doesn't give the watched version, the series that was asked for is opened.
  co_return card ? card->item : series;
}

QCoro::Task<> openTitle(TitleRequest request) {
  const QPointer onTop = Pages::get().top();
  // A stored series must be matched with today's catalog before its id can be used. One that comes
  // from the catalog only needs the right version, and a film skips both steps.
  if (request.item.kind == MediaKind::series && request.item.isStoredForm()) {
    const auto today = co_await seriesToday(request);
    // Checked before the toast too, so that no message about an abandoned title appears on another
    // page.
    if (Pages::get().top() != onTop) co_return;
    if (!today) co_return showToast(notInCatalog(request.item));
    request = *today;
  } else if (request.item.kind == MediaKind::series) {
    const QString sourceId =
        request.sourceId.isEmpty() ? Store::get().sources().currentId() : request.sourceId;
    request.item = co_await versionWatched(sourceId, request.item);
    if (Pages::get().top() != onTop) co_return;
  }
  // When the source can't be visited, `switchToSource` has already said so and no page opens. The
  // properties are gathered while the old page is still on top, since the poster's place is read
  // from its focused tile.
  if (switchToSource(request.sourceId))
    co_await Pages::get().open(titlePageOf(request.item), titlePageProperties(request));
}

QCoro::Task<> openListed(MediaItem item) {
  const QPointer onTop = Pages::get().top();
  const auto request = co_await findListed(item);
  if (Pages::get().top() != onTop) co_return;
  if (request) co_return co_await openTitle(*request);
  showToast(notInCatalog(item));
}

void replaceWithTitle(Page& old, const TitleRequest& request) {
  // Doesn't look the title up again, so the request must already hold the item to be shown.
  if (switchToSource(request.sourceId))
    Pages::get().replace(&old, titlePageOf(request.item), titlePageProperties(request));
}

void openPerson(int id, const QString& name, const QString& photo) {
  Pages::get().push("actor", {{"personId", id}, {"name", name}, {"photo", photo}});
}

bool isOtherSource(const QString& sourceId) {
  // An empty id means the current source throughout, so it is never another one.
  return !sourceId.isEmpty() && sourceId != Store::get().sources().currentId();
}

bool switchToSource(const QString& sourceId) {
  if (!isOtherSource(sourceId)) return true;
  if (!PageSources::get().visit(sourceId)) {
    showToast(PageSources::goneText());
    return false;
  }
  const SourceList& sources = Store::get().sources();
  // Has to follow the visit, as it names the source that is current by then.
  showToast(
      {.text = I18n::l("Source « %1 »", "Source “%1”").arg(sources.labelOf(*sources.current())),
       .duration = 1400ms,
       .icon = "swap_horiz"});
  return true;
}
