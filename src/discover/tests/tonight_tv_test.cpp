/*
 * Checks which programme counts as the evening's main one, which channels are asked, and that the
 * page fills itself once a guide arrives. The first test needs only a list and a time; the others
 * use the guide fixture with its store and test sources.
 */
#include "discover/tonight/tonight_tv.h"
#include "guide/tests/fixture.h"
#include "guide/xmltv/guide_refresh.h"

namespace {

TEST(PrimeTime, IsTheFirstProgrammeThatReachesIntoWhatIsLeftOfTheEvening) {
  const QList<EpgProgram> evening{
      {.title = "undated"},
      {.title = "tea", .start = march(19), .end = march(20)},
      {.title = "news", .start = march(19, 30), .end = march(20, 30)},
      {.title = "film", .start = march(20, 45), .end = march(23, 40)},
      {.title = "night", .start = march(23, 40), .end = march(1, 0, 1)}};
  // At 18:00 the evening starts at 20:00: tea ends exactly then and is out, news runs on. At 23:35
  // the film still counts because it began before 23:30; at 23:45 it is over, and night began too
  // late.
  const std::pair<QDateTime, QString> cases[] = {
      {march(18), "news"}, {march(21), "film"}, {march(23, 35), "film"}, {march(23, 45), ""}};
  for (const auto& [now, title] : cases)
    EXPECT_EQ(TonightTv::primeOf(evening, now).value_or(EpgProgram()).title, title);
}

using TonightChannels = GuideTest;

TEST_F(TonightChannels, AreTheFavouritesThatAreNotHiddenElseTheFirst) {
  const Source panel = add(peers.panel());
  // Without favourites the source's own channels stand in, cut at 25.
  EXPECT_EQ(wait(TonightTv::channelsOf(panel))->size(), 25);

  store.favorites().toggle(channel(3));
  store.favorites().toggle(channel(5));
  store.arrangements().hideChannel(channel(3));
  const auto channels = *wait(TonightTv::channelsOf(panel));
  // The hidden favourite goes and the other stays; the source's channels are not added to fill up.
  ASSERT_EQ(channels.size(), 1);
  EXPECT_EQ(channels.first().id, channel(5).id);
}

TEST_F(TonightChannels, ShowWhatIsOnAsSoonAsTheirPlaylistsGuideHasCome) {
  const Source playlist = add(peers.playlist());
  TonightTv tonight;
  const auto message = [&] { return tonight.property("message").toString(); };
  // A message shows that the first load has ended without programmes, so the rows below can only
  // come from a later one.
  EXPECT_TRUE(waitUntil([&] { return !message().isEmpty(); }));
  ASSERT_TRUE(wait(GuideRefresh::run(playlist, {})));
  EXPECT_TRUE(waitUntil([&] { return tonight.programs()->count() > 0; }));
  // load() sets rows and message without waiting in between, so the message is already cleared
  // when rows are seen.
  EXPECT_EQ(message(), "");
}

} // namespace
