/*
 * Checks how rows from panels become items, episodes and programmes, and how they are written
 * back. Raw JSON goes in through `fromXtream`, `fromCache` or `fromStored`, and the tests compare
 * whole values or dumped text, so a changed default, order or fallback shows up. The tests share
 * no data, but the last one sets the clock before it asks what is on now.
 */
#include "base/clock.h"
#include "media/epg_program.h"
#include "media/episode.h"
#include "media/media_item.h"
#include "support/testing.h"

namespace {

TEST(RawFields, ReadsAndChangesMembersWhateverTheyHold) {
  // The string in "a" holds text that looks like a member "b", and "in" holds a real but nested
  // "b". The lookup has to pass over both and find the outer 12.
  RawFields raw =
      Json::parse(R"({"a":"x\",\"b\":1}","in":{"b":[2,"]"]},"b":12,"no":null,"é":"ç"})");
  EXPECT_EQ(raw.text("a"), R"(x","b":1})");
  EXPECT_EQ(raw.text("b"), "12");
  EXPECT_FALSE(raw.has("no"));
  EXPECT_EQ(raw.firstText({"no", "é"}), "ç");

  // The copy is taken before the changes, and must still read "12" after them.
  const RawFields before = raw;
  raw.setText("b", u"line\n\"é\"");
  raw.set("new", true);
  raw.remove({"a", "no"});
  // A changed member keeps its place, a new one goes to the end, and the nested object comes
  // through untouched.
  EXPECT_EQ(json::dump(raw.toJson()),
            R"({"in":{"b":[2,"]"]},"b":"line\n\"é\"","é":"ç","new":true})");
  EXPECT_EQ(before.text("b"), "12");
  raw.keepOnly({});
  EXPECT_TRUE(raw.isEmpty());
}

TEST(RawFields, SurvivesTextThatIsCutAnywhere) {
  const QByteArray text = R"({"a":"1","b":{"c":"\""}})";
  // Stops before the full length, so each text tried lacks at least its last brace. A cut member
  // reads as empty text.
  for (qsizetype size = 0; size < text.size(); ++size)
    EXPECT_EQ(RawFields::fromText(text.left(size)).text("b"), "") << size;
}

TEST(MediaItem, ReadsAPanelsRow) {
  const Json row =
      Json::parse(R"({"series_id":12,"stream_id":"34","title":"T","stream_icon":"","cover":"c",
      "rating":"7.5","category_id":3,"tv_archive":1,"tv_archive_duration":"7"})");
  // The row has both ids, and a live item takes `stream_id`. The empty `stream_icon` is kept as it
  // is, not replaced by "c" from `cover`.
  const MediaItem channel = MediaItem::fromXtream(row, MediaKind::live);
  EXPECT_EQ(channel, (MediaItem{MediaKind::live, "34", "T", "", "mp4", 7.5, "3", true, 7, row}));
  EXPECT_EQ(MediaItem::fromXtream(row, MediaKind::series).id, "12");
  EXPECT_FALSE(MediaItem::fromXtream(row, MediaKind::vod).hasArchive);
  // With `series_id` alone, a film falls back on it. The rating "nan" is left out of the cached
  // fields but stays in `raw`, which repeats the row unchanged.
  EXPECT_EQ(MediaItem::fromXtream(Json::parse(R"({"series_id":56,"rating":"nan"})"), MediaKind::vod)
                .toCache()
                .dump(),
            R"({"k":"vod","i":"56","n":"?","e":"mp4","raw":{"series_id":56,"rating":"nan"}})");
}

TEST(MediaItem, ReadsWhatPanelsLeaveEmptyOrTellTwice) {
  // Gives the item's own category, a blank, then the others: "5 7" is category 5 with 7 beside it.
  const auto placesOf = [](const char* row) {
    const MediaItem film = MediaItem::fromXtream(Json::parse(row), MediaKind::vod);
    EXPECT_EQ(film.ext, "mp4");
    return film.categoryId + u' ' + film.otherCategoryIds().join(u',');
  };
  EXPECT_EQ(placesOf(R"({"container_extension":"","category_ids":[5]})"), "5 ");
  // A category of "0" counts as none, so the first of the list takes its place.
  EXPECT_EQ(placesOf(R"({"category_id":"0","category_ids":["5","7"]})"), "5 7");
  EXPECT_EQ(placesOf(R"({"category_id":"7","category_ids":[5, 7]})"), "7 5");
  EXPECT_EQ(placesOf(R"({"category_id":"7","category_ids":[]})"), "7 ");
  EXPECT_EQ(MediaItem::fromCache({{"i", "1"}, {"e", ""}}).ext, "mp4");
}

