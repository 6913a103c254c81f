/*
 * Checks how episodes are ordered, named, resumed and summed up, and how a series' page behaves
 * when it is driven by key presses. The first tests call the logic directly with a made-up series.
 * The others open real pages on the fixture, whose peers can be told to fail, expire or recover,
 * and read the result from the focused button, the store, the recorded play request or the
 * requests that reached the peers.
 */
#include "catalog/catalog.h"
#include "details/series/episode_actions.h"
#include "details/series/recaps.h"
#include "details/series/series_page.h"
#include "details/tests/fixture.h"
#include "ui/texts/i18n.h"

namespace {

const MediaItem harbour{
    .kind = MediaKind::series, .id = "12", .name = "Harbour", .raw = Json{{"year", "2021"}}};

Episode episodeAt(int season, int number) {
  return {.id = u"%1x%2"_qs.arg(season).arg(number),
          .title = "T",
          .season = season,
          .episodeNum = number};
}

TEST(EpisodeOrder, OffersToResumeOnlyWhatWasLeftInItsMiddle) {
  // Each case is an entry's id, its position and length in seconds, and whether it is offered.
  // Stopping at 2300 of 2400 counts as finished and 5 seconds as not begun, while 6 are enough. A
  // length of 0 is unknown and doesn't prevent the offer. "123_a" belongs to another series,
  // although it starts with the digits of series 12.
  const std::tuple<QString, int, int, bool> cases[] = {
      {"12_a", 1200, 2400, true}, {"12_a", 2300, 2400, false}, {"12_a", 5, 2400, false},
      {"12_a", 6, 2400, true},    {"12_a", 600, 0, true},      {"123_a", 1200, 2400, false},
  };
  for (const auto& [id, position, duration, offered] : cases) {
    const WatchEntry entry{.id = id,
                           .kind = MediaKind::series,
                           .url = "http://a",
                           .positionSeconds = position,
                           .durationSeconds = duration};
    // The order holds no episodes here, so the answer rests on the entry alone.
    EXPECT_EQ(EpisodeOrder(harbour, {}).latestResume({entry}).has_value(), offered)
        << id << position;
  }
  EXPECT_EQ(EpisodeNumber::in("Show — s01 E05 · Pilot")->label(), "S1E5");
}

TEST(EpisodeOrder, AnEpisodeWithoutANameOfItsOwnGoesByItsNumber) {
  // The expected "Episode 3" is a translated text, so the language has to be fixed first.
  I18n::setLang(AppLang::en);
  const EpisodeOrder order(harbour, {});
  // The first title has nothing beyond the series, year, picture format and number, so the number
  // names it; in the second, "Fog" remains.
  EXPECT_EQ(order.nameOf({.title = "Harbour (2021) 1080p S01 E03", .episodeNum = 3}), "Episode 3");
  EXPECT_EQ(order.nameOf({.title = "Harbour S01 E03 - Fog", .episodeNum = 3}), "Fog");
}

TEST(SeasonRecap, AsksInTheViewersLanguageAboutTwentyEpisodesAtMost) {
  I18n::setLang(AppLang::de);
  // Episode 1 has no synopsis, and without a single one there is nothing to ask.
  QList<TmdbEpisode> episodes{{.number = 1}};
  EXPECT_FALSE(seasonRecapMessages("Harbour", 2, episodes));
  // This adds 25 synopses, for episodes 2 to 26. The request starts at E2 and ends at E21, which
  // makes twenty: the episode without a synopsis takes up no place.
  for (int number = 2; number < 27; ++number)
    episodes.append({.number = number, .overview = "Fog."});
  const Json messages = *seasonRecapMessages("Harbour", 2, episodes);
  EXPECT_TRUE(json::text(messages[0]["content"]).contains("in German,"));
  const QString request = json::text(messages[1]["content"]);
  EXPECT_TRUE(request.startsWith(
      "Summary of season 2 of \"Harbour\" from these episode synopses:\nE2: Fog."));
  EXPECT_TRUE(request.endsWith("\nE21: Fog."));
}

struct SeriesPages : TitlePages {
  /// The first that the source lists, which has two seasons.
  MediaItem firstSeries() {
    const Catalog catalog(*store.sources().current());
    const auto& wanted = peers.household().series.first();
    const auto all = *wait(catalog.streams(MediaKind::series, Audience::current()));
    // The peers' series is matched by name to get the catalogue's own item for it. It has to be
    // listed, since the search result is dereferenced at once.
    return *std::ranges::find(all, wanted.name, &MediaItem::name);
  }
};

TEST_F(SeriesPages, MarkingEpisodesOffersTheNextUnseenOne) {
  // The episodes are handed over out of order and with one of season 0, so the offers below also
  // depend on the sorting.
  const EpisodeOrder order(harbour, {episodeAt(2, 1), episodeAt(0, 1), episodeAt(1, 3),
                                     episodeAt(1, 2), episodeAt(1, 1)});
  const auto offerAfter = [&](const QList<Episode>& episodes, bool seen) {
    // Each run starts from the same history, in which only S1E3 is seen; otherwise one case would
    // leave its marks and offers to the next.
    store.history().clear();
    store.history().markSeen({{.kind = MediaKind::series, .id = "12_1x3"}}, true);
    wait(markEpisodes(*store.sources().current(), order, episodes, seen));
    return store.history().upNextOffers().value(0).title;
  };
  // S1E1 and S1E2 join the seen S1E3, so the next unseen one is the first of season 2.
  EXPECT_EQ(offerAfter(order.upTo(episodeAt(1, 2)), true), "Harbour (2021) — S2E1 · T");
  EXPECT_EQ(offerAfter({episodeAt(0, 1)}, true), "Harbour (2021) — S1E1 · T");
  // Nothing follows the last episode, so there is no offer, even though S1E1 and S1E2 are still
  // unseen. Taking a mark away, as in the next case, offers nothing either.
  EXPECT_EQ(offerAfter({episodeAt(2, 1)}, true), "");
  EXPECT_EQ(offerAfter({episodeAt(1, 1)}, false), "");
}

TEST_F(SeriesPages, TheMainButtonFollowsLoadingMarksAndThePickedSeason) {
  const MediaItem series = firstSeries();
  peers.setFault("get_series_info", {.status = 403});
  SeriesPage& page = open<SeriesPage>({series});
  ASSERT_TRUE(window.waitForFocus("Retry"));
  EXPECT_TRUE(window.waitFor("Could not load the episodes"));
  peers.clearFaults();
  // The same failed page now has to name another reason, so it is reloaded while the subscription
  // is over, and only then is the subscription renewed for the retry.
  peers.endSubscription(Account::Good, {.hasEmptyLists = true});
  page.reload();
  EXPECT_TRUE(window.waitFor("This subscription has expired"));
  peers.renewSubscription(Account::Good);
  ASSERT_TRUE(window.waitForFocus("Retry"));
  window.press("OK");
  ASSERT_TRUE(window.waitForFocus("Play S1E1"));
  // Nothing has been watched yet, so there is nothing to recall.
  EXPECT_FALSE(window.sees("Where was I?"));

  ASSERT_TRUE(window.choose("Episodes"));
  EXPECT_EQ(window.focused(), "Season 1");
  EXPECT_TRUE(window.press("Down").startsWith("Download season ("));
  EXPECT_TRUE(window.press("Down*3").startsWith("E3 "));
  EXPECT_EQ(window.press("Right"), "Download");
  window.press("Left");
  window.press("Menu");
  ASSERT_TRUE(window.choose("Watched up to here (3 episodes)"));
  EXPECT_TRUE(window.focused().startsWith("E3 "));
  window.press("Up*4"); // the main button has scrolled out of sight
  // With E1 to E3 marked, the main button moves on to the fourth episode.
  EXPECT_TRUE(window.goTo("Play S1E4"));

  // Picking a season overrides that: the button now offers the first episode of season 2.
  ASSERT_TRUE(window.choose("Season 2"));
  ASSERT_TRUE(window.choose("Play S2E1"));
  const PlayRequest request = nextPlayed();
  EXPECT_TRUE(request.title.startsWith(series.name + " — S2E1 · "));
  EXPECT_EQ(request.queue->urls.first(), request.url);
  EXPECT_FALSE(request.queue->urls.contains(""));
}

TEST_F(SeriesPages, MoreLeadsToTheOtherVersionsWhichShareTheHeart) {
  // The import has to come first: the page is opened below with a bare item and can learn of the
  // other versions only from the catalogue.
  const Cards all = imported(MediaKind::series);
  const auto card = std::ranges::max_element(
      all, {}, [](const VariantGroup& each) { return each.versions.size(); });
  // More than two versions leave at least two others in the list, so that the check for duplicate
  // labels has something to compare.
  ASSERT_GT(card->versions.size(), 2);
  const MediaItem last = card->versions.last();
  // The heart is set on the last version and looked for on the first, which proves that it holds
  // for the whole group.
  store.favorites().toggle(last);
  // As from the history, which knows no versions.
  open<SeriesPage>({{.kind = last.kind, .id = last.id, .name = last.name}});
  // Looked up anew at each call, because the page on top changes during the test.
  const auto page = [] { return Pages::get().top()->findChild<SeriesPage*>(); };
  ASSERT_TRUE(window.waitForFocus("Play S1E1"));
  ASSERT_TRUE(window.choose("More"));
  QStringList others = window.texts().filter(QRegularExpression("^Version "));
  EXPECT_EQ(others.size(), card->versions.size() - 1);
  EXPECT_EQ(others.removeDuplicates(), 0);
  ASSERT_TRUE(window.choose(others.first()));
  ASSERT_TRUE(waitUntil([&] { return page() != nullptr; }));
  EXPECT_EQ(page()->itemValue().value<MediaItem>().id, card->versions.first().id);
  EXPECT_TRUE(page()->isFavorite());
}

TEST_F(SeriesPages, APortalIsAskedForOneLinkPerPlayAndNeverReplaysAnOldOne) {
  use(sourceOf(peers.portal()));
  SeriesPage& page = open<SeriesPage>({firstSeries()});
  ASSERT_TRUE(window.waitForFocus("Play S1E1"));
  // Rows count from zero, so this is S1E2, the episode that is resumed further down.
  page.playEpisode(1);
  const PlayRequest first = nextPlayed();
  EXPECT_EQ(first.queue->index, 1);
  EXPECT_EQ(peers.count("create_link"), 1);

  // The saved address stands for a used-up link. Of 3000 seconds 1500 remain, hence the "25 min"
  // on the button, and the resumed request must carry a new address from the portal along with the
  // old position.
  store.history().saveProgress({.id = first.item->id,
                                .kind = MediaKind::series,
                                .title = first.title,
                                .url = "http://spent/link",
                                .positionSeconds = 1500,
                                .durationSeconds = 3000,
                                .sourceId = "stalker"});
  store.notifyAfterPlayback();
  ASSERT_TRUE(window.waitForFocus("Resume S1E2 · 25 min"));
  window.press("OK");
  const PlayRequest resumed = nextPlayed();
  EXPECT_EQ(resumed.startSeconds, 1500);
  EXPECT_TRUE(resumed.url.startsWith(peers.address()));
}

TEST_F(SeriesPages, WhereWasITellsNothingOfTheEpisodesAhead) {
  SeriesPage& page = open<SeriesPage>({firstSeries()});
  ASSERT_TRUE(window.waitForFocus("Play S1E1"));
  const EpisodeOrder& order = page.seasons()->order();
  // With the first three episodes seen, S1E4 is the next one, and the recap must stop before it.
  wait(markEpisodes(*store.sources().current(), order, order.story().first(3), true));
  ASSERT_TRUE(window.waitFor("Where was I?"));
  ASSERT_TRUE(window.choose("Where was I?"));
  EXPECT_TRUE(window.sees("Where was I? · before S1E4"));
  ASSERT_TRUE(
      waitUntil([] { return !Pages::get().top()->property("story").toString().isEmpty(); }));
  // The body sent to the peers is examined, not the answer: what was never asked about can't be
  // given away.
  const QByteArray asked = peers.requests("/ai/chat").first().body;
  EXPECT_TRUE(asked.contains("S1E3")) << asked.toStdString();
  EXPECT_FALSE(asked.contains("S1E5") || asked.contains("S2E1"));
}

} // namespace
