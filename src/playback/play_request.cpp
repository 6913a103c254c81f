#include "playback/play_request.h"

#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_refresh.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

#include <QUrl>

namespace {

QCoro::Task<QString> inTime(QCoro::Task<QString> asking) {
  co_return (co_await withTimeout(std::move(asking), 30s)).value_or(QString());
}

/// Without the server, which providers change.
QString pathOf(const QString& url, QUrl::FormattingOptions without = QUrl::None) {
  return QUrl(url).toString(QUrl::RemoveScheme | QUrl::RemoveAuthority | without);
}

/// The film as the provider lists it. Its stored forms lack what an address is made of: a panel's
/// container, and the words in which a portal wants to be asked. They also carry the id of the
/// film's card, whichever version was played at `url`.
QCoro::Task<MediaItem> asListed(Source source, MediaItem film, QString url) {
  auto card = co_await CatalogDb::groupOf(source.id, Audience::unrestricted(), film.id);
  if (!card) {
    // Its id may be from another device, or from before the provider made new ones.
    card = co_await CatalogDb::recognize(source.id, Audience::unrestricted(), film);
    if (!card) co_return film;
    film = card->item;
  }
  // A portal makes a new address for each request, which tells nothing.
  const bool isTelling = !url.isEmpty() && !source.linksWorkOnce();
  QList<MediaItem> alike; // but for a token in the query
  for (const MediaItem& version : card->versions) {
    const QString now = isTelling ? co_await Catalog(source).playUrl(version) : QString();
    if (isTelling && pathOf(now) == pathOf(url)) co_return version;
    if (isTelling && pathOf(now, QUrl::RemoveQuery) == pathOf(url, QUrl::RemoveQuery))
      alike << version;
    if (version.id == film.id) film = version;
  }
  co_return alike.size() == 1 ? alike.first() : film;
}

/// `known` is an address that the film had before, if any.
QCoro::Task<QString> filmLink(Source source, MediaItem film, QString known) {
  const Catalog catalog(source);
  if (film.raw.isEmpty()) film = co_await asListed(source, film, known);
  const QString link = co_await catalog.playUrl(film);
  if (!link.isEmpty() || source.type != SourceType::m3u) co_return link;
  // The stored catalog may be older than the playlist, and have ids that this doesn't know.
  std::ignore = co_await CatalogRefresh::ifDue(source, MediaKind::vod);
  co_return co_await catalog.playUrl(co_await asListed(source, film, known));
}

QCoro::Task<QString> episodeLink(Source source, MediaItem item, EpisodeItem::EpisodeId id) {
  const Catalog catalog(source);
  const auto episodes = (co_await catalog.seriesEpisodes(id.series)).valueOr({});
  auto episode = std::ranges::find(episodes, id.episode, &Episode::id);
  // Its id may be from another device, or from before the provider made new ones.
  if (const auto number = EpisodeNumber::in(item.name); number && episode == episodes.end())
    episode = std::ranges::find(episodes, *number, &EpisodeNumber::of);
  co_return episode == episodes.end() ? QString() : co_await catalog.episodePlayUrl(*episode);
}

QCoro::Task<QString> itemLink(Source source, MediaItem item, QString known) {
  if (item.kind == MediaKind::vod) co_return co_await filmLink(source, item, known);
  const auto id = item.kind == MediaKind::series ? EpisodeItem::split(item.id) : std::nullopt;
  if (id) co_return co_await episodeLink(source, item, *id);
  co_return co_await Catalog(source).playUrl(item);
}

QCoro::Task<QString> replayLink(Source source, MediaItem channel, EpgProgram program) {
  co_return (co_await Catalog(source).timeshiftPlayUrl(channel, program)).value_or(QString());
}

QCoro::Task<PlayRequest> resolved(PlayRequest request) {
  request.url = co_await request.renew();
  co_return request;
}

} // namespace

PlayRequest playRequestAt(const QString& url, const Source& source, const MediaItem& item) {
  const bool isChannel = item.kind == MediaKind::live;
  return {.title = isChannel ? Store::get().arrangements().channelName(item) : item.displayTitle(),
          .url = url,
          .item = item,
          .renew = [source, item, url] { return inTime(itemLink(source, item, url)); },
          .account = LineAccount::of(source)};
}

QCoro::Task<PlayRequest> playRequestFor(Source source, MediaItem item) {
  return resolved(playRequestAt({}, source, item));
}

QCoro::Task<PlayRequest> playRequestFor(Source source, MediaItem item, Episode episode) {
  PlayRequest request = playRequestAt({}, source, item);
  request.renew = [source, episode] { return inTime(Catalog(source).episodePlayUrl(episode)); };
  return resolved(request);
}

QCoro::Task<PlayRequest> replayRequestFor(Source source, MediaItem channel, EpgProgram program) {
  const ArchivedProgram replay{source, channel, program};
  const bool hasTimes = program.start.isValid() && program.end.isValid();
  const qint64 seconds = hasTimes ? program.start.secsTo(program.end) : 0;
  PlayRequest request =
      co_await resolved({.title = I18n::l("Replay · %1", "Replay · %1").arg(program.title),
                         .renew = replay.linkFrom(0),
                         .account = LineAccount::of(source),
                         .replay = replay,
                         .knownSeconds = int(std::clamp<qint64>(seconds, 0, 24 * 3600))});
  request.replay->step = Catalog(source).archiveStep(channel);
  co_return request;
}

double ArchivedProgram::beginBefore(double second) const {
  if (step == 0 || !program.start.isValid()) return 0;
  const qint64 start = program.start.toSecsSinceEpoch();
  return std::max(0.0, double((start + qint64(second)) / step * step - start));
}

LinkMaker ArchivedProgram::linkFrom(double second) const {
  EpgProgram rest = program;
  if (second > 0) rest.start = rest.start.addSecs(qint64(second));
  return [source = source, channel = channel, rest] {
    return inTime(replayLink(source, channel, rest));
  };
}

LineClaim PlayRequest::lineClaim(LineUse use) const {
  return {.account = lineAccount(),
          .use = use,
          .stream = url,
          .label = title,
          .item = item ? kindName() + u' ' + item->id : QString()};
}

QString PlayRequest::seriesId() const {
  return is(MediaKind::series) ? EpisodeItem::seriesOf(item->id) : QString();
}
