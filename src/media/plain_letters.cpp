#include "media/plain_letters.h"

#include <QString>

#include <vector>

namespace {

constexpr char32_t endOfAccents = 0x2000;

/// Not accents, but letters that many keyboards lack.
constexpr std::pair<char16_t, QStringView> ligatures[] = {
    {u'æ', u"ae"}, {u'œ', u"oe"}, {u'ß', u"ss"}, {u'þ', u"th"}, {u'ø', u"o"},
    {u'ł', u"l"},  {u'đ', u"d"},  {u'ð', u"d"},  {u'ħ', u"h"},  {u'ı', u"i"},
    {u'ŧ', u"t"},  {u'ς', u"σ"},  {u'²', u"2"},  {u'³', u"3"}};

/// In Cyrillic "й" is a letter of its own.
bool hasAccent(char16_t letter) { return letter < 0x400 || letter >= 0x530 || letter == u'ё'; }

std::vector<QStringView> allPlainLetters() {
  static std::array<char16_t, endOfAccents> bases;
  std::vector<QStringView> all(endOfAccents);
  for (char16_t letter = 0x80; letter < endOfAccents; ++letter) {
    const QString parts = QString(QChar(letter)).normalized(QString::NormalizationForm_D);
    if (parts.size() < 2 || !hasAccent(letter)) continue;
    bases[letter] = parts[0].unicode();
    all[letter] = QStringView(&bases[letter], 1);
  }
  for (const auto& [letter, plain] : ligatures) all[letter] = plain;
  return all;
}

} // namespace

QStringView plainLetters(char32_t letter) {
  static const std::vector<QStringView> all = allPlainLetters();
  return letter < 0x80 || letter >= endOfAccents ? QStringView() : all[letter];
}

bool isWordLetter(char32_t letter) {
  const bool mayBeVowelSign = letter >= 0x900 && letter < 0x1ab0; // from India to Indonesia
  return QChar::isLetterOrNumber(letter) || (mayBeVowelSign && QChar::isMark(letter));
}
