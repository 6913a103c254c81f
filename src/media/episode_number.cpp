#include "media/episode_number.h"

#include "base/pattern.h"

namespace {

/// Most titles have no such place, which the patterns take longer to see.
bool mayCountEpisodes(QStringView title) {
  for (qsizetype at = 1; at < title.size(); ++at)
    if (title[at] >= u'0' && title[at] <= u'9' && QStringView(u"eExX").contains(title[at - 1]))
      return true;
  return false;
}

} // namespace

std::optional<EpisodeMark> EpisodeMark::in(const QString& title) {
  if (!mayCountEpisodes(title)) return std::nullopt;
  static const Pattern mark(uR"(\bS(\d{1,4})[\s.-]*E(\d{1,4})(?:[\s.&+-]*E\d{1,4})*\b)",
                            Pattern::IgnoreCase);
  static const Pattern crossed(uR"(\b(\d{1,2})x(\d{2})\b)", Pattern::IgnoreCase);
  Match found = mark.match(title);
  if (!found) found = crossed.match(title);
  if (!found) return std::nullopt;
  return EpisodeMark{{found.view(1).toInt(), found.view(2).toInt()}, found.start(), found.end()};
}

std::optional<EpisodeNumber> EpisodeNumber::in(const QString& title) {
  const auto mark = EpisodeMark::in(title);
  return mark ? std::optional(mark->number) : std::nullopt;
}
