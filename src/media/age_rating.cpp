#include "media/age_rating.h"

#include "base/pattern.h"

#include <QHash>

std::optional<int> AgeRating::minAge(const QString& certification) {
  static const QHash<QString, int> ages{
      {"U", 0},      {"TP", 0},           {"G", 0},     {"TV-Y", 0},   {"TV-G", 0},
      {"ALL", 0},    {"TOUS PUBLICS", 0}, {"TV-Y7", 7}, {"PG", 10},    {"TV-PG", 10},
      {"PG-13", 13}, {"TV-14", 14},       {"R", 17},    {"NC-17", 18}, {"TV-MA", 18},
      {"X", 18}};
  static const Pattern digits(uR"(\d{1,2})");
  constexpr int highestAge = 21;

  const QString text = certification.trimmed().toUpper();
  if (const auto known = ages.find(text); known != ages.end()) return *known;
  const Match number = digits.match(text);
  if (!number || number.view().toInt() > highestAge) return std::nullopt;
  return number.view().toInt();
}

QString AgeRating::label(const QString& certification, const TextChooser& l) {
  const auto age = minAge(certification);
  if (!age) return certification.trimmed();
  return age == 0 ? l("Tous publics", "All ages") : u"%1+"_qs.arg(*age);
}

bool AgeRating::blocked(const QString& certification, int maxAge) {
  return maxAge > 0 && minAge(certification).value_or(0) > maxAge;
}
