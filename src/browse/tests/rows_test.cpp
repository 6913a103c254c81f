/*
 * Checks how rows are chosen, arranged, shown and stored, mostly on values built by hand without a
 * source or a browser. Cards are numbered from 1, so an expected order can be written as a plain
 * string of ids. Many counts lie right at a limit, and one card more or less changes the result.
 */
#include "browse/rows/named_rows.h"
#include "browse/rows/row_organizer.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

namespace {

/// With the ids 1, 2, 3 … in the category "c".
Cards numberedCards(int count, MediaKind kind = MediaKind::vod) {
  // The ids rise with the place, so id n stands at index n - 1.
  QList<MediaItem> items;
  for (int id = 1; id <= count; ++id)
    items << MediaItem{.kind = kind, .id = QString::number(id), .categoryId = "c"};
  return singleVersionCards(items);
}

template <class Row> QString idsOf(const std::vector<Row>& rows) {
  QStringList ids;
  for (const Row& row : rows) ids << row.id;
  return ids.join(u' ');
}

TEST(NamedRows, NeedEnoughCardsAndRankOnlyOneChart) {
  const CatalogContent content{.curated = {.top = numberedCards(5)}};
  // Trending and cinema are one card short of 5, and the season is one short of 6. The second list
  // holds only a series and so yields no row for films.
  RowMakings makings{.kind = MediaKind::vod,
                     .content = content,
                     .trending = numberedCards(4),
                     .seasonal = numberedCards(5),
                     .cinema = numberedCards(4),
                     .lists = {{.id = "own", .items = {{.kind = MediaKind::vod}}},
                               {.id = "other", .items = {{.kind = MediaKind::series}}}}};
  EXPECT_EQ(idsOf(namedRows(makings)), "top10 list:own");
  EXPECT_TRUE(namedRows(makings)[0].ranked);

  // One more card each brings both rows in, and trending takes the ranking away from the top row,
  // which now stands at index 2.
  makings.trending = numberedCards(5);
  makings.seasonal = numberedCards(6);
  EXPECT_EQ(idsOf(namedRows(makings)), "trending season top10 list:own");
  EXPECT_FALSE(namedRows(makings)[2].ranked);
}

TEST(NamedRows, ShowACatalogOfAFewTitles) {
  // Three cards are too few for the top row, while the latest row needs just one.
  const CatalogContent content{.curated = {.top = numberedCards(3), .latest = numberedCards(3)}};
  EXPECT_EQ(idsOf(namedRows({.kind = MediaKind::vod, .content = content})), "latest");
}

TEST(NamedRows, CallTheHouseholdsListInTheUsersLanguage) {
  I18n::setLang(AppLang::en);
  MediaList shared = CustomLists::emptySharedList();
  // An empty list would get no row, so there would be no title to check.
  shared.items << MediaItem();
  const CatalogContent nothing;
  const auto rows = namedRows({.kind = MediaKind::vod, .content = nothing, .lists = {shared}});
  EXPECT_EQ(rows.at(0).title, "🏠  Watch together");
}

TEST(NamedRows, RecommendTheCategoryOfTheSeriesOfTheLastEpisode) {
  CatalogContent content{.categories = {.list = {{"c", "Crime"}}},
                         .catRows = {{"c", numberedCards(6, MediaKind::series)}}};
  // The makings refer to the content and do not copy it, so the changes made to it below count for
  // the next call.
  const RowMakings makings{
      .kind = MediaKind::series,
      .content = content,
      .history = {{.id = "1", .kind = MediaKind::vod},
                  {.id = "3_77", .kind = MediaKind::series, .title = "FR| Dark — S1E3 · Secrets"}}};
  // Index 2 holds id 3, the series that the episode 3_77 belongs to. The film that comes first in
  // the history is skipped for its kind.
  content.catRows["c"][2].item.name = "Dark";
  const auto rows = namedRows(makings);
  ASSERT_EQ(idsOf(rows), "becauseX");
  EXPECT_TRUE(rows[0].title.contains(u"Dark")) << rows[0].title;
  // Six cards less the watched series leave 5, which is just enough.
  EXPECT_EQ(rows[0].cards.size(), 5);

  // Five cards less the watched one leave 4, so the row is dropped.
  content.catRows["c"].removeLast();
  EXPECT_EQ(idsOf(namedRows(makings)), "");
}

TEST(NamedRows, FollowTheStoredOrderAndThenTheirOwn) {
  wait(Store::get().init());
  // The stored id gone matches no row and must do no harm to the order of the others.
  Store::get().profileNotes().setCatalogRows({.order = {"gone", "d", "b"}, .hidden = {"a"}});
  const auto rows = RowOrganizer::arranged({{"a"}, {"b"}, {"c"}, {"d"}});
  EXPECT_EQ(idsOf(rows), "d b a c");
  EXPECT_FALSE(rows[2].shown);
}

TEST(RowModels, BuildARowAheadBitByBitUntilItIsSeen) {
  Clock::freeze();
  RowModels row;
  const auto firstIds = [&] {
    QStringList ids;
    for (int place = 0; place < row.cards()->count(); ++place)
      ids << static_cast<const CardsModel*>(row.cards())->at(place).item().id;
    return ids.join(u' ');
  };
  row.setRow(QVariant::fromValue(CatalogRow{.id = "a", .cards = numberedCards(5)}));
  EXPECT_EQ(firstIds(), "1 2 3 4 5");

  row.setAhead(true);
  row.setRow(QVariant::fromValue(CatalogRow{.id = "b", .cards = numberedCards(20).mid(5)}));
  // Ahead of being seen, only the first three cards are replaced at once, and the last two of the
  // former row are still in place.
  EXPECT_EQ(firstIds(), "6 7 8 4 5");
  Clock::advance(20ms);
  // The next step brings three more cards, which overwrite the old 4 and 5.
  EXPECT_EQ(firstIds(), "6 7 8 9 10 11");
  row.setAhead(false);
  // Once the row is seen the rest follows without a wait. It was given 15 cards but holds 12.
  EXPECT_EQ(row.cards()->count(), 12);
}

TEST(Snapshot, IsBoundedAndNeverMadeOfCategoryRowsAlone) {
  CatalogContent content;
  for (int id = 0; id < 121; ++id) {
    content.categories.list << Category{QString::number(id), "Any"};
    content.catRows.insert(QString::number(id), numberedCards(id == 0 ? 2 : 30));
  }
  // There are plenty of category rows here, yet without anything curated no snapshot is made.
  EXPECT_FALSE(content.toSnapshot());

  content.curated.sagas << Saga{"Long", 3, numberedCards(80)};
  const HomeSnapshot snapshot = *content.toSnapshot();
  EXPECT_EQ(snapshot.rows.size(), 119);
  EXPECT_EQ(snapshot.rows["1"].size(), 24);
  // The saga claims 3 titles but has 80 cards. The snapshot keeps the true number, though it
  // stores just 50 of them.
  EXPECT_EQ(snapshot.sagas[0].count, 80);
  EXPECT_EQ(snapshot.sagas[0].items.size(), 50);
}

} // namespace
