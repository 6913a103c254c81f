#include "playback/play_request.h"

#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_refresh.h"
#include "catalog/provider_info.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/quality.h"
#include "sources/stalker_rows.h"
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

/// The film of which it is a version. A portal's file has an id and a name of its own, but the
/// history keeps it under the film's name.
MediaItem filmOf(MediaItem version) {
  const QString id = StalkerRows::filmIdOf(version.id);
  if (id != version.id && !version.isStoredForm()) version.name.clear();
  version.id = id;
  return version;
}

/// Whether a title's name has led to the same title under another id. A film needs its year for
/// that; an episode also has its number. For who is restricted, what can't be told is refused.
bool isSurely(const VariantGroup& card, const MediaItem& title, const Audience& viewer) {
  const QString year = Quality::yearOf(title);
  return Quality::yearOf(card.item) == year &&
         (!year.isEmpty() || (title.kind == MediaKind::series && !viewer.isRestricted()));
}

/// The card that a title is today, if that is for the viewer. Its id tells, though the provider may
/// have given it another name; for who is restricted, the name has to agree as well. What no
/// catalog knows may still play.
QCoro::Task<std::optional<VariantGroup>> cardToday(Source source, MediaItem title,
                                                   Audience viewer) {
  const auto byId =
      co_await CatalogDb::groupOf(source.id, Audience::unrestricted(), title.id, title.kind);
  if (byId && !viewer.isRestricted() && Quality::mayBeOfOneYear(*byId, title)) co_return byId;
  const auto card = co_await CatalogDb::cardOf(source.id, viewer, title);
  if (card && (card->item.allIds().contains(title.id) || isSurely(*card, title, viewer)))
    co_return card;
  if (!byId && !viewer.isRestricted()) co_return VariantGroup{title, {title}};
  co_return std::nullopt;
}

/// The version of the film that was played at `url`. What is kept of a film may carry the id of its
/// card, whichever version that was.
QCoro::Task<MediaItem> versionAt(Source source, VariantGroup card, QString id, QString url) {
  MediaItem film = card.item;
  // A portal makes a new address for each request, which tells nothing.
  const bool isTelling = !url.isEmpty() && !source.linksWorkOnce();
  QList<MediaItem> alike; // but for a token in the query
  for (const MediaItem& version : card.versions) {
    const QString now = isTelling ? co_await Catalog(source).playUrl(version) : QString();
    if (isTelling && pathOf(now) == pathOf(url)) co_return version;
    if (isTelling && pathOf(now, QUrl::RemoveQuery) == pathOf(url, QUrl::RemoveQuery))
      alike << version;
    if (version.id == StalkerRows::filmIdOf(id)) {
      film = version;
      film.id = id;
    }
  }
  co_return alike.size() == 1 ? alike.first() : film;
}

/// `known` is an address that the film had before, if any.
QCoro::Task<QString> filmLink(Source source, MediaItem film, QString known, Audience viewer) {
  const Catalog catalog(source);
  // A catalog's own row has all that an address is made of.
  if (!film.isStoredForm() && !viewer.isRestricted()) {
    const QString link = co_await catalog.playUrl(film);
    if (!link.isEmpty() || source.type != SourceType::m3u) co_return link;
  }
  // The stored catalog may be older than the playlist, and have ids that this doesn't know.
  for (const bool isRefreshed : {false, true}) {
    if (isRefreshed) std::ignore = co_await CatalogRefresh::ifDue(source, MediaKind::vod);
    const auto card = co_await cardToday(source, filmOf(film), viewer);
    const QString link =
        card ? co_await catalog.playUrl(co_await versionAt(source, *card, film.id, known))
             : QString();
    if (!link.isEmpty() || source.type != SourceType::m3u) co_return link;
  }
  co_return QString();
}

QCoro::Task<QString> episodeLink(Source source, MediaItem item, EpisodeItem::EpisodeId id,
                                 Audience viewer) {
  const Catalog catalog(source);
  const auto card = co_await cardToday(source, EpisodeItem::seriesItem(item), viewer);
  if (!card) co_return QString();
  const bool isUnderItsId = card->item.allIds().contains(id.series);
  const auto bundle =
      co_await ProviderInfo::series(source, isUnderItsId ? id.series : card->item.id);
  const QList<Episode> episodes = bundle ? bundle->episodes : QList<Episode>();
  auto episode =
      isUnderItsId ? std::ranges::find(episodes, id.episode, &Episode::id) : episodes.end();
  // Its id may be from another device, or from before the provider made new ones. Where it is
  // there, its number may have changed.
  if (episode == episodes.end()) episode = EpisodeItem::find(episodes, item.name);
  co_return episode == episodes.end() ? QString() : co_await catalog.episodePlayUrl(*episode);
}

QCoro::Task<QString> itemLink(Source source, MediaItem item, QString known, Audience viewer) {
  if (item.kind == MediaKind::vod) co_return co_await filmLink(source, item, known, viewer);
  const auto id = item.kind == MediaKind::series ? EpisodeItem::split(item.id) : std::nullopt;
  if (id) co_return co_await episodeLink(source, item, *id, viewer);
  co_return co_await Catalog(source).playUrl(item);
}

QCoro::Task<QString> replayLink(Source source, MediaItem channel, EpgProgram program) {
  co_return (co_await Catalog(source).timeshiftPlayUrl(channel, program)).value_or(QString());
}

QCoro::Task<PlayRequest> resolved(PlayRequest request) {
  request.url = co_await request.renew();
  co_return request;
}

QCoro::Task<PlayRequest> channelRequest(Source source, MediaItem channel, QList<MediaItem> zapList,
                                        Audience viewer) {
  // Its id may be another channel's today.
  zapList = co_await Catalog(source).channelsToday(QList{channel} + zapList);
  PlayRequest request = playRequestAt({}, source, zapList.takeFirst(), viewer);
  request.zapList = zapList;
  co_return co_await resolved(request);
}

} // namespace

PlayRequest playRequestAt(const QString& url, const Source& source, const MediaItem& item,
                          const Audience& viewer) {
  const bool isChannel = item.kind == MediaKind::live;
  return {.title = isChannel ? Store::get().arrangements().channelName(item) : item.displayTitle(),
          .url = url,
          .item = item,
          .sourceId = source.id,
          .renew = [=] { return inTime(itemLink(source, item, url, viewer)); },
          .isKept = !url.isEmpty(),
          .account = LineAccount::of(source)};
}

QCoro::Task<PlayRequest> playRequestFor(Source source, MediaItem item, Audience viewer) {
  if (item.kind == MediaKind::live) return channelRequestFor(source, item, {}, viewer);
  return resolved(playRequestAt({}, source, item, viewer));
}

QCoro::Task<PlayRequest> channelRequestFor(Source source, MediaItem channel,
                                           QList<MediaItem> zapList, Audience viewer) {
  auto request = co_await withTimeout(channelRequest(source, channel, zapList, viewer), 30s);
  co_return request ? *request : playRequestAt({}, source, channel, viewer);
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
                         .sourceId = source.id,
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

std::optional<Source> PlayRequest::source() const {
  const Source* source = Store::get().sources().byId(sourceId);
  return source ? std::optional(*source) : std::nullopt;
}

int PlayRequest::lastSeconds() const {
  if (!item || isLive()) return 0;
  const auto last = Store::get().history().resumeFor(item->id, sourceId);
  return last ? int(last->durationSeconds) : 0;
}

QString PlayRequest::seriesId() const {
  return is(MediaKind::series) ? EpisodeItem::seriesOf(item->id) : QString();
}
