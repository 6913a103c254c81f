#pragma once

#include <QFlags>
#include <QString>

/// What the names of categories tell of their titles.
enum class FilmGenre {
  Comedy = 1 << 0,
  Action = 1 << 1,
  Adventure = 1 << 2,
  Horror = 1 << 3,
  Thriller = 1 << 4,
  Crime = 1 << 5,
  ScienceFiction = 1 << 6,
  Fantasy = 1 << 7,
  Animation = 1 << 8,
  Drama = 1 << 9,
  TrueStory = 1 << 10, ///< and history
  Romance = 1 << 11,
  Family = 1 << 12, ///< and children
  Documentary = 1 << 13,
};
Q_DECLARE_FLAGS(FilmGenres, FilmGenre)
Q_DECLARE_OPERATORS_FOR_FLAGS(FilmGenres)

/// The genres that a category's name tells in any language of the interface: "DE ★ KOMÖDIE",
/// "Thriller e gialli". What parents care for is known in all languages in which television is
/// sold: horror, thrillers, animation and the family. Any thread.
FilmGenres genresNamedIn(const QString& category, FilmGenres among = ~FilmGenres());
