#include "media/up_next.h"

#include "base/pattern.h"

#include <algorithm>

namespace {

constexpr QStringView seriesSeparator = u" — ";
constexpr QStringView nameSeparator = u" · ";

QString withoutYears(const QString& text) {
  static const Pattern year(uR"(\b(?:19|20)\d{2}\b)");
  return year.replaced(text, u"");
}

QString lettersOf(const QString& text) {
  QString letters = text.toLower();
  letters.removeIf([](QChar c) { return !c.isLetterOrNumber(); });
  return letters;
}

/// Providers often fill an episode's name with its number, or with the name of the series.
bool saysSomething(const QString& name, const QString& series) {
  static const Pattern mark(uR"(\bS\d{1,2}\s*E\d{1,3}\b)", Pattern::IgnoreCase);
  static const Pattern number(uR"((?:^|\s)(?:episode|[éÉ]pisode|[éÉ]p|ep)\.?\s*\d+\b)",
                              Pattern::IgnoreCase);
  const QString rest = lettersOf(number.replaced(withoutYears(mark.replaced(name, u"")), u""));
  return !rest.isEmpty() && rest != lettersOf(series) && rest != lettersOf(withoutYears(series));
}

} // namespace

std::optional<UpNext::EpisodeId> UpNext::split(const QString& id) {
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
  std::ranges::stable_sort(episodes, {},
                           [](const Episode& e) { return std::pair(e.season, e.episodeNum); });
  const auto found = std::ranges::find(episodes, episodeId, &Episode::id);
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
  static const Pattern languageTag(
      uR"(^(?:FR|VF|VFF|VFQ|VO|VOST|VOSTFR|EN|ENG|MULTI|TRUEFRENCH)\b[\s|:\-]*)",
      Pattern::IgnoreCase);

  const qsizetype cut = title.indexOf(seriesSeparator);
  if (cut <= 0) return title;
  const QString series = title.first(cut).trimmed();
  const QString rest = title.sliced(cut + seriesSeparator.size());
  const Match numbers = mark.match(rest);
  if (!numbers) return title;

  const QString head =
      series + u" — S%1 E%2"_qs.arg(numbers.view(1).toInt()).arg(numbers.view(2).toInt());
  const QString name =
      languageTag.replaced(rest.section(nameSeparator.toString(), 1).trimmed(), u"").trimmed();
  return saysSomething(name, series) ? head + nameSeparator.toString() + name : head;
}
