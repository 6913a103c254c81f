#include "sources/stalker_rows.h"

#include "base/address.h"
#include "base/pattern.h"
#include "media/html_entities.h"
#include "media/quality.h"
#include "sources/stalker_catchup.h"
#include "ui/texts/i18n.h"

namespace {

using FieldNames = std::initializer_list<std::string_view>;

QString textOf(const Json& row, FieldNames keys, const QString& fallback = {}) {
  return json::text(json::first(row, keys), fallback);
}

QString itemId(const Json& row) { return u"st_"_qs + textOf(row, {"id"}, u"null"_qs); }

QString ifHttp(const QString& text) { return Address::isHttp(text) ? text : QString(); }

int seasonOf(const Json& row) {
  static const Pattern digits(uR"(\d+)");
  const QStringList idParts = textOf(row, {"id"}).split(u':');
  if (const int season = idParts.size() == 2 ? idParts[1].toInt() : 0) return season;
  const QString name = textOf(row, {"name"});
  bool isNumber = false;
  const int named = digits.match(name).view().toInt(&isNumber);
  return isNumber ? named : 1;
}

} // namespace

QString StalkerRows::portalId(const QString& itemId) {
  return itemId.startsWith(u"st_") ? itemId.sliced(3) : itemId;
}

QString StalkerRows::commandOf(const Json& channelRow) {
  const QString command = textOf(channelRow, {"cmd"});
  const Json& others = json::array(json::at(channelRow, "cmds"));
  return command.isEmpty() && !others.empty() ? textOf(others.front(), {"url"}) : command;
}

MediaItem StalkerRows::toChannel(const Json& row) {
  MediaItem channel{.kind = MediaKind::live,
                    .id = itemId(row),
                    .name = withoutEntities(textOf(row, {"name"}, u"?"_qs)),
                    .cover = ifHttp(textOf(row, {"logo"})),
                    .ext = u"ts"_qs,
                    .categoryId = textOf(row, {"tv_genre_id", "genre_id"}),
                    .hasArchive = StalkerCatchup::channelHasArchive(row),
                    .archiveDays =
                        StalkerCatchup::archiveDaysOf(json::at(row, "tv_archive_duration"))};
  channel.raw.setText("_url", ifHttp(commandOf(row)));
  return channel;
}

MediaItem StalkerRows::mapPortalItem(const Json& row, const QString& categoryId, MediaKind kind) {
  const auto trimmed = [&row](FieldNames keys) { return textOf(row, keys).trimmed(); };
  const bool hasCategory = !categoryId.isEmpty() && categoryId != u"*";
  return {.kind = kind,
          .id = itemId(row),
          .name = withoutEntities(textOf(row, {"name", "o_name"}, u"?"_qs)),
          .cover = ifHttp(textOf(row, {"screenshot_uri", "cover", "pic"})),
          .categoryId = hasCategory ? categoryId : textOf(row, {"category_id"}),
          .raw = Json{{"plot", trimmed({"description"})},
                      {"_stalker_cmd", textOf(row, {"cmd"})},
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
}

QList<Episode> StalkerRows::episodesOf(const Json& seasonRow, const QString& portalSeriesId) {
  const int season = seasonOf(seasonRow);
  QList<Episode> episodes;
  for (const Json& listed : json::array(json::at(seasonRow, "series"))) {
    const int number = json::text(listed).toInt();
    if (number < 1) continue;
    episodes += Episode{.id = portalSeriesId + u":%1:%2"_qs.arg(season).arg(number),
                        .title = I18n::l("Épisode %1", "Episode %1").arg(number),
                        .season = season,
                        .episodeNum = number,
                        .cover = ifHttp(textOf(seasonRow, {"screenshot_uri", "pic"})),
                        .cmd = textOf(seasonRow, {"cmd"})};
  }
  return episodes;
}

QString StalkerRows::linkOf(const Json& js) {
  // It reads like a command line: the name of a player, then the address.
  const QString link = textOf(js, {"cmd"}).trimmed().section(u' ', -1);
  return Address::isStream(link) ? link : QString();
}

std::optional<QList<VariantGroup>> stalkerGroupsFromJson(const Json& payload) {
  const Json& rows = json::at(payload, "items");
  if (!rows.is_array()) return std::nullopt;
  const auto kind = textOf(payload, {"kind"}) == u"series" ? MediaKind::series : MediaKind::vod;
  QList<MediaItem> items;
  for (const Json& row : rows)
    if (row.is_object()) items += StalkerRows::mapPortalItem(row, {}, kind);
  return Quality::dedupe(std::move(items));
}
