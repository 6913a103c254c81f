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

[[nodiscard]] QList<Genre> quizGenres();
/// The last one, "anything", has no keywords.
[[nodiscard]] QList<Genre> tonightMoods();
/// A genre of the taste profile as a person reads it.
[[nodiscard]] QString genreLabel(const QString& stored);
