#include "base/bounded_map.h"
#include "base/clock.h"
#include "base/pattern.h"
#include "media/quality.h"
#include "media/title_text.h"
#include "media/title_words.h"

#include <QHash>
#include <algorithm>

namespace {

const Pattern trailingYear(uR"(\s+((?:19|20)\d{2})$)");
const Pattern tagOnly(uR"(^(?:fr|vf|vff|vo|vost|vostfr|multi|french|truefrench|4k|fhd|uhd)$)",
                      Pattern::IgnoreCase);
const Pattern dayMonthYear(uR"((?<!\d)(\d{1,2})[./-](\d{1,2})[./-]((?:19|20)\d{2})(?!\d))");
const Pattern yearMonthDay(uR"((?<!\d)((?:19|20)\d{2})[./-](\d{1,2})[./-](\d{1,2})(?!\d))");
const Pattern orientation(uR"(\((v|h|vert\.?|horiz\.?)\))", Pattern::IgnoreCase);
const Pattern sequenceNumber(uR"([(\[]\s*(\d{1,3}|\d{5,})\s*[)\]])");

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
    if (!_cleaned.contains(title)) _cleaned.put(title, TitleReading::of(title).title);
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
      if (beginsTag) plain += u' '; // "Arteᴴᴰ"
      plain += letter;
    } else {
      plain += title[i];
    }
  }
  return plain;
}

bool TitleText::isBlank(QChar c) { return c == u'\ufeff' || (c.isSpace() && c != u'\x85'); }

QString TitleText::collapsed(QStringView text) {
  QString words(text.size(), Qt::Uninitialized);
  QChar* const begin = words.data();
  QChar* end = begin;
  for (const QChar c : text) {
    if (!isBlank(c))
      *end++ = c;
    else if (end != begin && end[-1] != u' ')
      *end++ = u' ';
  }
  words.truncate(end - begin);
  return std::move(words).trimmed();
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

QString TitleText::withoutConfirmedYear(const TitleReading& title, int year) {
  if (title.yearIsApart) return title.title;
  const TitleAndYear split = splitTrailingYear(title.title);
  const bool confirmed = split.year && (split.year == year || split.year == title.year);
  return confirmed ? split.title : title.title;
}

QString Quality::cleanTitle(const QString& title) {
  thread_local CleanTitleMemo memo;
  return memo.of(title);
}

QString Quality::displayTitle(const QString& title, const QString& year, bool lenient) {
  const TitleReading reading = TitleReading::of(title);
  if (!lenient) return TitleText::withoutConfirmedYear(reading, TitleText::yearIn(year));
  if (reading.yearIsApart) return reading.title;
  const auto split = TitleText::splitTrailingYear(reading.title);
  return year.isEmpty() || split.year == TitleText::yearIn(year) ? split.title : reading.title;
}

QString Quality::displayTitle(const MediaItem& item) {
  // A card's name has lost its brackets: the year in "Dracula 2000" is the title's own.
  if (TitleReading::of(item.rawName()).yearIsApart) return cleanTitle(item.name);
  return displayTitle(item.name, yearOf(item), item.kind == MediaKind::series);
}

bool Quality::isReadingOf(const QString& name, const QString& written) {
  // A sign that stands by itself, such as "★", leaves no word and says nothing.
  const auto folded = [](const QString& text) {
    return foldTitle(text).split(u' ', Qt::SkipEmptyParts);
  };
  const QString today = TitleReading::of(written).title; // the words look into it
  QStringList title;
  for (const TitleWord& word : wordsOf(today, true))
    if (!word.mark) title += folded(word.text.toString());
  if (title.isEmpty()) return false;

  const QStringList all = folded(written);
  qsizetype found = 0;
  bool isTail = false; // "GRP" of "Up.2009.BluRay.GRP"
  for (const TitleWord& word : wordsOf(name, true)) {
    isTail |= found == title.size() && word.is(TitleMark::Copy);
    if (word.mark || isTail) continue;
    for (const QString& each : folded(word.text.toString()))
      if (found < title.size() && each == title[found])
        ++found;
      else if (!all.contains(each))
        return false;
  }
  return found == title.size();
}

QString Quality::markedYear(const QString& title) {
  return TitleText::yearText(TitleReading::of(title).year);
}

bool Quality::isTagOnly(const QString& title) { return tagOnly.test(QStringView(title).trimmed()); }

EpisodeTag Quality::episodeTag(const QString& written) {
  const QString title = TitleText::withPlainSigns(written);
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
    if (number.start() <= TitleReading::of(title).start || isPictureHeight(number.view(1)))
      continue;
    if (number.view(1).size() < 5)
      numbers << QString::number(number.view(1).toInt());
    else
      note(u'n' + number.text(1), number);
  }
  return {.tag = tags.join(u' '), .marks = marks.join(u' '), .seq = numbers};
}
