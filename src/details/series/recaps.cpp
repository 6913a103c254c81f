/*
 * Shows two kinds of recap in a dialog: one of a single season, written by the backend's AI from
 * episode synopses, and one of the story before a given episode, put together by `SeriesRecap`.
 * The season recap gathers everything behind a spinner and opens its dialog last. The story recap
 * opens the dialog first and fills it in when the text is ready. Both check after waiting whether
 * the result still has a place to go.
 */
#include "details/series/recaps.h"

#include "backend/backend.h"
#include "media/quality.h"
#include "metadata/series_recap.h"
#include "metadata/tmdb.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

// Bounds the length of the prompt for seasons with many episodes.
constexpr qsizetype mostSummaries = 20;
/// Some providers number seasons by their year.
constexpr int mostSeasons = 60;

QString instruction() {
  if (I18n::isFrench())
    return u"Tu résumes une saison de série en français, en 4 phrases MAX, ton chaleureux, SANS "
           "divulguer la fin de saison. Pas de liste, un paragraphe."_qs;
  // Names the interface's language in English, so the code "de" asks for a summary in German.
  return u"You summarise a season of a TV series in %1, in 4 sentences MAX, in a warm tone, "
         "WITHOUT revealing how the season ends. No list, one paragraph."_qs.arg(
             QLocale::languageToString(QLocale::codeToLanguage(I18n::code())));
}

} // namespace

std::optional<Json> seasonRecapMessages(const QString& title, int season,
                                        const QList<TmdbEpisode>& episodes) {
  // Episodes without a synopsis are passed over and don't use up the limit.
  QStringList lines;
  for (const TmdbEpisode& episode : episodes)
    if (!episode.overview.isEmpty() && lines.size() < mostSummaries)
      lines << u"E%1: "_qs.arg(episode.number) + episode.overview;
  if (lines.isEmpty()) return std::nullopt;
  const QString request =
      I18n::isFrench() ? u"Résumé de la saison %1 de \"%2\" à partir de ces synopsis :\n%3"_qs
                       : u"Summary of season %1 of \"%2\" from these episode synopses:\n%3"_qs;
  // All three values go into a single `arg` call, which fills the places in one pass. With chained
  // calls, a "%2" within a title or synopsis would be taken for a place to fill. This form takes
  // only strings, hence the converted season number.
  return Json::array(
      {{{"role", "system"}, {"content", instruction()}},
       {{"role", "user"},
        {"content", request.arg(QString::number(season), title, lines.join(u'\n'))}}});
}

QCoro::Task<> showSeasonRecap(MediaItem series, int tmdbId, int season,
                              std::function<bool()> wanted) {
  const auto episodes = co_await runWithSpinner(Tmdb::season(tmdbId, season));
  // Must precede any use of `value`, which is read only if the wait was not cancelled.
  if (!wanted() || episodes.cancelled) co_return;
  const auto messages =
      seasonRecapMessages(Quality::cleanTitle(series.name), season, *episodes.value);
  if (!messages)
    co_return showToast(I18n::l("Pas assez d'infos pour un recap de cette saison.",
                                "Not enough info to recap this season."));

  const auto answer = co_await runWithSpinner(Backend::aiChat(*messages, 280));
  if (!wanted() || answer.cancelled) co_return;
  // The dialog opens even if the answer failed, with a message in place of the story.
  Pages::get().push(
      "recap",
      {{"title", I18n::l("Recap — Saison %1", "Recap — Season %1").arg(season)},
       {"story", answer.value->value_or(I18n::l("Le recap n'a pas pu être généré — réessaie.",
                                                "Could not generate the recap — try again."))},
       {"button", I18n::l("Fermer", "Close")}});
}

QCoro::Task<> showStorySoFar(MediaItem series, int tmdbId, EpisodeNumber next) {
  // The page may be closed during the requests below; the `QPointer` is then null, which is
  // checked before the text is set.
  const QPointer<Page> dialog = Pages::get().push(
      "recap",
      {{"title",
        I18n::l("Où j’en étais ? · avant %1", "Where was I? · before %1").arg(next.label())}});
  SeriesRecap::Seasons seasons;
  // Seasons are fetched one after another, from 1 up to that of the next episode. For a season
  // numbered 2024 this stops at 60 rather than making 2024 requests.
  for (int season = 1; season <= std::min(next.season, mostSeasons); ++season)
    seasons.insert(season, co_await Tmdb::season(tmdbId, season));
  // Season and episode of `next` are handed over as the point that the recap leads up to.
  const auto story = co_await SeriesRecap::build(series.name, seasons, next.season, next.episode);
  if (!dialog) co_return;
  if (story)
    dialog->setProperty("story", *story);
  else
    dialog->setProperty(
        "text",
        I18n::l(
            "Pas assez d’informations sur cette série pour un résumé fiable. Le résumé ne s’appuie que sur les fiches officielles des épisodes.",
            "Not enough information about this series for a reliable recap. The recap only relies on the official episode summaries."));
}
