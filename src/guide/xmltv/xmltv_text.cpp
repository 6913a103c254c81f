/*
 * Turns XMLTV times into milliseconds, and channel ids and names into keys that can be compared.
 * The time parser works on one view that its helpers shorten from the front, so they must be
 * called in the order of the fields. Keys are lowercase and lose blanks and punctuation.
 */
#include "guide/xmltv/xmltv_text.h"

#include "base/pattern.h"
#include "media/channel_country.h"

#include <chrono>

namespace {

void skipBlanks(std::string_view& text) {
  // Text of blanks alone gives `npos`, which the minimum turns into the whole length, so the view
  // ends up empty.
  text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
}

/// Takes exactly `count` digits off the front, or nothing.
std::optional<int> takeDigits(std::string_view& text, size_t count) {
  if (text.size() < count) return std::nullopt;
  int number = 0;
  for (const char digit : text.substr(0, count)) {
    if (digit < '0' || digit > '9') return std::nullopt;
    number = 10 * number + (digit - '0');
  }
  // Reached only once all digits fit, so a failed try leaves the view whole for the next reader.
  text.remove_prefix(count);
  return number;
}

std::chrono::minutes offsetOf(std::string_view text) {
  skipBlanks(text);
  if (!text.starts_with('+') && !text.starts_with('-')) return {};
  const int sign = text.front() == '-' ? -1 : 1;
  text.remove_prefix(1);
  const auto hours = takeDigits(text, 2);
  // "-0330" becomes -210 minutes; a sign without two digits behind it counts as no offset.
  return std::chrono::minutes(hours ? sign * (*hours * 60 + takeDigits(text, 2).value_or(0)) : 0);
}

/// Letters and digits of every script, with the marks that are vowels in some.
bool isKept(QChar letter) {
  return letter.isLetterOrNumber() || letter.category() == QChar::Mark_SpacingCombining;
}

} // namespace

std::optional<qint64> Xmltv::parseTime(std::string_view text) {
  using namespace std::chrono;
  skipBlanks(text);
  const auto y = takeDigits(text, 4);
  const auto mo = takeDigits(text, 2);
  const auto d = takeDigits(text, 2);
  const auto h = takeDigits(text, 2);
  const auto mi = takeDigits(text, 2);
  if (!y || !mo || !d || !h || !mi) return std::nullopt;
  const seconds s(takeDigits(text, 2).value_or(0));
  // Fields run over into the next, since some guides end a day at 24:00.
  const sys_days firstOfMonth = year(*y) / January / 1 + months(*mo - 1);
  // "202401012400 +0100" has no seconds, runs 24 hours past the start of 1 January and gives 23:00
  // UTC that day.
  const auto time = firstOfMonth + days(*d - 1) + hours(*h) + minutes(*mi) + s - offsetOf(text);
  return milliseconds(time.time_since_epoch()).count();
}

QString Xmltv::normId(const QString& id) {
  static const Pattern domain(uR"(\.[a-z]{2,3}$)");
  // Lowercase comes first because the pattern knows no capitals, and the ending goes before its
  // dot is dropped.
  return domain.replaced(id.toLower(), u"").removeIf([](QChar letter) { return !isKept(letter); });
}

QString Xmltv::normName(const QString& name) {
  constexpr QStringView accented = u"àâéèêëîïôöùûüç";
  // Matches `accented` place by place, so both need the same length and order.
  constexpr QStringView plain = u"aaeeeeiioouuuc";
  QString key;
  for (const QChar letter : ChannelCountry::bareName(name).toLower()) {
    if (letter == u'+')
      key += u"plus";
    else if (letter == u'&')
      key += u"and";
    else if (const qsizetype place = accented.indexOf(letter); place >= 0)
      key += plain[place];
    else if (isKept(letter))
      key += letter;
  }
  return key;
}
