#include "base/bounded_map.h"
#include "base/clock.h"
#include "base/pattern.h"
#include "media/quality.h"
#include "media/title_text.h"

#include <QHash>
#include <algorithm>

namespace {

const Pattern rankTag(uR"(^\s*[|\[\(]?\s*([A-Za-z]{2,3})\s*[|\]\)]\s*\d{1,3}\s*[|\]\)]\s*)");
const Pattern oddTag(uR"(^\s*[|\[\(]\s*(FR|EN|US|UK|ES|DE|IT|PT|AR|BE|CA|NL|PL|TR|RU|QC|LAT|GER|)"
                     uR"(ITA|SPA|ENG|VF|VO|VOST)\s*[|\]\)\[\(]\s*)",
                     Pattern::IgnoreCase);
const Pattern bracket(uR"([\[\(].*?[\]\)])");
const Pattern qualityTags(uR"(\b(4K|UHD|FHD|HD|SD|HQ|HEVC|H ?265|H ?264|x265|x264|2160p|1080p|)"
                          uR"(720p|VFF?|VOSTFR?|VOST|VO|TRUEFRENCH|VF)\b)",
                          Pattern::IgnoreCase);
// These are words of titles too: "The French Connection", "EN - French Kiss", "It Follows".
const Pattern wordTags(uR"(\b(?:MULTI|FRENCH)\b|(?i:\b(?:multi|french)(?=\s*[|\-–—])|)"
                       uR"([|\-–—]\s*(?:multi|french)\s*$))");
const QString codeWords =
    u"(?:FR|EN|US|UK|ES|DE|IT|PT|AR|BE|CA|NL|PL|TR|RU|QC|LAT|GER|ITA|SPA|ENG)"_qs;
/// These count only where a bar or a free dash parts them from the title: "No Country for Old Men".
const QString rareCodes = u"(?:AF|AL|AT|BR|CH|DK|DZ|FI|GR|IE|IN|MX|NO|RO|SE|TN|"
                          u"ARA|DEU|ESP|FRA|NLD|POL|POR|TUR)(?=\\s*\\||\\s+[\\-–—]\\s)"_qs;
/// "It - Chapter Two" and "De-Lovely" begin with a word, and the last word is never a tag.
const Pattern
    codeTags(uR"(^[%2\x85]*(?:(?:%1|%3|(?i:%1)(?=\s*\|)|%4(?=\s*[\-–—]))[%2]++(?![%2\x85]*$))+)"_qs
                 .arg(codeWords, uR"(\s|/\-–—:·)", rareCodes, codeWords.toLower()));
const Pattern dashedCode(uR"(^\s*(%1(?=\s*[\-–—:])|%2))"_qs.arg(codeWords, rareCodes));
const Pattern countryCodes(uR"(^(?:%1\s++(?![|\-–—:]))+)"_qs.arg(codeWords));
/// "(2018) PL", also before a quality.
const Pattern codeAfterYear(
    uR"([\(\[]\s*(?:19|20)\d{2}\s*[\)\]][\s|\-–—]*%1(?=\s*(?:$|[|\[\(]|(?:4K|[FU]?HD)\b)))"_qs.arg(
        codeWords));
/// Where a film was copied from, or a series' season. The short words count in capitals only, since
/// titles have them too.
const Pattern lastTag(
    uR"([\s.]+(?:(?i:(?:HD|HQ)CAM|CAMRIP|HDTS|HDTC|TELESYNC|TELECINE|(?:HD|BD|BR|DVD|WEB)RIP|)"
    uR"(WEB[ .]?DL|DVDSCR|BLU ?RAY|HDLIGHT|HDTV|HDR(?:10)?|10BIT|S\d\d)|CAM|TS)$)");
constexpr qsizetype longestLastTag = 10; // with the blank before it
const Pattern yearInBrackets(uR"([\(\[]\s*((?:19|20)\d{2})\s*[\)\]])");
const Pattern yearAfterSeparator(uR"([|\-–—]\s*((?:19|20)\d{2})\b)");
const Pattern trailingYear(uR"(\s+((?:19|20)\d{2})$)");
const Pattern leadingTags(
    uR"(^\s*(?:[|\[\(]\s*[A-Za-z0-9]{1,4}\s*[|\]\)]\s*)*)"
    uR"((?:(?:%1|%2|VF|VO|VOST|VOSTFR|MULTI)\s*[|\-–—:]\s*)?)"_qs.arg(codeWords, rareCodes));
const Pattern tagOnly(uR"(^(?:fr|vf|vff|vo|vost|vostfr|multi|french|truefrench|4k|fhd|uhd)$)",
                      Pattern::IgnoreCase);
const Pattern dayMonthYear(uR"((?<!\d)(\d{1,2})[./-](\d{1,2})[./-]((?:19|20)\d{2})(?!\d))");
const Pattern yearMonthDay(uR"((?<!\d)((?:19|20)\d{2})[./-](\d{1,2})[./-](\d{1,2})(?!\d))");
const Pattern orientation(uR"(\((v|h|vert\.?|horiz\.?)\))", Pattern::IgnoreCase);
const Pattern sequenceNumber(uR"([(\[]\s*(\d{1,3}|\d{5,})\s*[)\]])");

/// What `\s` matches, which is not quite `QChar::isSpace`.
bool isBlank(QChar c) { return c == u'\ufeff' || (c.isSpace() && c != u'\x85'); }

bool isSeparator(QChar c) {
  return c == u'|' || c == u'/' || c == u'-' || c == u':' || c == u'·' || c == u'–' || c == u'—';
}

template <class IsGap> QString joinedBySpaces(QStringView text, IsGap isGap) {
  QString words(text.size(), Qt::Uninitialized);
  QChar* const begin = words.data();
  QChar* end = begin;
  for (const QChar c : text) {
    if (!isGap(c))
      *end++ = c;
    else if (end != begin && end[-1] != u' ')
      *end++ = u' ';
  }
  words.truncate(end - begin);
  return std::move(words).trimmed();
}

constexpr QStringView bars = u"¦ǀǁ‖∣∥⎮⏐│┃┆┇┊┋╎╏║▌▍▎▏▐▕❘❙❚｜￨";

/// A letter or digit of a tag such as "ᴴᴰ" or "¹⁰⁸⁰ᵖ", but not that of "Alien³".
bool isRaised(QStringView text, qsizetype at) {
  const auto isSuper = [&](qsizetype i) {
    return i >= 0 && i < text.size() && text[i].decompositionTag() == QChar::Super &&
           text[i].decomposition().size() == 1;
  };
  const auto isBeyondLatin1 = [&](qsizetype i) { return isSuper(i) && text[i] > u'\xff'; };
  return isBeyondLatin1(at) || (isSuper(at) && (isBeyondLatin1(at - 1) || isBeyondLatin1(at + 1)));
}

/// Marks of the writing direction, and the one that makes a sign an emoji.
bool isInvisible(QChar c) {
  return (c >= u'\u200e' && c <= u'\u200f') || (c >= u'\u202a' && c <= u'\u202e') ||
         (c >= u'\u2066' && c <= u'\u2069') || c == u'\ufe0f';
}

/// Half of a flag or of another emoji.
bool isOfEmoji(QStringView text, qsizetype at) {
  const QChar first = text[at].isLowSurrogate() && at > 0 ? text[at - 1] : text[at];
  return first >= u'\xd83c' && first <= u'\xd83e';
}

/// "Ⓖ", "➤", "◉", "⚡" or "★", unless it is part of a word such as "Lucky☆Star", or a heart.
bool isOrnament(QStringView text, qsizetype at) {
  const char16_t c = text[at].unicode();
  const bool isOne = (c >= u'①' && c <= u'⓿') || (c >= u'■' && c <= u'◿') || c == u'★' ||
                     c == u'☆' || c == u'⚡' || c == u'⭐' || (c >= u'✁' && c <= u'❟') ||
                     (c >= u'➔' && c <= u'➾') || isOfEmoji(text, at);
  const auto isLetter = [&](qsizetype i) {
    return i >= 0 && i < text.size() && text[i].isLetterOrNumber();
  };
  return isOne && !(isLetter(at - 1) && isLetter(at + 1));
}

/// `title` has plain signs.
qsizetype endOfLeadingTags(QStringView title) {
  return std::max<qsizetype>(0, leadingTags.match(title).end());
}

QString isoDate(const Match& date, int yearGroup, int dayGroup) {
  return u"%1-%2-%3"_qs.arg(date.view(yearGroup), date.text(2).rightJustified(2, u'0'),
                            date.text(dayGroup).rightJustified(2, u'0'));
}

bool isPictureHeight(QStringView number) {
  constexpr QStringView heights[] = {u"360", u"480", u"540", u"576", u"720"};
  return std::ranges::count(heights, number) > 0;
}

/// Cards are drawn again and again, and each time ask for the same titles.
class CleanTitleMemo {
public:
  QString of(const QString& title) {
    if (!_cleaned.contains(title)) _cleaned.put(title, TitleText::cleaned(title));
    return *_cleaned.find(title);
  }

private:
  BoundedMap<QString, QString> _cleaned{4096};
};

} // namespace

