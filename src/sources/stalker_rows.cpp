#include "sources/stalker_rows.h"

#include "base/address.h"
#include "base/pattern.h"
#include "media/html_entities.h"
#include "media/quality.h"
#include "media/title_reading.h"
#include "sources/provider_wire.h"
#include "sources/stalker_catchup.h"
#include "store/source.h"
#include "ui/texts/i18n.h"

namespace {

using FieldNames = std::initializer_list<std::string_view>;

QString textOf(const Json& row, FieldNames keys, const QString& fallback = {}) {
  return json::text(json::first(row, keys), fallback);
}

QString itemId(const Json& row) { return u"st_"_qs + textOf(row, {"id"}, u"null"_qs); }

QString ifHttp(const QString& text) { return Address::isHttp(text) ? text : QString(); }

/// Most portals give whole addresses.
QString pictureOf(const Json& row, FieldNames keys, const QString& portal) {
  const QString text = textOf(row, keys).trimmed();
  const bool isPath = text.startsWith(u'/') && !text.startsWith(u"//");
  return isPath ? ifHttp(portal.section(u'/', 0, 2) + text) : ifHttp(text);
}

/// Commands read like those of a shell: the name of a player, the address, what else it should
/// know.
QString addressIn(const QString& command) {
  const QStringList words = command.split(u' ', Qt::SkipEmptyParts);
  const auto address =
      std::ranges::find_if(words, [](const QString& word) { return Address::isStream(word); });
  return address == words.end() ? QString() : *address;
}

/// Portals name themselves "localhost" where a link is to take the command's place.
bool isPortalsOwn(const QString& address) { return hostOf(address) == u"localhost"; }

int seasonNamed(const QString& name, const QString& number) {
  static const Pattern specials(uR"(\b(specials|sp[eé]ciaux|especiales|especiais|speciali)\b)",
                                Pattern::IgnoreCase);
  bool isNumber = false;
  const int season = number.toInt(&isNumber);
  return isNumber ? season : specials.test(name) ? 0 : 1;
}

int seasonOf(const Json& row) {
  static const Pattern digits(uR"(\d+)");
  const QStringList idParts = textOf(row, {"id"}).split(u':');
  const QString name = textOf(row, {"name"});
  bool isNumber = false;
  const int season = idParts.value(1).toInt(&isNumber);
  return isNumber && idParts.size() == 2 ? season : seasonNamed(name, digits.match(name).text());
}

QList<Episode> episodesNumbered(const Json& numbers, const Episode& like, const QString& seriesId) {
  QList<Episode> episodes;
  for (const Json& listed : json::array(numbers)) {
    const int number = json::text(listed).toInt();
    if (number < 1) continue;
    Episode& episode = episodes.emplaceBack(like);
    episode.id = seriesId + u":%1:%2"_qs.arg(like.season).arg(number);
    episode.title = I18n::l("Épisode %1", "Episode %1").arg(number);
    episode.episodeNum = number;
  }
  return episodes;
}

} // namespace

QString StalkerRows::portalId(const QString& itemId) {
  return itemId.startsWith(u"st_") ? itemId.sliced(3) : itemId;
}

QString StalkerRows::filesBelow(const QString& movieId, const QString& seasonId,
                                const QString& episodeId) {
  return formQuery({{"movie_id", movieId}, {"season_id", seasonId}, {"episode_id", episodeId}});
}

bool StalkerRows::hasFiles(const QString& command) { return command.startsWith(u"movie_id="); }

StalkerRows::Stream StalkerRows::streamOf(const Json& row, MediaKind kind) {
  if (kind == MediaKind::vod && StalkerCatchup::isYes(json::at(row, "has_files")))
    return {.command = filesBelow(textOf(row, {"id"}))};
  const Json& others = json::array(json::at(row, "cmds"));
  QString command = textOf(row, {"cmd"}).trimmed();
  if (command.isEmpty() && !others.empty()) command = textOf(others.front(), {"url"}).trimmed();

  const QString address = addressIn(command);
  const QStringList wishes{textOf(row, {"use_http_tmp_link"}), textOf(row, {"use_load_balancing"})};
  const bool isTold = !wishes.join(QString()).isEmpty();
  const bool needsLink =
      isTold ? wishes.contains(u"1") || wishes.contains(u"true")
             : kind == MediaKind::live && address != command; // a bare address plays as it stands
  return {needsLink || isPortalsOwn(address) ? QString() : address, command};
}

MediaItem StalkerRows::toChannel(const Json& row, const QString& portal) {
  MediaItem channel{.kind = MediaKind::live,
                    .id = itemId(row),
                    .name = withoutEntities(textOf(row, {"name"}, u"?"_qs)),
                    .cover = pictureOf(row, {"logo"}, portal),
                    .ext = u"ts"_qs,
                    .categoryId = textOf(row, {"tv_genre_id", "genre_id"}),
                    .hasArchive = StalkerCatchup::channelHasArchive(row),
                    .archiveDays =
                        StalkerCatchup::archiveDaysOf(json::at(row, "tv_archive_duration"))};
  channel.raw.setText("_url", streamOf(row, MediaKind::live).address);
  return channel;
}

