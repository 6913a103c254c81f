/*
 * Turns the summaries of earlier episodes into a short recap by way of the backend's chat. `build`
 * looks in its cache first; otherwise `grounding` picks and orders the summaries, `promptFor`
 * wraps them in instructions and `write` sends them off.
 */
#include "metadata/series_recap.h"

#include "backend/backend.h"
#include "base/cache.h"
#include "media/episode_number.h"
#include "ui/texts/languages.h"

namespace {

constexpr qsizetype mostLines = 40;

Json promptFor(const QString& series, int season, int episode, const QStringList& lines) {
  const QString rules =
      u"You write a \"previously on\" recap for someone resuming a TV series. Use ONLY the episode "
      u"summaries provided: add no fact, name or event that is not in them. Reveal nothing after "
      u"the episodes provided. 6 to 8 sentences, flowing prose, no title, no list, in %1."_qs.arg(
          Language::current().englishName);
  // The four texts go into one `arg` call, which replaces all places in one pass. Chained calls
  // would also replace a "%1" that happens to stand in a summary.
  const QString question =
      u"Series: %1. The viewer is about to watch season %2, episode %3. Summaries of the episodes "
      u"before it:\n\n%4"_qs.arg(series, QString::number(season), QString::number(episode),
                                 lines.join(u'\n'));
  return Json::array({{{"role", "system"}, {"content", rules}}, //
                      {{"role", "user"}, {"content", question}}});
}

QCoro::Task<std::optional<QString>> write(QString series, int season, int episode,
                                          QStringList lines) {
  // A single summary is too little for a recap, so the chat isn't asked at all.
  if (lines.size() < 2) co_return std::nullopt;
  const auto answer = co_await Backend::aiChat(promptFor(series, season, episode, lines), 500, 0.3);
  const QString text = answer.value_or(QString()).trimmed();
  co_return text.isEmpty() ? std::nullopt : std::optional(text);
}

} // namespace

QCoro::Task<std::optional<QString>> SeriesRecap::build(QString seriesName, Seasons seasons,
                                                       int season, int episode) {
  static Cache<QString, std::optional<QString>> recaps(200, Keep::results(Keep::always));
  // The name is appended rather than passed to `arg`, and comes last, so neither a "%1" nor a "|"
  // in it can disturb the other parts. The summaries are no part of the key.
  const QString key = u"%1|%2|%3|"_qs.arg(season).arg(episode).arg(I18n::code()) + seriesName;
  return recaps.get(
      key, [&] { return write(seriesName, season, episode, grounding(seasons, season, episode)); });
}

QStringList SeriesRecap::grounding(const Seasons& seasons, int season, int episode) {
  QStringList lines;
  // Starting at season 1 leaves out season 0 and its specials.
  for (auto one = seasons.lowerBound(1); one != seasons.cend() && one.key() <= season; ++one) {
    QList<TmdbEpisode> episodes = one.value();
    std::ranges::stable_sort(episodes, {}, &TmdbEpisode::number);
    for (const TmdbEpisode& earlier : std::as_const(episodes)) {
      // The sort above makes this `break` right: no later episode of the list can lie before the
      // one about to be watched. For season 2, episode 2, that lets through all of season 1 and
      // S2E1.
      if (one.key() == season && earlier.number >= episode) break;
      const QString summary = earlier.overview.trimmed();
      if (summary.isEmpty()) continue;
      const QString name = earlier.name.isEmpty() ? QString() : u" « %1 »"_qs.arg(earlier.name);
      lines << EpisodeNumber{one.key(), earlier.number}.label() + name + u" : "_qs + summary;
    }
  }
  // `last` must not be asked for more than there is, hence the minimum. Of 55 lines, the 16th to
  // the 55th remain, so the oldest are dropped.
  return lines.last(std::min(lines.size(), mostLines));
}
