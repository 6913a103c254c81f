/*
 * Takes apart the ids and names of episodes and builds the item for the episode that follows.
 * `itemFor` writes the shapes that `split`, `seriesName` and `prettyTitle` read, "series_episode"
 * and "Series — S1E2 · Name", so they have to change together.
 */
#include "media/up_next.h"

#include "base/pattern.h"
#include "media/episode_name.h"

#include <algorithm>

namespace {

constexpr QStringView seriesSeparator = u" — ";
constexpr QStringView nameSeparator = u" · ";

} // namespace

std::optional<UpNext::EpisodeId> UpNext::split(const QString& id) {
  // The last underscore parts the two, so a series id may contain some itself: "a_b_7" gives "a_b"
  // and "7". An empty half gives none.
  const qsizetype cut = id.lastIndexOf(u'_');
  if (cut <= 0 || cut == id.size() - 1) return std::nullopt;
  return EpisodeId{id.first(cut), id.sliced(cut + 1)};
}

QString UpNext::seriesOf(const QString& id) {
  const auto parts = split(id);
  return parts ? parts->series : id;
}

QString UpNext::seriesName(const QString& title) {
  const qsizetype cut = title.indexOf(seriesSeparator);
  return cut > 0 ? title.first(cut) : title;
}

std::optional<Episode> UpNext::after(QList<Episode> episodes, const QString& episodeId) {
  // Episodes with equal numbers keep the order of the list. The list is a copy, so the caller's
  // order stays.
  std::ranges::stable_sort(episodes, {},
                           [](const Episode& e) { return std::pair(e.season, e.episodeNum); });
  const auto found = std::ranges::find(episodes, episodeId, &Episode::id);
  // The distance is 0 for an unknown episode and 1 for the last; neither has a successor.
  if (episodes.end() - found < 2) return std::nullopt;
  return *std::next(found);
}

MediaItem UpNext::itemFor(const Episode& episode, const MediaItem& sibling) {
  return {.kind = MediaKind::series,
          .id = seriesOf(sibling.id) + u'_' + episode.id,
          .name =
              u"%1 — S%2E%3 · %4"_qs.arg(seriesName(sibling.name), QString::number(episode.season),
                                         QString::number(episode.episodeNum), episode.title),
          .cover = episode.cover.isEmpty() ? sibling.cover : episode.cover,
          .ext = episode.containerExtension};
}

QString UpNext::prettyTitle(const QString& title) {
  static const Pattern mark(uR"(^\s*S(\d{1,2})\s*E(\d{1,3})\b)", Pattern::IgnoreCase);
  const qsizetype cut = title.indexOf(seriesSeparator);
  if (cut <= 0) return title;
  const QString series = title.first(cut).trimmed();
  const QString rest = title.sliced(cut + seriesSeparator.size());
  const Match numbers = mark.match(rest);
  if (!numbers) return title;

  // Going through numbers drops leading zeros: "S01E02" becomes "S1 E2".
  const QString head =
      series + u" — S%1 E%2"_qs.arg(numbers.view(1).toInt()).arg(numbers.view(2).toInt());
  // Everything behind the first separator is the name, even when it contains another " · ".
  const QString name = episodeName(rest.section(nameSeparator.toString(), 1), series);
  return name.isEmpty() ? head : head + nameSeparator.toString() + name;
}