bool TitleText::isPlausibleYear(int year) {
  // The local calendar is slow, and an import asks several times for each title.
  thread_local qint64 askedInMinute = -1;
  thread_local int thisYear = 0;
  if (const qint64 minute = Clock::nowMs() / 60'000; minute != askedInMinute) {
    askedInMinute = minute;
    thisYear = Clock::now().date().year();
  }
  return year <= thisYear + 1;
}

QString TitleText::yearText(int year) { return year > 0 ? QString::number(year) : QString(); }

int TitleText::yearIn(QStringView text) {
  if (text.size() != 4) return 0;
  int year = 0;
  for (const QChar c : text) {
    if (c < u'0' || c > u'9') return 0;
    year = 10 * year + (c.unicode() - u'0');
  }
  return year;
}

QString TitleText::withPlainSigns(const QString& title) {
  // Nearly all titles are Latin, and without a way out this loop takes many letters a step.
  bool mayHaveSome = false;
  for (const QChar c : title) mayHaveSome |= c == bars[0] || c >= bars[1];
  if (!mayHaveSome) return title;
  QString plain;
  plain.reserve(title.size() + 1);
  for (qsizetype i = 0; i < title.size(); ++i) {
    if (isInvisible(title[i])) continue;
    if (bars.contains(title[i])) {
      plain += u'|';
    } else if (isOrnament(title, i)) {
      if (!plain.endsWith(u'|')) plain += u'|';
    } else if (isRaised(title, i)) {
      const QString letter = title[i].decomposition();
      const bool beginsTag = !letter[0].isLower() && i > 0 && !isRaised(title, i - 1);
      if (beginsTag && title[i - 1].isLetterOrNumber()) plain += u' '; // "Arteᴴᴰ"
      plain += letter;
    } else {
      plain += title[i];
    }
  }
  return plain;
}

