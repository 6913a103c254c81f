#include "media/catalog_keys.h"

#include "base/pattern.h"
#include "media/adult_names.h"
#include "media/part_words.h"
#include "media/plain_letters.h"
#include "media/title_text.h"

#include <algorithm>

namespace {

const Pattern inBrackets(uR"(\(.*?\)|\[.*?\])");
const Pattern
    sagaJunk(uR"(\|[^|]{1,6}\||\b(fhd|uhd|hd|sd|4k|multi|vf{1,2}|vostfr|vo|truefrench|french)\b)",
             Pattern::IgnoreCase);
const Pattern subtitleMark(uR"([:\-–—])");
const Pattern sequelWords(uR"(\b(%1|%2)\b.*$)"_qs.arg(PartWords::ofFilms, PartWords::ofSeries),
                          Pattern::IgnoreCase);
/// "The 33" and "Les 3 frères" are no sequels.
const Pattern sequelNumber(uR"((?<!^the|^les|^las|^los|^une|^der|^die|^das)\s)"
                           uR"((\d{1,3}|i{1,3}|iv|v|vi{1,3}|ix|x{1,2}|xi{1,3})(\s|$))",
                           Pattern::IgnoreCase);
const Pattern yearInParentheses(uR"(\(((?:19|20)\d{2})\))");
const Pattern anyYear(uR"(((?:19|20)\d{2}))");

/// YYYYMMDD of the provider's release date; 0 when it gives none.
int preciseReleaseDate(const RawFields& raw) {
  const QString text = raw.firstText({"releasedate", "releaseDate"});
  const Match date = ymdRegex().match(text);
  const int year = TitleText::yearIn(date.view(1));
  if (!date || !TitleText::isPlausibleYear(year)) return 0;
  return year * 10'000 + std::clamp(date.view(2).toInt(), 1, 12) * 100 +
         std::clamp(date.view(3).toInt(), 1, 31);
}

/// Its digits as one number.
qint64 stampIn(const QString& text) {
  constexpr int mostDigits = 16;
  qint64 stamp = 0;
  int digits = 0;
  for (const QChar c : text)
    if (c >= u'0' && c <= u'9' && ++digits <= mostDigits) stamp = 10 * stamp + c.digitValue();
  return stamp;
}

int dateKey(const RawFields& raw, int year) {
  const int precise = preciseReleaseDate(raw);
  return precise ? precise : year * 10'000;
}

} // namespace

QString normTitle(const QString& title) {
  const QString lower = title.toLower();
  QString key;
  key.reserve(lower.size() + 4);
  for (qsizetype at = 0; at < lower.size(); ++at) {
    const bool isPair = lower[at].isHighSurrogate() && at + 1 < lower.size();
    const char32_t c =
        isPair ? QChar::surrogateToUcs4(lower[at], lower[at + 1]) : lower[at].unicode();
    if (c < 0x80 ? (c >= U'a' && c <= U'z') || (c >= U'0' && c <= U'9') : isWordLetter(c)) {
      const QStringView plain = plainLetters(c);
      key += plain.isEmpty() ? QStringView(lower).sliced(at, 1 + isPair) : plain;
    }
    at += isPair;
  }

  constexpr QStringView articles[] = {u"the", u"les", u"le",  u"las", u"la",
                                      u"une", u"un",  u"los", u"el"};
  for (const QStringView article : articles)
    if (key.size() > article.size() + 2 && key.startsWith(article))
      return key.sliced(article.size());
  return key;
}

QString sagaKey(const QString& text) {
  const QString bare = sagaJunk.replaced(inBrackets.replaced(text.toLower(), u""), u" ");
  QStringView key = bare;
  if (const Match mark = subtitleMark.match(key)) key.truncate(mark.start());
  if (const Match words = sequelWords.match(key)) key.truncate(words.start());
  if (const Match number = sequelNumber.match(key))
    if (!key.first(number.start()).trimmed().isEmpty()) key.truncate(number.start());
  return TitleText::collapsed(key);
}

qint64 addedTs(const RawFields& raw) {
  const qint64 added = stampIn(raw.text("added"));
  return added ? added : stampIn(raw.text("last_modified"));
}

int releaseYear(const QString& name, const RawFields& raw) {
  const auto yearBy = [](const Pattern& pattern, const QString& text) {
    return TitleText::yearIn(pattern.match(text).view(1));
  };
  const QString title = raw.firstText({"name"}, name);
  int year = yearBy(yearInParentheses, title);
  if (!year) year = yearBy(anyYear, raw.firstText({"releasedate", "releaseDate", "year"}));
  if (!year) year = yearBy(anyYear, title);
  return TitleText::isPlausibleYear(year) ? year : 0;
}

int releaseDateKey(const QString& name, const RawFields& raw) {
  return dateKey(raw, releaseYear(name, raw));
}

ItemKeys itemKeys(const QString& name, const QString& categoryId, const RawFields& raw,
                  const QSet<QString>& adultCategoryIds) {
  const int year = releaseYear(name, raw);
  return {.ts = addedTs(raw),
          .yr = year,
          .rd = dateKey(raw, year),
          .adult = (!categoryId.isEmpty() && adultCategoryIds.contains(categoryId)) ||
                   nameLooksAdult(name)};
}

const Pattern& ymdRegex() {
  static const Pattern pattern(uR"(((?:19|20)\d{2})-(\d{2})-(\d{2}))");
  return pattern;
}
