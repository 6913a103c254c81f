#include "player/playing_title.h"

#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/media_meta.h"
#include "media/quality.h"
#include "metadata/artwork_lookup.h"
#include "metadata/tmdb.h"
#include "ui/texts/i18n.h"

namespace {

/// The item whose artwork stands for the title: for an episode, its series.
MediaItem pictureOf(const MediaItem& item, const QString& title) {
  if (item.kind != MediaKind::series || !EpisodeItem::split(item.id)) return item;
  return {.kind = item.kind,
          .id = EpisodeItem::seriesOf(item.id),
          .name = EpisodeItem::seriesName(title)};
}

QString plotOf(const MediaItem& item) {
  QString plot = MediaMeta::plotOf(item.raw.toJson());
  if (plot.isEmpty()) plot = MediaMeta::plotOf(item.raw.value("info"));
  return plot == u"null" ? QString() : plot;
}

} // namespace

PlayingTitle::PlayingTitle(const PlayRequest& request) : _request(request) {
  if (hasCurtain() && Tmdb::isAvailable()) detach(lookUpFacts());
}

QCoro::Task<> PlayingTitle::lookUpFacts() {
  const auto alive = _life.now();
  const MediaItem subject = pictureOf(*_request.item, _request.title);
  auto matching = withTimeout(Tmdb::matchItem(subject, true), 6s);
  const auto artwork =
      (co_await withTimeout(Artwork::forItem(subject), 6s)).value_or(ArtworkResult());
  const auto detail = (co_await std::move(matching)).value_or(TmdbDetail::notFound);
  if (!alive()) co_return;
  _backdrop = artwork.backdrop.isEmpty() ? detail.backdrop : artwork.backdrop;
  _logo = detail.logo;
  _overview = detail.overview;
  emit factsArrived();
}

QString PlayingTitle::title() const {
  if (_request.is(MediaKind::vod)) return name();
  const QString pretty = EpisodeItem::prettyTitle(_request.title);
  const QString series = EpisodeItem::seriesName(pretty);
  return _request.is(MediaKind::series) ? name() + pretty.sliced(series.size()) : pretty;
}

QString PlayingTitle::name() const {
  if (_request.is(MediaKind::series))
    return Quality::displayTitle(EpisodeItem::seriesName(_request.title), {}, true);
  const QString year = _request.item ? Quality::yearOf(*_request.item) : QString();
  return Quality::displayTitle(_request.title, year);
}

QString PlayingTitle::episodeLabel() const {
  // A film may be called "10x10".
  const auto number =
      _request.is(MediaKind::series) ? EpisodeNumber::in(_request.title) : std::nullopt;
  return number ? number->label(I18n::l("S%1 · É%2", "S%1 · E%2")) : QString();
}

QString PlayingTitle::cover() const { return _request.item ? _request.item->cover : QString(); }

QString PlayingTitle::channelId() const {
  return _request.isLive() ? _request.item->id : QString();
}

QString PlayingTitle::summary() const {
  if (!hasCurtain()) return {};
  const QString plot = plotOf(*_request.item);
  // The overview of a series would pass for that of the episode.
  return plot.isEmpty() && _request.is(MediaKind::vod) ? _overview : plot;
}
