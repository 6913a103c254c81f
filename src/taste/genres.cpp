#include "taste/genres.h"

#include "ui/texts/i18n.h"

#include <QHash>

#include <algorithm>

QList<Genre> quizGenres() {
  using enum FilmGenre;
  return {
      {"Comédie", I18n::l("Comédie", "Comedy"), Comedy},
      {"Action", I18n::l("Action", "Action"), Action},
      {"Horreur", I18n::l("Horreur", "Horror"), Horror},
      {"Thriller", I18n::l("Thriller", "Thriller"), Thriller | Crime},
      {"Romance", I18n::l("Romance", "Romance"), Romance},
      {"Drame", I18n::l("Drame", "Drama"), Drama},
      {"Science-fiction", I18n::l("Science-fiction", "Science fiction"), ScienceFiction},
      {"Animation", I18n::l("Animation", "Animation"), Animation},
  };
}

QList<Genre> tonightMoods() {
  using enum FilmGenre;
  return {
      {"Rire", I18n::l("Rire", "A laugh"), Comedy, "sentiment_very_satisfied"},
      {"Frissonner", I18n::l("Frissonner", "A thrill"), Horror | Thriller, "skull"},
      {"De l'action", I18n::l("De l'action", "Action"), Action | Adventure, "bolt"},
      {"Une histoire forte", I18n::l("Une histoire forte", "A powerful story"), Drama | TrueStory,
       "theater_comedy"},
      {"S'évader", I18n::l("S'évader", "An escape"), ScienceFiction | Fantasy | Adventure,
       "rocket_launch"},
      {"De l'amour", I18n::l("De l'amour", "Romance"), Romance, "favorite"},
      {"Suspense", I18n::l("Suspense", "Suspense"), Thriller | Crime, "fingerprint"},
      {"Peu importe", I18n::l("Peu importe", "Anything"), {}, "casino"},
  };
}

QString storedGenre(const QString& name) {
  using enum FilmGenre;
  static const std::pair<FilmGenre, QString> table[] = {{Comedy, "Comédie"},
                                                        {Action, "Action"},
                                                        {Horror, "Horreur"},
                                                        {Thriller, "Thriller"},
                                                        {Romance, "Romance"},
                                                        {Drama, "Drame"},
                                                        {ScienceFiction, "Science-fiction"},
                                                        {Animation, "Animation"}};
  static QHash<QString, QString> known; // a profile's are read at every look into it
  const QString written = name.trimmed();
  if (const auto found = known.constFind(written); found != known.cend()) return *found;
  const FilmGenres named = genresNamedIn(written);
  const auto stored = std::ranges::find(table, named, &std::pair<FilmGenre, QString>::first);
  return known[written] = stored == std::end(table) ? written : stored->second;
}

QString genreLabel(const QString& stored) {
  for (const Genre& genre : quizGenres() + tonightMoods())
    if (genre.stored == stored) return genre.label;
  return stored;
}
