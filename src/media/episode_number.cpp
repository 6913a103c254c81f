#include "media/episode_number.h"

#include "base/pattern.h"

namespace {

/// Most titles have no such place, which the patterns take longer to see: a digit behind the last
/// letter of a word for "episode", or behind an "x".
bool mayCountEpisodes(QStringView title) {
  QChar before;
  for (const QChar letter : title) {
    if (letter >= u'0' && letter <= u'9' && QStringView(u"eExXpPoOgG").contains(before))
      return true;
    if (letter != u' ' && letter != u'.') before = letter;
  }
  return false;
}

} // namespace

std::optional<EpisodeMark> EpisodeMark::in(const QString& title) {
  if (!mayCountEpisodes(title)) return std::nullopt;
  // A single letter stands at its number: "Ocean's 12 e 13" are two films.
  static const Pattern mark(
      uR"(\b(?:[ST]|(?:Season|Saison|Staffel|Stagione|Temporada|Seizoen)[\s.]*)(\d{1,4}))"
      uR"([\s.,:|/-]*)"
      uR"((?:E|(?:Ep|[EÉ]pisode|Epis[oó]dio|Folge|Cap[ií]tulo|Cap|Aflevering)[\s.]*)(\d{1,4}))"
      uR"((?:[\s.&+-]*E\d{1,4})*\b)",
      Pattern::IgnoreCase);
  static const Pattern crossed(uR"(\b(\d{1,2})x(\d{2,3})\b)", Pattern::IgnoreCase);
  Match found = mark.match(title);
  if (!found) found = crossed.match(title);
  if (!found) return std::nullopt;
  return EpisodeMark{{found.view(1).toInt(), found.view(2).toInt()}, found.start(), found.end()};
}

std::optional<EpisodeNumber> EpisodeNumber::in(const QString& title) {
  const auto mark = EpisodeMark::in(title);
  return mark ? std::optional(mark->number) : std::nullopt;
}
