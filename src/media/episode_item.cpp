#include "media/episode_item.h"

#include "media/episode_name.h"
#include "media/episode_number.h"
#include "media/quality.h"

#include <algorithm>

namespace {

constexpr QStringView seriesSeparator = u" — ";
constexpr QStringView nameSeparator = u" · ";

} // namespace

std::optional<EpisodeItem::EpisodeId> EpisodeItem::split(const QString& id) {
  const qsizetype cut = id.lastIndexOf(u'_');
  const bool isPortals = cut == 2 && id.startsWith(u"st_"); // a series, or a film
  if (cut <= 0 || cut == id.size() - 1 || isPortals) return std::nullopt;
  return EpisodeId{id.first(cut), id.sliced(cut + 1)};
}

QString EpisodeItem::seriesOf(const QString& id) {
  const auto parts = split(id);
  return parts ? parts->series : id;
}

QString EpisodeItem::seriesName(const QString& title) {
  const qsizetype cut = title.indexOf(seriesSeparator);
  return cut > 0 ? title.first(cut) : title;
}

MediaItem EpisodeItem::seriesItem(const MediaItem& episode) {
  MediaItem series{
      .kind = MediaKind::series, .id = seriesOf(episode.id), .name = seriesName(episode.name)};
  const QString written =
      series.id == episode.id ? episode.writtenName() : episode.raw.text("_written");
  if (!written.isEmpty()) series.raw.setText("_written", written);
  QString year = episode.raw.text("year");
  if (year.isEmpty()) year = Quality::markedYear(series.name);
  if (year.isEmpty()) return series;
  series.raw.setText("year", year);
  if (const QString mark = u" (%1)"_qs.arg(year); series.name.endsWith(mark))
    series.name.chop(mark.size());
  return series;
}

QString EpisodeItem::keyOf(const QString& id) {
  return id.startsWith(u"m3u_") ? id.section(u'_', -1) : id;
}

std::optional<Episode> EpisodeItem::after(QList<Episode> episodes, const QString& episodeId,
                                          const QSet<QString>& seen) {
  std::ranges::stable_sort(episodes, {}, EpisodeNumber::of);
  const auto found = std::ranges::find(episodes, episodeId, &Episode::id);
  if (found == episodes.end()) return std::nullopt;
  const auto next = std::find_if(std::next(found), episodes.end(), [&](const Episode& episode) {
    const bool leavesSpecials = found->season == 0 && episode.season > 0;
    return !leavesSpecials || !seen.contains(episode.id);
  });
  return next == episodes.end() ? std::nullopt : std::optional(*next);
}

QList<Episode>::const_iterator EpisodeItem::find(const QList<Episode>& episodes,
                                                 const QString& title) {
  const auto number = EpisodeNumber::in(title);
  if (!number) return episodes.cend();
  const auto found = std::ranges::find(episodes, *number, &EpisodeNumber::of);
  if (found != episodes.cend() && !found->isNumberGuessed) return found;
  const QString name = title.section(nameSeparator.toString(), 1);
  const auto named = std::ranges::find(episodes, name, &Episode::title);
  const bool isOne = std::ranges::count(episodes, name, &Episode::title) == 1;
  return isOne && named->isNumberGuessed ? named : episodes.cend();
}

MediaItem EpisodeItem::itemFor(const Episode& episode, const MediaItem& sibling) {
  const MediaItem series = seriesItem(sibling);
  return {.kind = MediaKind::series,
          .id = series.id + u'_' + episode.id,
          .name = u"%1 — %2 · %3"_qs.arg(series.name, EpisodeNumber::of(episode).label(),
                                         episode.title),
          .cover = episode.cover.isEmpty() ? sibling.cover : episode.cover,
          .ext = episode.containerExtension,
          .raw = series.raw};
}

QString EpisodeItem::prettyTitle(const QString& title) {
  const qsizetype cut = title.indexOf(seriesSeparator);
  if (cut <= 0) return title;
  const QString series = title.first(cut).trimmed();
  const QString rest = title.sliced(cut + seriesSeparator.size());
  const auto mark = EpisodeMark::in(rest);
  if (!mark || !rest.first(mark->start).trimmed().isEmpty()) return title;

  const QString head = series + mark->number.label(u" — S%1 E%2"_qs);
  const QString name =
      episodeName(rest.section(nameSeparator.toString(), 1), series, mark->number.episode);
  return name.isEmpty() ? head : head + nameSeparator.toString() + name;
}
