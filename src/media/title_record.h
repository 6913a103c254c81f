#pragma once

#include "media/media_item.h"

#include <QString>

/// All that the grouping asks about one item, read from its title once.
struct TitleRecord {
  explicit TitleRecord(const MediaItem& item);
  TitleRecord() = default;

  /// Takes the trailing year of an undated film's title for its year.
  void adoptTrailingYear(const MediaItem& item);

  QString key;    ///< Equal for the versions of one title.
  QString poster; ///< Of films; see `Quality::posterId`.
  QString language;
  /// Of films: the folded title, without a trailing year that is or may become `year`.
  QString folded;
  QString seasonMark; ///< " (S02)" when the provider lists that season of a series apart.
  size_t keyHash = 0;
  int year = 0;
  int trailingYear = 0; ///< Of films.
  int qualityRank = 0;
  int nameScore = 0;     ///< How well the name would do as the title of the card.
  bool hasMarks = false; ///< The provider's title tells a part, a date or a number.
};

/// Whether two films that share a poster are one film, by their keys.
bool samePosterSameFilm(const QString& key, const QString& otherKey);

/// Puts the part of `bestNamed` and the dates and numbers of `first` back onto a cleaned title.
QString titleWithMarks(QString title, const MediaItem& bestNamed, const MediaItem& first);
