#include "media/episode_number.h"

#include "base/pattern.h"

std::optional<EpisodeMark> EpisodeMark::in(const QString& title) {
  static const Pattern mark(uR"(\bS(\d{1,4})[\s.-]*E(\d{1,4})(?:[\s.&+-]*E\d{1,4})*\b)",
                            Pattern::IgnoreCase);
  const Match found = mark.match(title);
  if (!found) return std::nullopt;
  return EpisodeMark{{found.view(1).toInt(), found.view(2).toInt()}, found.start(), found.end()};
}

std::optional<EpisodeNumber> EpisodeNumber::in(const QString& title) {
  const auto mark = EpisodeMark::in(title);
  return mark ? std::optional(mark->number) : std::nullopt;
}
