#pragma once

#include <QString>

/// What a provider's title says, such as "FR| 12 | Le Parrain (1972) FHD", read in one walk over
/// its words.
struct TitleReading {
  /// Of a series, "Saison 2" behind the title is a mark; a film may be called "Open Season 2".
  static TitleReading of(const QString& written, bool isSeries = false);

  QString title;            ///< Without marks; as written when nothing would be left.
  QString language;         ///< See `Quality::languageOf`.
  bool isInFrench = false;  ///< Some mark says that it can be heard in French,
  bool isInEnglish = false; ///< or in English or its own language.
  QString season;           ///< "S02"
  int year = 0;             ///< Marked as the year.
  bool yearIsApart = false; ///< `title` doesn't hold that year: one at its end is its own.
  bool isRanked = false;    ///< "FR| 12 |"
  qsizetype start = 0;      ///< Of the title, in the text with plain signs.
};
