/*
 * Works out, for each item, a key under which versions of one title can meet, with the year,
 * language and scores that go with it. The constructor reads the shown name and the raw name, then
 * picks a short way to the key or builds it through `groupKey`. Titles are folded to plain words
 * first, so case and signs don't part them. Whoever changes the key must also renew its hash, as
 * `adoptTrailingYear` does.
 */
#include "media/title_record.h"

#include "base/pattern.h"
#include "media/part_words.h"
#include "media/plain_letters.h"
#include "media/quality.h"
#include "media/title_text.h"

#include <algorithm>

namespace {

const Pattern yearWord(uR"(\b(19|20)\d{2}\b)");
// The number is read as group 2, so the word lists put in here must not bring capturing groups of
// their own.
const Pattern partOf(uR"(\b(%1|cd|disc|disque)\.?\s*(%2)\b)"_qs.arg(PartWords::ofFilms,
                                                                    PartWords::numbers),
                     Pattern::IgnoreCase);
// Minds the case, which suits the folded keys it is tested on.
const Pattern partWord(uR"(\b(%1|%2|ep|acte|act)\b)"_qs.arg(PartWords::ofFilms,
                                                            PartWords::ofSeries));
const Pattern numberOne(uR"(\b1\b)");
const Pattern anyNumber(uR"(\b\d+\b)");
const Pattern posterFile(uR"(^[A-Za-z0-9]{24,40}\.(jpg|jpeg|png|webp)$)");

/// Apostrophes, and accents that stand by themselves.
bool isNothing(char32_t c) {
  return c == U'\'' || c == U'’' || c == U'`' || c == U'´' || QChar::isMark(c);
}

// Compares whole words: "up 12" does not end with "2".
bool endsWithWord(const QString& text, const QString& word) {
  return text == word || text.endsWith(u' ' + word);
}

/// Where the words stand in a folded text; -1 for nowhere.
qsizetype placeOf(const QString& words, const QString& text) {
  // The blanks at both ends make only whole words match. The one put before the text also makes up
  // for the one before the words, so the result is the place in `text` itself: 5 for "part 2" in
  // "dune part 2".
  return (u' ' + text + u' ').indexOf(u' ' + words + u' ');
}

/// See `Quality::yearOf`.
int itemYear(const MediaItem& item, const TitleReading& rawName) {
  // The panel's own year goes first, then a release date, then the name. A year that isn't
  // plausible is passed over and the next source is tried.
  for (const QString& text : {item.raw.text("year"),
                              item.raw.firstText({"releaseDate", "releasedate", "release_date"})}) {
    const int year = text.isEmpty() ? 0 : TitleText::yearIn(yearWord.match(text).view());
    if (year && TitleText::isPlausibleYear(year)) return year;
  }
  return rawName.year;
}

QString keyWithMarks(QString key, const EpisodeTag& tag, const Match& part) {
  for (const QString& number : tag.seq)
    if (!endsWithWord(key, number)) key += u' ' + number;
  if (!tag.tag.isEmpty()) key += u" #"_qs + tag.tag;
  if (!part) return key;
  // "Teil 2" and "(Part 2)" are one.
  const QString written = Quality::foldTitle(part.text());
  const QString mark = u"part "_qs + part.text(2).toLower();
  // Replaced where it stands, so "dune teil 2" becomes "dune part 2"; if the key lacks the words,
  // the part goes to the end.
  const qsizetype place = placeOf(written, key);
  return place < 0 ? key + u' ' + mark : key.replace(place, written.size(), mark);
}

bool isShouted(const QString& title) {
  const auto hasAny = [&](char16_t from, char16_t to) {
    return std::ranges::any_of(title, [=](QChar c) { return c >= from && c <= to; });
  };
  // The ranges cover ASCII letters, and the comparison with `toUpper` catches small accented ones.
  // "1917" has no capital and isn't shouted.
  return !hasAny(u'a', u'z') && hasAny(u'A', u'Z') && title == title.toUpper();
}

QSet<QString> tellingNumbers(const QString& key) {
  QSet<QString> numbers;
  // Passes over "1", which a first film may or may not bear, and years.
  for (const Match& number : anyNumber.matches(key))
    if (number.view() != u"1" && !yearWord.test(number.view())) numbers << number.text();
  return numbers;
}

} // namespace

TitleRecord::TitleRecord(const MediaItem& item) : qualityRank(Quality::qRank(item.name)) {
  const bool isSeries = item.kind == MediaKind::series;
  const TitleReading title = TitleReading::of(item.name, isSeries);
  const QString rawName = item.rawName();
  // The name is read once when both names are the same.
  const TitleReading raw = rawName == item.name ? title : TitleReading::of(rawName, isSeries);
  const EpisodeTag tag = Quality::episodeTag(rawName);
  const Match part = partOf.match(rawName);
  language = raw.language;
  year = itemYear(item, raw);
  hasMarks = part || !tag.tag.isEmpty() || !tag.seq.isEmpty();
  // A name without rank gets 4, one not shouted 2, and a cover and a missing sequence number 1
  // each. The best total is 8.
  nameScore =
      4 * !raw.isRanked + 2 * !isShouted(title.title) + !item.cover.isEmpty() + tag.seq.isEmpty();

  const auto split = title.yearIsApart ? TitleText::TitleAndYear{title.title}
                                       : TitleText::splitTrailingYear(title.title);
  if (item.kind == MediaKind::vod) {
    trailingYear = split.year;
    // A year at the end is cut if no other year is known or both agree. If the title ends in 2021
    // but the panel says 1984, it stays in the folded text.
    folded = Quality::foldTitle(!year || year == split.year ? split.title : title.title);
    poster = Quality::posterId(item.cover);
  }

  // Most films have no date, part or trailing year to weigh: their folded title is their key.
  if (isSeries)
    key = title.title.toLower();
  else if (item.kind == MediaKind::vod && !hasMarks && !split.year && rawName == item.name)
    key = folded;
  else
    key = Quality::groupKey(item, TitleText::yearText(year));
  // A title made up of signs alone folds to nothing, and an empty key would bring such items
  // together.
  if (key.isEmpty()) key = item.name.toLower();
  // Sets `seasonMark` and appends it in one go, so seasons of a series get different keys.
  if (isSeries && !raw.season.isEmpty()) key += seasonMark = u" (%1)"_qs.arg(raw.season);
  keyHash = qHash(key);
}

