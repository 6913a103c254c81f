#pragma once

// Keys derived from a title and its provider fields, by which cards are matched and sorted.
// All are pure and may be called from any thread.

#include "media/raw_fields.h"

#include <QSet>
#include <QString>

class Pattern;

struct ItemKeys {
  qint64 ts = 0; ///< See `addedTs`.
  int yr = 0;    ///< See `releaseYear`.
  int rd = 0;    ///< See `releaseDateKey`.
  bool adult = false;
};

/// Only letters and digits, without accents and a leading article: "Les Misérables" gives
/// "miserables".
QString normTitle(const QString& title);
/// What the films of one series share: "rocky iii" gives "rocky".
QString sagaKey(const QString& text);

/// What a card needs of a provider's row.
inline constexpr std::string_view cardFields[] = {
    "added", "last_modified", "name", "releasedate", "releaseDate", "release_date", "year",
    "_url",  "_stalker_cmd",  "_q",   "_lang",       "_langs",      "_ids",         "_cats"};

/// When the provider added the title, or an episode to a series, as a number to sort by; 0 when it
/// doesn't tell.
qint64 addedTs(const RawFields& raw);
/// 0 when there is none.
int releaseYear(const QString& name, const RawFields& raw);
/// YYYYMMDD; YYYY0000 when only the year is known; else 0.
int releaseDateKey(const QString& name, const RawFields& raw);
ItemKeys itemKeys(const QString& name, const QString& categoryId, const RawFields& raw,
                  const QSet<QString>& adultCategoryIds);

/// Finds a date such as 2010-07-16; its groups are year, month and day.
const Pattern& ymdRegex();
