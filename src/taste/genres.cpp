#include "taste/genres.h"

#include "ui/texts/i18n.h"

#include <QHash>

QList<Genre> quizGenres() {
  return {
      {"Comédie", I18n::l("Comédie", "Comedy"), {"coméd", "comed", "humour"}},
      {"Action", I18n::l("Action", "Action"), {"action"}},
      {"Horreur", I18n::l("Horreur", "Horror"), {"horreur", "horror", "épouvante", "epouvante"}},
      {"Thriller", I18n::l("Thriller", "Thriller"), {"thriller", "policier", "crime", "polar"}},
      {"Romance", I18n::l("Romance", "Romance"), {"romance", "romantiq", "amour"}},
      {"Drame", I18n::l("Drame", "Drama"), {"drame", "drama"}},
      {"Science-fiction",
       I18n::l("Science-fiction", "Science fiction"),
       {"science", "fiction", "sci-fi"}},
      {"Animation", I18n::l("Animation", "Animation"), {"animation", "dessin", "anime"}},
  };
}

QList<Genre> tonightMoods() {
  return {
      {"Rire",
       I18n::l("Rire", "A laugh"),
       {"coméd", "comed", "humour", "sitcom"},
       "sentiment_very_satisfied"},
      {"Frissonner",
       I18n::l("Frissonner", "A thrill"),
       {"horreur", "horror", "épouvante", "epouvante", "thriller"},
       "skull"},
      {"De l'action",
       I18n::l("De l'action", "Action"),
       {"action", "aventure", "adventure"},
       "bolt"},
      {"Une histoire forte",
       I18n::l("Une histoire forte", "A powerful story"),
       {"drame", "drama", "biopic", "histoire"},
       "theater_comedy"},
      {"S'évader",
       I18n::l("S'évader", "An escape"),
       {"science", "fiction", "fantast", "fantasy", "aventure"},
       "rocket_launch"},
      {"De l'amour",
       I18n::l("De l'amour", "Romance"),
       {"romance", "romantiq", "amour"},
       "favorite"},
      {"Suspense",
       I18n::l("Suspense", "Suspense"),
       {"thriller", "policier", "crime", "suspense", "polar"},
       "fingerprint"},
      {"Peu importe", I18n::l("Peu importe", "Anything"), {}, "casino"},
  };
}

QString storedGenre(const QString& name) {
  static const QHash<QString, QString> otherNames{{"comedy", "Comédie"},
                                                  {"horror", "Horreur"},
                                                  {"drama", "Drame"},
                                                  {"science fiction", "Science-fiction"},
                                                  {"science-fiction", "Science-fiction"}};
  const QString written = name.trimmed();
  return otherNames.value(written.toLower(), written);
}

QString genreLabel(const QString& stored) {
  for (const Genre& genre : quizGenres() + tonightMoods())
    if (genre.stored == stored) return genre.label;
  return stored;
}