// Expects the item that the record was made from. The constructor sets `trailingYear` for films,
// so no season is added to the key here.
void TitleRecord::adoptTrailingYear(const MediaItem& item) {
  year = trailingYear;
  key = Quality::groupKey(item, TitleText::yearText(year));
  if (key.isEmpty()) key = item.name.toLower();
  keyHash = qHash(key);
}

bool samePosterSameFilm(const QString& key, const QString& otherKey) {
  if (tellingNumbers(key) != tellingNumbers(otherKey)) return false;
  // With a part or an episode named, a "1" matters, so the keys must be equal throughout.
  if (partWord.test(key) || partWord.test(otherKey)) return key == otherKey;
  // Without the "1", "rocky 1" and "rocky" are one film. Collapsing closes the gap it leaves.
  // Years still count here: "up 2009" and "up" differ.
  return TitleText::collapsed(numberOne.replaced(key, u" ")) ==
         TitleText::collapsed(numberOne.replaced(otherKey, u" "));
}

QString titleWithMarks(QString title, const MediaItem& bestNamed, const MediaItem& first) {
  title = TitleText::withPart(std::move(title), bestNamed.rawName());
  const EpisodeTag tag = Quality::episodeTag(first.rawName());
  // Every text contains an empty one, so nothing is added when there are no marks.
  if (!title.contains(tag.marks)) title += u' ' + tag.marks;
  // The title is folded anew for each number, so that "Up (2)" ends with the word "2" and doesn't
  // get it twice.
  for (const QString& number : tag.seq)
    if (!endsWithWord(Quality::foldTitle(title), number)) title += u" (%1)"_qs.arg(number);
  return title;
}

QString Quality::yearOf(const MediaItem& item) {
  return TitleText::yearText(itemYear(item, TitleReading::of(item.rawName())));
}

bool Quality::mayBeOfOneYear(const VariantGroup& card, const MediaItem& kept) {
  const int year = yearOf(kept).toInt(), ofCard = yearOf(card.item).toInt();
  const auto isNear = [year](int other) { return std::abs(year - other) <= 1; };
  // An unknown year on either side rules nothing out. Otherwise 2009 goes with 2010 but not with
  // 2011, unless a version's own name has a near year. A version without one gives 0, which is far
  // from any real year.
  return !year || !ofCard || isNear(ofCard) ||
         std::ranges::any_of(card.versions, [&](const MediaItem& version) {
           return isNear(markedYear(version.rawName()).toInt());
         });
}

QString TitleText::withPart(QString title, const QString& written) {
  const Match part = partOf.match(written);
  // Compares folded words, so a part already written in another case or with other signs isn't
  // added again.
  if (part && placeOf(Quality::foldTitle(part.text()), Quality::foldTitle(title)) < 0)
    title += u' ' + part.text();
  return title;
}

QString Quality::groupKey(const MediaItem& item, const QString& year) {
  const QString title = TitleText::withoutConfirmedYear(
      TitleReading::of(TitleText::withoutDates(item.name)), TitleText::yearIn(year));
  // The title comes from the shown name, but tag and part come from the raw one.
  const QString rawName = item.rawName();
  return keyWithMarks(foldTitle(title), episodeTag(rawName), partOf.match(rawName));
}

QString Quality::foldTitle(const QString& text) {
  const QString lower = text.toLower();
  QVarLengthArray<QChar, 128> words;
  const auto add = [&](QStringView letters) { words.append(letters.data(), letters.size()); };
  // Ends a word with one blank, and adds none at the start or after another blank.
  const auto endWord = [&] {
    if (!words.isEmpty() && words.back() != u' ') words.append(u' ');
  };
  for (qsizetype i = 0; i < lower.size(); ++i) {
    // Letters beyond 16 bits take two units. Both are read as one here, and the end of the loop
    // skips the second.
    const bool isPair =
        lower[i].isHighSurrogate() && i + 1 < lower.size() && lower[i + 1].isLowSurrogate();
    const char32_t c = isPair ? QChar::surrogateToUcs4(lower[i], lower[i + 1]) : lower[i].unicode();
    if (isWordLetter(c)) {
      const QStringView base = plainLetters(c);
      // Without a plain form the letter itself is kept, with both of its units if it has two.
      add(base.isEmpty() ? QStringView(lower).sliced(i, 1 + isPair) : base);
    } else if (!isNothing(c)) {
      endWord();
      // "Tom & Jerry's" becomes "tom and jerrys": the sign turns into a word, while the apostrophe
      // vanishes without parting its word.
      if (c == U'&') add(u"and ");
    }
    i += isPair;
  }
  return QStringView(words).trimmed().toString();
}

QString Quality::posterId(const QString& cover) {
  // Without a question mark `indexOf` is -1 and `left` keeps the whole address.
  const QStringView path = QStringView(cover).left(cover.indexOf(u'?'));
  const QStringView file = path.sliced(path.lastIndexOf(u'/') + 1);
  // Only a long name of letters and digits tells one poster from another; "cover.jpg" gives an
  // empty id. As the folders are cut off, the same file at two places has one id.
  return posterFile.test(file) ? file.toString() : QString();
}
