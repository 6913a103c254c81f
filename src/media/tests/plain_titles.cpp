/*
 * Groups items that are versions of the same title and builds one card for each group.
 * Plain::dedupe first settles a year, a key and, for films, a poster for each item. It then joins
 * items by their positions in the list: by equal key, by equal poster, and last those still
 * without a year. The joins share parent and groupYears, so a later step sees the years that
 * earlier ones passed on. Only when the joins are finished does representative turn each group
 * into its card.
 */
#include "plain_titles.h"

#include "base/clock.h"
#include "base/pattern.h"
#include "media/part_words.h"
#include "media/quality.h"
#include "media/title_text.h"

#include <QMap>

namespace {

const Pattern spaces(uR"(\s+)");
const Pattern trailingYear(uR"(\s+((?:19|20)\d{2})$)");
const Pattern partOf(uR"(\b(%1|cd|disc|disque)\.?\s*(%2)\b)"_qs.arg(PartWords::ofFilms,
                                                                    PartWords::numbers),
                     Pattern::IgnoreCase);

QString collapsed(const QString& text) { return spaces.replaced(text, u" ").trimmed(); }

bool isPlausible(const QString& year) {
  static const int nextYear = Clock::now().date().year() + 1;
  return !year.isEmpty() && year.toInt() <= nextYear;
}

/// The title without its own trailing year, and that year; nothing when there is none.
std::pair<QString, QString> titleAndYear(const TitleReading& name) {
  const Match tail = trailingYear.match(name.title);
  const QString title = name.title.left(tail.start()).trimmed();
  // When the year is already set apart, a number at the end belongs to the title. "X 1999" stays
  // whole too, since a single character is too short for a title.
  if (name.yearIsApart || !isPlausible(tail.text(1)) || title.size() < 2) return {};
  return {title, tail.text(1)};
}

QString displayTitle(const TitleReading& name, const QString& year) {
  const auto [bare, trailing] = titleAndYear(name);
  return !trailing.isEmpty() && (trailing == year || trailing.toInt() == name.year) ? bare
                                                                                    : name.title;
}

TitleReading readName(const MediaItem& item) {
  return TitleReading::of(item.name, item.kind == MediaKind::series);
}

QString itemYear(const MediaItem& item) {
  static const Pattern year(uR"(\b(19|20)\d{2}\b)");
  for (const QString& text :
       {item.raw.text("year"), item.raw.firstText({"releaseDate", "releasedate", "release_date"})})
    if (isPlausible(year.match(text).text())) return year.match(text).text();
  return Quality::markedYear(item.rawName());
}

QString groupKey(const MediaItem& item, const QString& year) {
  static const Pattern dmy(uR"((?<!\d)(\d{1,2})[./-](\d{1,2})[./-]((?:19|20)\d{2})(?!\d))");
  static const Pattern ymd(uR"((?<!\d)((?:19|20)\d{2})[./-](\d{1,2})[./-](\d{1,2})(?!\d))");
  const QString rawName = item.rawName();
  const EpisodeTag tag = Quality::episodeTag(rawName);
  // Dates are blanked before the title is read because the tag brings them back in one form,
  // behind a # that folding removes from titles.
  QString key = Plain::foldTitle(
      displayTitle(TitleReading::of(ymd.replaced(dmy.replaced(item.name, u" "), u" ")), year));
  for (const QString& number : tag.seq)
    if (!key.endsWith(" " + number) && key != number) key += " " + number;
  if (!tag.tag.isEmpty()) key += " #" + tag.tag;
  if (!partOf.test(rawName)) return key;
  const QString part = "part " + partOf.match(rawName).text(2).toLower();
  const QString written = Plain::foldTitle(partOf.match(rawName).text());
  // With the key "dune cd 2" and the written part "cd 2", place is 5: the space put in front of
  // the key and the space that the match starts on cancel out. The key becomes "dune part 2".
  const qsizetype place = (" " + key + " ").indexOf(" " + written + " ");
  return place < 0 ? key + " " + part : key.replace(place, written.size(), part);
}

// The sets leave out 1 and years, so "rocky" and "rocky 1" can agree while "rocky 2" cannot join
// them. Where a part word occurs the 1 counts, and the keys must be identical.
bool samePosterSameFilm(const QString& a, const QString& b) {
  static const Pattern number(uR"(\b(?!(?:1|(?:19|20)\d{2})\b)\d+\b)");
  static const Pattern one(uR"(\b1\b)");
  static const Pattern partWord(
      uR"(\b(%1|%2|ep|acte|act)\b)"_qs.arg(PartWords::ofFilms, PartWords::ofSeries));
  const auto numbers = [](const QString& key) {
    QSet<QString> set;
    for (const Match& each : number.matches(key)) set << each.text();
    return set;
  };
  if (numbers(a) != numbers(b)) return false;
  if (partWord.test(a) || partWord.test(b)) return a == b;
  return collapsed(one.replaced(a, u" ")) == collapsed(one.replaced(b, u" "));
}

int nameScore(const MediaItem& item) {
  static const Pattern capital(u"[A-Z]");
  const QString clean = readName(item).title;
  // An unranked name in mixed case with a cover and no sequence number scores 4 + 2 + 1 + 1 = 8; a
  // ranked one reaches 4 at most.
  return (TitleReading::of(item.rawName()).isRanked ? 0 : 4) +
         (clean == clean.toUpper() && capital.test(clean) ? 0 : 2) + !item.cover.isEmpty() +
         Quality::episodeTag(item.rawName()).seq.isEmpty();
}

QString seasonMark(const MediaItem& series) {
  const QString season = TitleReading::of(series.rawName(), true).season;
  return season.isEmpty() ? season : " (" + season + ")";
}

/// The positions of each text, in the order in which the texts first appear.
QList<QList<int>> positionsOfEqual(const QStringList& texts) {
  QHash<QString, qsizetype> listOf;
  QList<QList<int>> lists;
  for (int i = 0; i < texts.size(); ++i) {
    if (!listOf.contains(texts[i])) listOf.insert(texts[i], lists.size()), lists.emplaceBack();
    lists[listOf[texts[i]]] << i;
  }
  return lists;
}

// The first pass notes each film title with its known year; the second accepts a trailing year
// only if that pair was noted. "Inception (2010)" thus confirms "Inception 2010", in whichever
// order they come.
QStringList itemYears(const QList<MediaItem>& items) {
  QStringList years;
  QSet<QString> known;
  for (const MediaItem& item : items) {
    years << itemYear(item);
    if (item.kind != MediaKind::vod || years.last().isEmpty()) continue;
    const TitleReading name = readName(item);
    const auto [bare, trailing] = titleAndYear(name);
    known << Plain::foldTitle(trailing == years.last() ? bare : name.title) + "|" + years.last();
  }
  for (int i = 0; i < items.size(); ++i) {
    if (items[i].kind != MediaKind::vod || !years[i].isEmpty()) continue;
    const auto [bare, trailing] = titleAndYear(readName(items[i]));
    if (known.contains(Plain::foldTitle(bare) + "|" + trailing)) years[i] = trailing;
  }
  return years;
}

// The list must not be empty. The lowest numeric id gives the card its identity and the best
// scored name gives it its title; on a tie with the card, the card's own name stays.
MediaItem representative(const QList<MediaItem>& versions, const QString& year, bool tellYear) {
  MediaItem card = *std::ranges::min_element(versions, {}, [](auto& v) { return v.id.toInt(); });
  MediaItem best = card;
  for (const MediaItem& version : versions)
    if (nameScore(version) > nameScore(best)) best = version;

  // Keeps the name as given before card.name is overwritten below.
  if (!card.raw.has("name")) card.raw.setText("name", card.name);
  QString title = displayTitle(readName(best), year);
  if (title.isEmpty()) title = card.name;
  if (card.kind == MediaKind::vod) {
    const QString bestName = best.rawName();
    const QString part = partOf.match(bestName).text();
    if (!part.isEmpty() &&
        !(" " + Plain::foldTitle(title) + " ").contains(" " + Plain::foldTitle(part) + " "))
      title += " " + part;
    const EpisodeTag tag = Quality::episodeTag(card.rawName());
    if (!tag.marks.isEmpty() && !title.contains(tag.marks)) title += " " + tag.marks;
    for (const QString& number : tag.seq)
      if (!(" " + Plain::foldTitle(title)).endsWith(" " + number)) title += " (" + number + ")";
  }
  card.name = tellYear && !year.isEmpty() ? title + " (" + year + ")" : title;
  if (card.cover.isEmpty()) card.cover = best.cover;

  const auto fill = [&](const char* key, const QString& value) {
    if (!value.isEmpty()) card.raw.set(key, value);
  };
  if (card.raw.text("year").isEmpty()) fill("year", year);
  QStringList ids;
  QStringList languages;
  int rank = 0;
  for (const MediaItem& version : versions) {
    ids << version.id;
    languages << Quality::languageOf(version.rawName());
    rank = std::max(rank, Quality::qRank(version.name));
    if (card.raw.firstText({"releaseDate", "releasedate"}).isEmpty())
      fill("releaseDate", version.raw.firstText({"releaseDate", "releasedate"}));
  }
  // Old values have to go first, because fill skips empty ones and would leave them standing.
  card.raw.remove({"_q", "_lang", "_langs", "_ids"});
  languages = TitleText::orderedLanguages(languages);
  fill("_q", TitleText::qualityOfRank(rank));
  fill("_lang", languages.value(0));
  fill("_langs", languages.mid(0, 3).join(" · "));
  if (ids.size() > 1) fill("_ids", ids.join(','));
  return card;
}

} // namespace

