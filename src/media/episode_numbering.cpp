#include "media/episode_numbering.h"

#include "base/pattern.h"
#include "media/episode_number.h"

#include <QMap>
#include <QSet>

namespace {

bool isUnnumbered(const Episode* episode) { return episode->episodeNum < 1; }

/// 0 when the title tells none.
int numberIn(const QString& title) {
  if (const auto number = EpisodeNumber::in(title)) return number->episode;
  // "Dark - Episode 3": what episodes are called is known behind a season only.
  for (qsizetype at = 0; at < title.size(); ++at) {
    if (!title[at].isLetter() || (at > 0 && title[at - 1].isLetterOrNumber())) continue;
    const auto mark = EpisodeMark::in(u"S1 "_qs + title.sliced(at));
    if (mark && mark->start == 0) return mark->number.episode;
  }
  static const Pattern leading(uR"(^\s*(\d{1,3})\s*(?:[.:)–-]|$))"); // "03 - Secrets"
  const Match number = leading.match(title);
  return number ? number.view(1).toInt() : 0;
}

void numberSeason(const QList<Episode*>& season) {
  QSet<int> taken;
  for (const Episode* episode : season) taken << episode->episodeNum;
  const auto number = [&](Episode* episode, int wanted) {
    episode->episodeNum = wanted;
    taken << wanted;
  };
  for (Episode* episode : season)
    if (isUnnumbered(episode))
      if (const int told = numberIn(episode->title); told > 0 && !taken.contains(told))
        number(episode, told);
  for (qsizetype place = 0; place < season.size(); ++place) {
    const bool isPilot = place == 0 && taken.contains(1); // which some count as 0
    if (!isUnnumbered(season[place]) || isPilot) continue;
    int next = int(place) + 1;
    while (taken.contains(next)) ++next;
    number(season[place], next);
    season[place]->isNumberGuessed = true;
  }
}

} // namespace

void numberEpisodes(QList<Episode>& episodes) {
  QMap<int, QList<Episode*>> seasons;
  for (Episode& episode : episodes) seasons[episode.season] << &episode;
  for (const QList<Episode*>& season : std::as_const(seasons)) numberSeason(season);
}
