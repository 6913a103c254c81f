#pragma once

// The small steps that the cleaning, the tags, the grouping and the keys of titles share.
// Years are numbers here, and 0 is none. Other folders use `Quality`.

#include <QString>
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

/// `Quality::cleanTitle` without its memo, which a pass over a whole catalog would only churn.
QString cleaned(const QString& title);
int markedYear(const QString& title);
bool hasRankTag(const QString& title);
/// "FR" in "FR - Up" or "FR: Up"; empty when the title begins otherwise.
QString codeBeforeDash(const QString& plainTitle);
QString withoutCountryCodes(const QString& title);
QString withoutDates(const QString& title);

/// A cleaned title, parted before its trailing year.
struct TitleAndYear {
  QString title;
  int year = 0;
};
/// The whole title and 0, unless a plausible year follows at least two characters.
TitleAndYear splitTrailingYear(const QString& clean);
/// `clean` without its trailing year, when that is `year` or the one marked in `original`.
[[nodiscard]] QString withoutConfirmedYear(const QString& clean, const QString& original, int year);

/// "4K", "FHD", "HD", "SD" or nothing, for a `Quality::qRank`.
QString qualityOfRank(int rank);
/// The distinct languages of a card, from those of its versions: "MULTI", "VF", "VOSTFR" and "VO"
/// in this order, then the codes.
QStringList orderedLanguages(QStringList ofVersions);

} // namespace TitleText