QString Plain::foldTitle(const QString& text) {
  static const QStringList folds{
      "àáâãäåąă=a", "æ=ae",     "çćč=c", "èéêëęě=e", "ìíîïı=i", "ñńň=n",   "òóôõöøő=o",
      "œ=oe",       "ùúûüůű=u", "ýÿ=y",  "ß=ss",     "²=2",     "śşšș=s",  "źżž=z",
      "ľł=l",       "ťţț=t",    "ďđ=d",  "ğ=g",      "ř=r",     "&= and ", "'’`´\u0307="};
  static const Pattern notWord(uR"([^\p{L}\p{N}]+)", Pattern::Unicode);
  QString folded = text.toLower();
  // Lower case comes first since the table lists small letters only. An entry with nothing behind
  // its equals sign deletes: "Ocean's" becomes "oceans".
  for (const QString& fold : folds)
    for (qsizetype i = 0; fold[i] != u'='; ++i)
      if (folded.contains(fold[i])) folded.replace(fold[i], fold.section(u'=', 1));
  return collapsed(notWord.replaced(folded, u" "));
}

QList<VariantGroup> Plain::dedupe(const QList<MediaItem>& items) {
  const QStringList years = itemYears(items);
  QStringList keys;
  QStringList posters;
  QHash<QString, QSet<QString>> seasons;
  for (int i = 0; i < items.size(); ++i) {
    const MediaItem& item = items[i];
    const bool isSeries = item.kind == MediaKind::series;
    const QString key = isSeries ? readName(item).title.toLower() : groupKey(item, years[i]);
    keys << (key.isEmpty() ? item.name.toLower() : key);
    // The seasons are filed under the key without its mark, so this has to run before the mark is
    // added; the last loop looks them up by the bare title.
    if (isSeries) seasons[keys.last()] << seasonMark(item);
    if (isSeries) keys.last() += seasonMark(item);
    posters << (item.kind == MediaKind::vod ? Quality::posterId(item.cover) : QString());
  }

  QMap<int, int> parent;
  QStringList groupYears = years;
  // An item without an entry in parent is its own root. As unite points the larger position to the
  // smaller, the walk ends, and it ends at the first item of the group.
  const auto find = [&](int i) {
    while (parent.contains(i)) i = parent[i];
    return i;
  };
  // Two groups with different known years stay apart. A group without a year takes the other's,
  // kept at the new root, and from then on refuses any other year.
  const auto unite = [&](int a, int b) {
    const QString yearA = groupYears[a = find(a)];
    const QString yearB = groupYears[b = find(b)];
    if (a == b || (!yearA.isEmpty() && !yearB.isEmpty() && yearA != yearB)) return;
    parent[std::max(a, b)] = std::min(a, b);
    groupYears[std::min(a, b)] = yearA.isEmpty() ? yearB : yearA;
  };

  QList<QList<int>> ofSeveralYears;
  for (const QList<int>& sameKey : positionsOfEqual(keys)) {
    QMap<QString, QList<int>> byYear;
    for (const int i : sameKey)
      if (!years[i].isEmpty()) byYear[years[i]] << i;
    // With the years 1995, 1995, 2013 and none under one key, the first two join, the third stays
    // alone and the fourth waits for the steps below.
    if (byYear.size() > 1) ofSeveralYears << sameKey;
    for (const QList<int>& same :
         byYear.size() > 1 ? byYear.values() : QList<QList<int>>(1, sameKey))
      for (const int i : same) unite(same.first(), i);
  }
  for (const QList<int>& films : positionsOfEqual(posters))
    if (!posters[films.first()].isEmpty() && films.size() <= 12)
      for (int p = 0; p < films.size(); ++p)
        for (int q = p + 1; q < films.size(); ++q)
          if (samePosterSameFilm(keys[films[p]], keys[films[q]])) unite(films[p], films[q]);
  QSet<int> mustTellYear;
  // Runs after the posters, which may have given an item its year by then. Those still without one
  // are joined with each other, not with one of the known years.
  for (const QList<int>& sameKey : ofSeveralYears) {
    int anchor = -1;
    for (const int i : sameKey)
      if (groupYears[find(i)].isEmpty()) unite(anchor = anchor < 0 ? i : anchor, i);
  }
  // Roots can still change in the loop above, so they are collected in a loop of their own.
  for (const QList<int>& sameKey : ofSeveralYears)
    for (const int i : sameKey) mustTellYear << find(i);

  QMap<int, QList<MediaItem>> byRoot;
  for (int i = 0; i < items.size(); ++i) byRoot[find(i)] << items[i];
  QList<VariantGroup> cards;
  for (const auto& [root, versions] : byRoot.asKeyValueRange())
    cards << VariantGroup{representative(versions, groupYears[root], mustTellYear.contains(root)),
                          versions};
  // A series shows its season only when its title came with more than one, where having no season
  // counts as one.
  for (VariantGroup& card : cards)
    if (card.item.kind == MediaKind::series)
      for (const MediaItem& version : card.versions)
        if (version.id == card.item.id && seasons[readName(version).title.toLower()].size() > 1)
          card.item.name += seasonMark(version);
  return cards;
}