MediaItem StalkerRows::mapPortalItem(const Json& row, const QString& categoryId, MediaKind kind,
                                     const QString& portal) {
  const auto trimmed = [&row](FieldNames keys) { return textOf(row, keys).trimmed(); };
  const bool hasCategory = !categoryId.isEmpty() && categoryId != u"*";
  const auto [address, command] = streamOf(row, kind);
  MediaItem item{.kind = kind,
                 .id = itemId(row),
                 .name = withoutEntities(textOf(row, {"name", "o_name"}, u"?"_qs)),
                 .cover = pictureOf(row, {"screenshot_uri", "cover", "pic"}, portal),
                 .categoryId = hasCategory ? categoryId : textOf(row, {"category_id"}),
                 .raw = Json{{"plot", trimmed({"description"})},
                             {"_stalker_cmd", command},
                             {"rating", textOf(row, {"rating_imdb", "rating_kinopoisk"})},
                             {"added", textOf(row, {"added"})},
                             {"year", textOf(row, {"year"})},
                             {"name", withoutEntities(textOf(row, {"name", "o_name"}))},
                             {"director", trimmed({"director"})},
                             {"actors", trimmed({"actors"})},
                             {"genre", trimmed({"genres_str", "genre"})},
                             {"country", trimmed({"country"})},
                             {"episode_run_time", trimmed({"time"})},
                             {"releasedate", trimmed({"year"})}}};
  if (kind != MediaKind::vod) return item;
  const Json& episodes = json::array(json::at(row, "series"));
  if (!episodes.empty() ||
      (hasFiles(command) && StalkerCatchup::isYes(json::at(row, "is_series")))) {
    item.kind = MediaKind::series;
    item.raw.set("_episodes", episodes);
  } else if (!address.isEmpty()) {
    item.raw.setText("_url", address);
  }
  return item;
}

bool StalkerRows::isAmongFilms(const MediaItem& series) { return series.raw.has("_episodes"); }

MediaItem StalkerRows::versionOf(const MediaItem& film, const Json& fileRow) {
  const QString fileId = textOf(fileRow, {"id"});
  // Such a file is listed with an address, but only a link has the token that its server wants.
  const bool needsLink = textOf(fileRow, {"protocol"}) == u"custom";
  const auto [address, command] = needsLink
                                      ? Stream{.command = u"/media/file_%1.mpg"_qs.arg(fileId)}
                                      : streamOf(fileRow, film.kind);
  MediaItem version = film;
  version.id = filmIdOf(film.id) + u':' + fileId;
  version.name = withoutEntities(textOf(fileRow, {"name"}));
  version.raw.setText("name", version.name);
  version.raw.setText("_url", address);
  version.raw.setText("_stalker_cmd", command);
  return version;
}

QList<Episode> StalkerRows::episodesOf(const Json& seasonRow, const QString& portalSeriesId,
                                       const QString& portal) {
  return episodesNumbered(json::at(seasonRow, "series"),
                          {.season = seasonOf(seasonRow),
                           .cover = pictureOf(seasonRow, {"screenshot_uri", "pic"}, portal),
                           .cmd = textOf(seasonRow, {"cmd"})},
                          portalSeriesId);
}

QList<Episode> StalkerRows::episodesOf(const MediaItem& seasonFilm) {
  const QString name = seasonFilm.rawName();
  return episodesNumbered(seasonFilm.raw.value("_episodes"),
                          {.season = seasonNamed(name, TitleReading::of(name, true).season.mid(1)),
                           .cover = seasonFilm.cover,
                           .cmd = seasonFilm.raw.text("_stalker_cmd")},
                          portalId(seasonFilm.id));
}

QString StalkerRows::filmIdOf(const QString& versionId) {
  return versionId.startsWith(u"st_") ? versionId.section(u':', 0, 0) : versionId;
}

Episode StalkerRows::episodeOf(const Json& row, const Json& seasonRow,
                               const QString& portalSeriesId, const QString& portal) {
  const QString seasonId = textOf(seasonRow, {"id"}), id = textOf(row, {"id"});
  const auto number = [](const Json& row, const char* key) {
    return int(json::integer(json::at(row, key)).value_or(0));
  };
  return {.id = u"%1:%2:%3"_qs.arg(portalSeriesId, seasonId, id),
          .title = withoutEntities(textOf(row, {"name"})),
          .season = number(seasonRow, "season_number"),
          .episodeNum = number(row, "series_number"),
          .cover = pictureOf(row, {"screenshot_uri", "pic"}, portal),
          .cmd = filesBelow(portalSeriesId, seasonId, id)};
}

QString StalkerRows::linkOf(const Json& js) { return addressIn(textOf(js, {"cmd"})); }

QList<VariantGroup> stalkerGroupsOf(QList<MediaItem> titles) {
  const auto series = std::ranges::stable_partition(
      titles, [](const MediaItem& title) { return title.kind != MediaKind::series; });
  QList<MediaItem> ofSeries(series.begin(), series.end());
  titles.erase(series.begin(), series.end());
  return Quality::dedupe(std::move(titles)) + Quality::dedupe(std::move(ofSeries));
}

std::optional<QList<VariantGroup>> stalkerGroupsFromJson(const Json& payload) {
  const Json& rows = json::at(payload, "items");
  if (!rows.is_array()) return std::nullopt;
  const auto kind = textOf(payload, {"kind"}) == u"series" ? MediaKind::series : MediaKind::vod;
  QList<MediaItem> items;
  const QString portal = textOf(payload, {"portal"});
  for (const Json& row : rows)
    if (row.is_object()) items += StalkerRows::mapPortalItem(row, {}, kind, portal);
  return stalkerGroupsOf(std::move(items));
}
