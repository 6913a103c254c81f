#pragma once

// The small steps that the cleaning, the tags, the grouping and the keys of titles share.
// Years are numbers here, and 0 is none. Other folders use `Quality`.

#include "media/title_reading.h"

#include <QStringList>

namespace TitleText {

/// No later than next year.
bool isPlausibleYear(int year);
QString yearText(int year);
/// 0 unless the text is four digits.
int yearIn(QStringView text);

/// Sellers frame their tags with all sorts of bars and ornaments, and raise the letters of others:
/// "┃FR┃ Up ᴴᴰ ➤" becomes "|FR| Up HD |", which is what the patterns for titles look for.
QString withPlainSigns(const QString& title);

/// Every run of white space becomes one space; none is left at the ends.
QString collapsed(QStringView text);

/// What `\s` matches, which is not quite `QChar::isSpace`.
bool isBlank(QChar c);
QString withoutDates(const QString& title);

/// A cleaned title, parted before its trailing year.
struct TitleAndYear {
  QString title;
  int year = 0;
};
/// The whole title and 0, unless a plausible year follows at least two characters.
TitleAndYear splitTrailingYear(const QString& clean);
/// The title without its trailing year, when that is `year` or the marked one. Where the year
/// stands apart, as in "Dracula 2000 (2000)", the title keeps its own.
[[nodiscard]] QString withoutConfirmedYear(const TitleReading& title, int year);

/// A film's cleaned title with the part that is `written` in brackets, "Der Seewolf (Teil 2)".
QString withPart(QString title, const QString& written);

/// "4K", "FHD", "HD", "SD" or nothing, for a `Quality::qRank`.
QString qualityOfRank(int rank);
/// The distinct languages of a card, from those of its versions: "MULTI", "VF", "VOSTFR" and "VO"
/// in this order, then the codes.
QStringList orderedLanguages(QStringList ofVersions);

} // namespace TitleText