TEST(MediaItem, KeepsItsStoredAndCacheForms) {
  for (
      const char* stored :
      {R"({"kind":"live","id":"1","name":"A","cover":"c","ext":"ts","rating":4.5,"categoryId":"9","arch":0})",
       R"({"kind":"series","id":"2","name":"B","cover":null,"ext":"mp4","rating":null,"categoryId":null})"})
    EXPECT_EQ(MediaItem::fromStored(Json::parse(stored)).toStored().dump(), stored);
  // "z" stands before "a" in `raw`, so a dump that sorted its members would fail here.
  const char* cached =
      R"({"k":"live","i":"1","n":"A","c":"c","e":"ts","r":4.5,"ci":"9","a":3,"raw":{"z":1,"a":"x"}})";
  EXPECT_EQ(MediaItem::fromCache(Json::parse(cached)).toCache().dump(), cached);
}

TEST(MediaItem, DerivesTitlesAndIds) {
  // The empty entry between the commas of `_ids` must not become an id.
  const RawFields raw = Json::parse(R"({"_q":"4K","year":"2021","_ids":"7,,9"})");
  const auto film = [&](const char* name) {
    return MediaItem{.id = "1", .name = name, .raw = raw};
  };
  EXPECT_EQ(film("Dune").displayTitle(), "Dune  ·  4K");
  // The quality is not added again when the name already has it in another case.
  EXPECT_EQ(film("Dune 4k").displayTitle(), "Dune 4k");
  EXPECT_EQ(film("FR| Dune HD (2021)").cardTitle(), "Dune (2021)");
  EXPECT_EQ(film("Dune 2021").cardTitle(), "Dune");
  EXPECT_EQ((MediaItem{.kind = MediaKind::series, .name = "Lupin (S02)"}).cardTitle(),
            "Lupin (S02)");
  EXPECT_EQ((MediaItem{.kind = MediaKind::live, .name = "FR| TF1 HD"}).cardTitle(), "FR| TF1 HD");
  EXPECT_EQ(film("Dune").allIds(), (QSet<QString>{"1", "7", "9"}));
}

TEST(Episode, ReadsAPanelsRow) {
  EXPECT_EQ(
      Episode::fromXtream(Json::parse(R"({"id":5,"episode_num":"3","cover":"c","info":[]})"), 2),
      (Episode{"5", "3", 2, 3, "mp4", "c"}));
}

TEST(EpgProgram, DecodesWhatIsBase64AndShowsTheRestAsItCame) {
  // "Golf", "Film" and "Kids" consist of Base64 letters and have a fitting length, yet are plain
  // titles. "SkFH" is just as short and must be decoded. Entities are resolved too, even when
  // escaped twice.
  for (const auto& [sent, shown] : {std::pair{"TcOpdMOpbw==", "Météo"},
                                    {"Le Journal", "Le Journal"},
                                    {"Golf", "Golf"},
                                    {"Film", "Film"},
                                    {"Kids", "Kids"},
                                    {"Kunst &amp;amp; Krempel", "Kunst & Krempel"},
                                    {"Q2FmJmVhY3V0ZTsgJmFtcDsgQ28=", "Café & Co"},
                                    {"SkFH", "JAG"},
                                    {"VFYg8J+TugpORVdT", "TV 📺\nNEWS"},
                                    {"", "—"}})
    EXPECT_EQ(EpgProgram::fromXtream({{"title", sent}}).title, shown);
  // A start of "0" means no date, so the stop time alone gives no length.
  const auto undated = EpgProgram::fromXtream({{"start_timestamp", "0"}, {"stop_timestamp", 99}});
  EXPECT_FALSE(undated.start.isValid());
  EXPECT_EQ(undated.durationMinutes(), 0);
}

TEST(EpgProgram, TellsWhatRunsNow) {
  const QDateTime eight({2024, 5, 1}, {20, 0});
  const QList<EpgProgram> evening{{.title = "undated"},
                                  {.title = "no length", .start = eight, .end = eight},
                                  {.title = "film", .start = eight, .end = eight.addSecs(3600)}};
  const auto onAir = evening[2].progressAt(eight.addSecs(870));
  ASSERT_TRUE(onAir);
  EXPECT_DOUBLE_EQ(onAir->progress, 870.0 / 3600);
  // 3600 - 870 leaves 2730 seconds, or 45.5 minutes, which is rounded up.
  EXPECT_EQ(onAir->minutesLeft, 46);
  // The end is exclusive: at 21:00 the film is over.
  EXPECT_FALSE(evening[2].progressAt(eight.addSecs(3600)));
  for (const EpgProgram& program : evening.first(2)) EXPECT_FALSE(program.progressAt(eight));

  Clock::set(eight.addSecs(60));
  EXPECT_TRUE(evening[2].isNow());
  // The shift is in minutes: 20:00 less 115 is 18:05. The film then ends at 19:05, before the
  // clock's 20:01, and so is past.
  const EpgProgram earlier = EpgProgram::shiftAll(evening, -115)[2];
  EXPECT_TRUE(earlier.isPast());
  EXPECT_EQ(earlier.timeLabel(), "18:05");
}

} // namespace
