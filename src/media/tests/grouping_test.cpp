/*
 * Checks how versions of one title are gathered into cards, and how favourites from several
 * sources are joined. Fixed lists show single rules, with cards written as short texts so that a
 * whole result fits in one comparison. Behind them, a large random list is run through both
 * Quality and Plain, and the two must agree. The favourites test stands apart and uses
 * groupFavorites.
 */
#include "media/favorite_groups.h"
#include "media/quality.h"
#include "plain_titles.h"
#include "support/testing.h"

#include <random>

namespace {

QString poster(int number = 0) {
  return u"http://p.test/%1.jpg?w=1"_qs.arg(number, 24, 10, QChar(u'0'));
}

/// Items with the ids 1, 2, 3 …
QList<MediaItem> listOf(const QStringList& names, const QString& cover = {},
                        MediaKind kind = MediaKind::vod) {
  QList<MediaItem> items;
  for (const QString& name : names)
    items << MediaItem{kind, QString::number(items.size() + 1), name, cover};
  return items;
}

/// Each card as its title and the ids of its versions.
QString described(const QList<VariantGroup>& cards) {
  // Two cards read as "Dune (2021): 2; Dune: 3 4", so one comparison covers titles, grouping and
  // order.
  QStringList texts;
  for (const VariantGroup& card : cards) {
    texts << card.item.name + u':';
    for (const MediaItem& version : card.versions) texts.last() += u' ' + version.id;
  }
  return texts.join(u"; ");
}

TEST(Grouping, MakesOneCardOfEachTitle) {
  // Neighbouring rows show what tips a decision. "Dune HD" has no year and stays apart, because
  // both 1984 and 2021 exist; "Lost" joins "Lost (2004)", the one dated version. A season is named
  // on the card when the list holds others: "Lupin S01" alone gives "Lupin", beside S02 it gives
  // "Lupin (S01)".
  const std::pair<QList<MediaItem>, QString> rows[] = {
      {listOf({"Dune (1984)", "Dune (2021) 4K", "DUNE HD", "Dune FHD"}),
       "Dune (1984): 1; Dune (2021): 2; Dune: 3 4"},
      {listOf({"Rocky", "Rocky 1 FHD"}, poster()), "Rocky: 1 2"},
      {listOf({"Rocky", "Rocky 1"}, "http://p.test/rocky.jpg"), "Rocky: 1; Rocky 1: 2"},
      {listOf({"Kill Bill Vol. 1", "Kill Bill Vol. 2"}, poster()),
       "Kill Bill Vol. 1: 1; Kill Bill Vol. 2: 2"},
      {listOf({"Der Seewolf (Teil 1)", "Der Seewolf (Teil 2)", "Der Seewolf (Parte 2)"}),
       "Der Seewolf Teil 1: 1; Der Seewolf Teil 2: 2 3"},
      {listOf({"John Wick: Chapter 3 - Parabellum", "John Wick Chapitre 3 Parabellum"}),
       "John Wick Chapter 3 Parabellum: 1 2"},
      {listOf({"Alpha (2010)", "Alpha 1", "1 Alpha (2012)"}, poster()), "Alpha: 1 2; 1 Alpha: 3"},
      {listOf({"Le Journal 12/03/2024", "Le Journal 13/03/2024"}),
       "Le Journal 12 03 2024 12/03/2024: 1; Le Journal 13 03 2024 13/03/2024: 2"},
      {listOf({"Show (1)", "Show (2)"}), "Show (1): 1; Show (2): 2"},
      {listOf({"Lost (2004)", "Lost"}, {}, MediaKind::series), "Lost: 1 2"},
      {listOf({"Lost (2004)", "Lost (2010)"}, {}, MediaKind::series),
       "Lost (2004): 1; Lost (2010): 2"},
      {listOf({"Lupin S01", "┃FR┃ Lupin S01 FHD"}, {}, MediaKind::series), "Lupin: 1 2"},
      {listOf({"Lupin Saison 1", "Lupin Season 1 FR", "Lupin S1 HD"}, {}, MediaKind::series),
       "Lupin: 1 2 3"},
      {listOf({"Un cœur en hiver", "Un coeur en hiver HD"}), "Un cœur en hiver: 1 2"},
      {listOf({"Lupin S02", "Lupin S01", "Dark S01", "Dark"}, {}, MediaKind::series),
       "Lupin (S02): 1; Lupin (S01): 2; Dark (S01): 3; Dark: 4"},
      {{}, ""}};
  for (const auto& [items, cards] : rows) EXPECT_EQ(described(Quality::dedupe(items)), cards);
}

TEST(Grouping, MergesWhatTheVersionsKnow) {
  QList<MediaItem> films =
      listOf({"FR| Inception (2010) FHD", "Inception 2010 4K", "[VF] Inception MULTI"});
  // An old value of a field that the card works out itself; the card must show MULTI instead.
  films[0].raw = Json{{"_lang", "stale"}};
  films[2].raw = Json{{"releaseDate", "2010-07-16"}};
  const auto cards = Quality::dedupe(films);
  // This must stop the test on failure, since the checks below read cards[0].
  ASSERT_EQ(described(cards), "Inception: 1 2 3");
  // Comparing the text also fixes the order of the members. The release date comes from the third
  // film and the quality from the second, while the name is that of the first.
  EXPECT_EQ(cards[0].item.raw.toText(),
            R"({"name":"FR| Inception (2010) FHD","year":"2010","releaseDate":"2010-07-16",)"
            R"("_q":"4K","_lang":"MULTI","_langs":"MULTI","_ids":"1,2,3"})");
  // The versions stay as they came in, with the old _lang still in the first.
  EXPECT_EQ(cards[0].versions, films);
}

TEST(Grouping, TakesAPosterOfManyFilmsForAPlaceholder) {
  // The list holds films - 1 times "Rocky" and one "Rocky 1", all with one poster. Up to 12 items
  // the shared poster joins the two titles; at 13 it no longer counts.
  for (const auto& [films, cards] : {std::pair{12, 1}, {13, 2}})
    EXPECT_EQ(
        Quality::dedupe(listOf(QStringList(films - 1, "Rocky") << "Rocky 1", poster())).size(),
        cards);
}

TEST(Grouping, NamesTheCardAfterTheLowestId) {
  // "9" comes before "10" as a number, though not as text. Ids such as "st_9" and "st_10" are
  // compared as text, where "st_10" is lower.
  for (const auto& [a, b, lowest] :
       {std::tuple{"10", "9", "9"}, {"st_9", "st_10", "st_10"}, {"0x10", " 9", " 9"}})
    EXPECT_EQ(Quality::dedupe({{.id = a, .name = "Up"}, {.id = b, .name = "Up"}})[0].item.id,
              lowest);
}

TEST(Grouping, PutsCardsWithACoverFirst) {
  QList<MediaItem> films = listOf({"A", "B", "C"});
  films[1].cover = "b.jpg";
  EXPECT_EQ(described(Quality::dedupe(films)), "B: 2; A: 1; C: 3");
  // With true as the second argument the cards keep the order of the list, covers or not.
  EXPECT_EQ(described(Quality::dedupe(films, true)), "A: 1; B: 2; C: 3");
}

/// Titles made at random of all that the rules look at.
QList<MediaItem> oddItems(MediaKind kind, int count) {
  // The list is split at semicolons, so a piece cannot contain one. Several pieces upset code that
  // counts characters: ß becomes SS in upper case, and 𝐀 takes two UTF-16 units.
  static const QStringList pieces =
      u"FR|;┃FR┃;|EN|;HDCAM;TS;S01;s02;[VF];(de);IT ;FR| 12 |;[4K];HD;fhd;H 265;x264;1080p;MULTI;VOSTFR;FRENCH;THE ;"
      u"(1999);[2010];- 2010;2010;1999;(2099);2099;12/03/2010;2010-3-5;(V);(1);(007);(720);"
      u"(12345);Part 1;vol.2;CD ii;1;2;Dune;DUNE;Été;ÉTÉ;Œil;l'île;&;ß;ſ;İ;😀;𝐀;²;:;-;–;·;/;.;(;];"
      u"\u00a0;\ufeff;\x85;\n;X"_qs.split(u';');
  // The fixed seed repeats the same numbers on each run, so a failure can be reproduced.
  std::mt19937 random(7);
  const auto title = [&] {
    // Two titles in three start with "Dune ", so that many of them meet in one group. Up to four
    // pieces follow, at times without a blank between them, and a title may stay empty.
    QString text = random() % 3 ? u"Dune "_qs : QString();
    for (auto n = random() % 5; n > 0; --n)
      text += pieces[qsizetype(random() % pieces.size())] + (random() % 4 ? " " : "");
    return text;
  };
  QList<MediaItem> items;
  while (items.size() < count) {
    // The reference holds until the next item is appended, so it is used within this round only.
    // Ids are drawn at random and may repeat.
    MediaItem& item =
        items.emplaceBack(MediaItem{kind, QString::number(random() % 100'000), title()});
    // With 10,000 items there are 625 posters for about 5,000 covers, some 8 each, so that some
    // posters fall on either side of the limit of 12. `count` must be at least 16, or the divisor
    // is 0.
    if (random() % 2) item.cover = poster(int(random() % (count / 16)));
    // One raw name in eight differs from the item's own, so the two can contradict each other.
    if (random() % 2) item.raw.set("name", random() % 8 ? item.name : title());
    if (random() % 6 == 0) item.raw.set("year", random() % 2 ? 2010 : 2099);
    if (random() % 9 == 0) item.raw.set("releasedate", "1999-05-01");
  }
  return items;
}

TEST(Grouping, EqualsThePlainRules) {
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series, MediaKind::live}) {
    const QList<MediaItem> items = oddItems(kind, kind == MediaKind::vod ? 10'000 : 2'000);
    // Folding is compared first, so a difference there is reported with its title and not as a
    // puzzling card later.
    for (const MediaItem& item : items)
      ASSERT_EQ(Quality::foldTitle(item.name), Plain::foldTitle(item.name)) << item.name;
    // Keeping the list's order lets the cards be compared with the expected ones by index.
    const auto cards = Quality::dedupe(items, true);
    const auto expected = Plain::dedupe(items);
    for (qsizetype i = 0; i < expected.size(); ++i) {
      // value gives an empty card when there are too few, so the comparison fails and ends the
      // test before cards[i] is read.
      ASSERT_EQ(described({cards.value(i)}), described({expected[i]}));
      // The cached form is compared too, as the text above shows no more than the title and ids.
      ASSERT_EQ(cards[i].item.toCache().dump(), expected[i].item.toCache().dump());
    }
  }
}

TEST(FavoriteGroups, JoinOneTitleAcrossSources) {
  const SourcedItem film{{MediaKind::vod, "1", "Inception (2010)"}, "a"};
  const SourcedItem sameFilm{{MediaKind::vod, "1", "FR| Inception 2010"}, "b"};
  const SourcedItem series{{MediaKind::series, "1", "Inception"}, "a"};
  const SourcedItem other{{MediaKind::vod, "2", "Up"}, "a"};
  const SourcedItem channel{{MediaKind::live, "3", "Up"}, "a"};
  // Six entries make three groups in order of first appearance: the repeated film counts once, the
  // live channel is left out, and the series stays apart from the film of the same title.
  const auto groups = groupFavorites({film, channel, series, other, film, sameFilm});
  ASSERT_EQ(groups.size(), 3);
  EXPECT_EQ(groups[0].entries, (QList{film, sameFilm}));
  EXPECT_EQ(groups[1].entries, QList{series});
  EXPECT_EQ(groups[2].entries, QList{other});
  EXPECT_EQ(groups[0].preferred("b"), sameFilm);
  // A source without an entry in the group gets the first one.
  EXPECT_EQ(groups[0].preferred("elsewhere"), film);
}

} // namespace
