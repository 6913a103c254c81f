#pragma once

#include <QList>
#include <QStringList>

/// A sort of title that the quiz or tonight's recommender asks about.
struct Genre {
  QString stored;       ///< its name in the taste profile, whatever the language
  QString label;        ///< in the interface's language
  QStringList keywords; ///< what the lower-case names of its categories hold
  QString icon{};
};

QList<Genre> quizGenres();
/// The last one, "anything", has no keywords.
QList<Genre> tonightMoods();
/// The one name that a genre has in the taste profile, however the quiz, the movie database or an
/// earlier version wrote it.
QString storedGenre(const QString& name);
/// A genre of the taste profile as a person reads it.
QString genreLabel(const QString& stored);