QString TitleText::collapsed(QStringView text) { return joinedBySpaces(text, isBlank); }

QString TitleText::cleaned(const QString& title) {
  QString text = oddTag.replaced(rankTag.replaced(withPlainSigns(title), u"$1| "), u"$1| ");
  text = bracket.replaced(codeAfterYear.replaced(text, u" "), u" ");
  text = wordTags.replaced(qualityTags.replaced(text, u" "), u" ");
  const qsizetype start = std::max<qsizetype>(0, codeTags.match(text).end());
  text = joinedBySpaces(QStringView(text).sliced(start),
                        [](QChar c) { return isBlank(c) || isSeparator(c); });
  QStringView rest = text;
  const auto isJunk = [](QChar c) { return c == u' ' || c == u'.'; };
  while (!rest.isEmpty() && isJunk(rest.front())) rest = rest.sliced(1);
  for (Match tag; rest.size() > 0; rest.truncate(tag.start())) {
    while (!rest.isEmpty() && isJunk(rest.back())) rest.chop(1);
    tag = lastTag.match(rest, std::max<qsizetype>(0, rest.size() - longestLastTag));
    if (!tag) break;
  }
  return rest.isEmpty() ? title : rest.toString();
}

int TitleText::markedYear(const QString& original) {
  const QString title = withPlainSigns(original);
  for (Match m = yearInBrackets.match(title); m; m = yearInBrackets.match(title, m.end()))
    if (const int year = yearIn(m.view(1)); isPlausibleYear(year)) return year;
  const QStringView rest = QStringView(title).sliced(endOfLeadingTags(title));
  for (Match m = yearAfterSeparator.match(rest); m; m = yearAfterSeparator.match(rest, m.end()))
    if (const int year = yearIn(m.view(1)); m.start() > 0 && isPlausibleYear(year)) return year;
  return 0;
}

