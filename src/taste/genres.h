#pragma once

#include "media/genre_words.h"

#include <QList>

/// A sort of title that the quiz or tonight's recommender asks about.
struct Genre {
  QString stored;    ///< its name in the taste profile, whatever the language
  QString label;     ///< in the interface's language
  FilmGenres genres; ///< any of them is one
  QString icon{};
};

QList<Genre> quizGenres();
/// The last one, "anything", has no genres.
QList<Genre> tonightMoods();
/// The one name that a genre has in the taste profile, however the quiz, the movie database or an
/// earlier version wrote it.
QString storedGenre(const QString& name);
/// A genre of the taste profile as a person reads it.
QString genreLabel(const QString& stored);