bool TitleText::hasRankTag(const QString& title) { return rankTag.test(withPlainSigns(title)); }

QString TitleText::codeBeforeDash(const QString& plainTitle) {
  return dashedCode.match(plainTitle).text(1);
}

QString TitleText::withoutCountryCodes(const QString& title) {
  return countryCodes.replaced(title, u"");
}

QString TitleText::withoutDates(const QString& title) {
  return yearMonthDay.replaced(dayMonthYear.replaced(title, u" "), u" ");
}

TitleText::TitleAndYear TitleText::splitTrailingYear(const QString& clean) {
  if (clean.isEmpty() || !clean.back().isDigit()) return {clean};
  const Match tail = trailingYear.match(clean);
  if (!tail) return {clean};
  const int year = yearIn(tail.view(1));
  const QStringView title = QStringView(clean).first(tail.start()).trimmed();
  if (title.size() < 2 || !isPlausibleYear(year)) return {clean};
  return {title.toString(), year};
}

QString TitleText::withoutConfirmedYear(const QString& clean, const QString& original, int year) {
  const TitleAndYear split = splitTrailingYear(clean);
  const bool confirmed = split.year && (split.year == year || split.year == markedYear(original));
  return confirmed ? split.title : clean;
}

QString Quality::cleanTitle(const QString& title) {
  thread_local CleanTitleMemo memo;
  return memo.of(title);
}

QString Quality::displayTitle(const QString& title, const QString& year, bool lenient) {
  const QString clean = cleanTitle(title);
  if (!lenient) return TitleText::withoutConfirmedYear(clean, title, TitleText::yearIn(year));
  const auto split = TitleText::splitTrailingYear(clean);
  return year.isEmpty() || split.year == TitleText::yearIn(year) ? split.title : clean;
}

QString Quality::markedYear(const QString& title) {
  return TitleText::yearText(TitleText::markedYear(title));
}

bool Quality::isTagOnly(const QString& title) { return tagOnly.test(QStringView(title).trimmed()); }

EpisodeTag Quality::episodeTag(const QString& title) {
  QStringList tags;
  QStringList marks;
  QStringList numbers;
  const auto note = [&](const QString& tag, const Match& mark) {
    tags << tag;
    marks << mark.text();
  };
  for (const Match& date : dayMonthYear.matches(title)) note(isoDate(date, 3, 1), date);
  for (const Match& date : yearMonthDay.matches(title)) note(isoDate(date, 1, 3), date);
  for (const Match& side : orientation.matches(title)) note(side.view(1).front().toLower(), side);
  for (const Match& number : sequenceNumber.matches(title)) {
    if (number.start() <= endOfLeadingTags(TitleText::withPlainSigns(title)) ||
        isPictureHeight(number.view(1)))
      continue;
    if (number.view(1).size() < 5)
      numbers << QString::number(number.view(1).toInt());
    else
      note(u'n' + number.text(1), number);
  }
  return {.tag = tags.join(u' '), .marks = marks.join(u' '), .seq = numbers};
}
