/*
 * Tests the sports records, the choice of the evening's matches, the channel search and the
 * reminders, and then the screen as a user meets it. The plain tests call functions with events
 * placed around `nine`. Those of `SportsSection` put a local server in the place of the service,
 * and read its log to prove what was asked and how often. Time is moved through `Clock`, so that
 * hours pass without waiting.
 */
#include "base/endpoints.h"
#include "catalog/catalog.h"
#include "guide/xmltv/guide_refresh.h"
#include "notices/testing/desktop.h"
#include "peers/programme_times.h"
#include "peers/services/sports_data.h"
#include "sources/testing/peer_sources.h"
#include "sports/event/event_channels.h"
#include "sports/event/match_reminders.h"
#include "sports/event/sport_channel_match.h"
#include "sports/section/team_finder.h"
#include "sports/service/sports_tonight.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"

namespace {

// Three hours before midnight, so minute 179 is the last of the day and minute 180 belongs to the
// next.
const QDateTime nine({2026, 6, 13}, {21, 0});

// Negative minutes lie before nine: -121 gives 18:59. The away team's short name matters below,
// where a film title contains it too.
SportEvent eventAt(const QString& id, int minutesAfterNine) {
  return {.id = id,
          .homeTeam = "FC Kelvane",
          .awayTeam = "Rye",
          .kickoff = nine.addSecs(60 * minutesAfterNine)};
}

// `peers` is declared before `window`, so the server is there before the window is built and goes
// after it.
struct SportsSection : testing::Test {
  SportsSection() {
    wait(Store::get().init());
    Endpoints::set({.sports = peers.address()});
  }
  // The settings are written before the page is loaded, so that its first requests already go out
  // with this key and these teams.
  void open(const QString& key, const QString& followed = {}) {
    Store::get().settings().set(setting::sportsDbKey, key);
    Store::get().settings().set(setting::sportsFollowed, followed);
    window.openQml(
        "import Tavlo.Sports\nPage { SportsScreen { anchors.fill: parent; active: true } }");
  }

  Peers peers;
  TestWindow window;
};

TEST(SportRecords, KickOffsAreUtcAndUndatedEventsComeLast) {
  QList<SportEvent> events;
  // Four rows make three events, since id 2 comes twice. A timestamp that is the text "null"
  // counts as none, and that row falls back on its date at midnight UTC.
  for (const char* row :
       {R"({"idEvent": 1})", R"({"idEvent": 2, "strTimestamp": "2025-05-10T19:00:00"})",
        R"({"idEvent": 3, "strTimestamp": "null", "dateEvent": "2025-05-10"})",
        R"({"idEvent": 2})"})
    events << SportEvent::fromJson(*json::parse(row));
  events = SportEvent::inOrder(events);
  ASSERT_EQ(events.size(), 3);
  EXPECT_EQ(events[0].kickoff, QDateTime({2025, 5, 10}, {0, 0}, Qt::UTC));
  EXPECT_EQ(events[1].kickoff, QDateTime({2025, 5, 10}, {19, 0}, Qt::UTC));
  EXPECT_EQ(events[2].id, "1");
}

TEST(SportsToday, RunsFromTwoHoursAgoUntilMidnight) {
  // The kick-offs are 18:59, 19:00, 23:59 and the next midnight: one pair on each edge of the
  // window, of which the inner two stay.
  const QList events{eventAt("a", -121), eventAt("b", -120), eventAt("c", 179), eventAt("d", 180)};
  const auto today = SportsTonight::today(events, nine);
  EXPECT_EQ(today, events.mid(1, 2));
  // The match of 19:00 is 134 minutes old at 21:14 and still under way. At 21:15 it is exactly 135
  // minutes, or 8100 s, which is no longer less than the limit.
  EXPECT_EQ(SportsTonight::underWay(today, nine.addSecs(14 * 60)), events[1]);
  EXPECT_FALSE(SportsTonight::underWay(today, nine.addSecs(15 * 60)));
}

TEST(SportChannels, BroadcastersComeFirstThenBrandsAndAFilterFallsBackToItsWords) {
  QList<MediaItem> channels;
  for (const char* name :
       {"Golf+", "Eurosport 1", "beIN Sports 2", "FR: BEIN SPORTS MAX 2 FHD", "France 2", "Arte",
        "ES: Teledeporte", "DE: Fußball TV", "Transport TV", "#### SPORT ####"})
    channels << MediaItem{.id = name, .name = name};
  channels[0].categoryId = "7";
  const auto found = [&](const QString& filter) {
    QStringList names;
    for (const auto& hit : SportChannelMatch::hits(channels, {{.id = "7", .name = "PT| DESPORTO"}},
                                                   {{"France HD"}, {"beIN SPORTS MAX 2"}}, filter))
      names << hit.name;
    return names.join(u'|');
  };
  // The broadcaster's channel leads in spite of its country prefix, capitals and "FHD". "Transport
  // TV" merely contains the letters of "sport", and "#### SPORT ####" is a heading; neither may
  // appear.
  EXPECT_EQ(found(""), "FR: BEIN SPORTS MAX 2 FHD|Eurosport 1|beIN Sports 2|ES: Teledeporte|"
                       "DE: Fußball TV|Golf+");
  // No channel is called "France HD", so the words of the filter decide. In the next case
  // "Eurosport 1" must stay out: neither a part of a word nor the shared "1" is enough.
  EXPECT_EQ(found("France HD"), "France 2");
  EXPECT_EQ(found("TNT Sports 1"), "beIN Sports 2|FR: BEIN SPORTS MAX 2 FHD");
  EXPECT_EQ(found("TF1"), "");
}

TEST(SportChannels, AProgrammeNamesATeamAroundTheKickOff) {
  // `from` and `to` are the programme's start and end in minutes from the kick-off at 21:00.
  const auto isIt = [](const QString& title, int from, int to) {
    return SportChannelMatch::programOf(
               eventAt("a", 0), {{title, {}, nine.addSecs(60 * from), nine.addSecs(60 * to)}})
        .has_value();
  };
  // A programme from 20:30 to 22:30 spans the kick-off, and "Kelvane" is enough without its "FC".
  // The next two have the right title but end at 20:40 or begin at 23:05; the last has the right
  // time but merely a word in common with a team.
  EXPECT_TRUE(isIt("Football: Kelvane – Rye", -30, 90));
  EXPECT_FALSE(isIt("Football: Kelvane – Rye", -90, -20));
  EXPECT_FALSE(isIt("Football: Kelvane – Rye", 125, 200));
  EXPECT_FALSE(isIt("Catcher in the Rye", 0, 90));
}

TEST_F(SportsSection, ATriedKeyIsOnePieceOfThePathAndIsNotStoredWhenRefused) {
  open({});
  // Unescaped, the slashes would add path segments and the question mark would begin a query. The
  // request must carry them as %2F and %3F.
  window.fill("123/../x?y");
  ASSERT_TRUE(window.choose("Activate"));
  ASSERT_TRUE(window.waitFor("Key rejected"));
  EXPECT_EQ(peers.requests().at(0).target, "/api/v1/json/123%2F..%2Fx%3Fy/all_leagues.php");
  EXPECT_EQ(SportsDb::key(), "");

  ASSERT_TRUE(window.choose("Use the free key (soccer only)"));
  ASSERT_TRUE(window.waitFor("Kelvane — Brightholm"));
  ASSERT_TRUE(window.choose("Standings"));
  EXPECT_TRUE(window.waitFor("only gives the top 5"));
  ASSERT_TRUE(window.choose("🏀 Basketball"));
  EXPECT_TRUE(window.waitFor("only covers a few SOCCER leagues"));
}

TEST_F(SportsSection, ATeamIsSearchedWhenTheTypingPauses) {
  Store::get().settings().set(setting::sportsDbKey, SportsData::premiumKey);
  TeamFinder teams;
  // The queries follow each other without a pause, so one request may go out, for the last. "ke"
  // is too short to be searched, and must not keep "kelva" from being asked.
  for (const char* typed : {"kel", "kelv", "ke", "kelva"}) teams.setQuery(typed);
  EXPECT_TRUE(waitUntil([&] { return teams.results()->model()->count() == 1; }));
  EXPECT_EQ(peers.count("searchteams.php"), 1);
}

TEST_F(SportsSection, AMatchOfTheEveningStaysKnownUntilTheMorning) {
  Clock::set({{2026, 6, 13}, {12, 0}});
  Store::get().settings().set(setting::sportsDbKey, SportsData::premiumKey);
  // The spans add up: the calls happen at 12:00, at 05:00 the next day and at 07:00. The second is
  // answered without a new request, the third needs one.
  const auto requestsAfter = [&](Millis span) {
    Clock::skip(span);
    EXPECT_FALSE(wait(SportsDb::nextTeamEvents("1")).valueOr({}).isEmpty());
    return peers.count("eventsnext.php");
  };
  EXPECT_EQ(requestsAfter(0h), 1);
  EXPECT_EQ(requestsAfter(17h), 1);
  EXPECT_EQ(requestsAfter(2h), 2);
}

TEST_F(SportsSection, AMatchIsFoundInAGuideThatComesAfterItsPage) {
  goBetweenProgrammes();
  const Source playlist = sourceOf(peers.playlist());
  Store::get().sources().add(playlist);
  XmltvGuide& guide = XmltvGuide::instance();
  const auto fetchGuide = [&] { return wait(GuideRefresh::run(playlist, {.force = true})).ok(); };
  ASSERT_TRUE(fetchGuide());
  const auto channels = wait(Catalog(playlist).streams(MediaKind::live, Audience::unrestricted()));
  const auto sports = std::ranges::find_if(
      *channels, [](const MediaItem& channel) { return channel.name.contains("Zephra Sport"); });
  // The guide is loaded a first time just to learn a programme that is on air, then cleared, so
  // that the page opens without one.
  const EpgProgram onAir = wait(guide.programsFor(playlist.id, sports->id, 1)).at(0);
  wait(guide.clear(playlist.id));

  EventChannels page;
  page.setFilter("Zephra Sport");
  page.setSportEvent(
      QVariant::fromValue(SportEvent{.id = "1", .homeTeam = onAir.title, .kickoff = onAir.start}));
  const auto& hits = *static_cast<RowsModel<ChannelHit, &ChannelHit::id>*>(page.hits());
  // Waits for the lookup to end, since an empty programme on a pending row would prove nothing.
  // After the second fetch the same row must fill in by itself.
  ASSERT_TRUE(waitUntil([&] { return hits.count() > 0 && !hits.at(0).isPending; }));
  EXPECT_EQ(hits.at(0).program, "");
  ASSERT_TRUE(fetchGuide());
  EXPECT_TRUE(waitUntil([&] { return hits.at(0).program.contains(onAir.title); }));
}

TEST_F(SportsSection, AReminderOutlivesTheProgram) {
  Clock::freeze();
  Clock::set(nine);
  const Desktop desktop;
  Preferences& prefs = Store::get().preferences();
  const QString key = "tavlo_match_reminders_v1";
  // A start of 1 ms after the epoch is long past, so this reminder must be gone after `restore`.
  // The earlier one and the one added below make the two that are counted.
  const QString begun = R"({"title":"Begun","league":"Cup","start":1})";
  // An earlier run's, which this one has never scheduled.
  const Json earlier{{"title", "Ash — Elm"},
                     {"league", "Cup"},
                     {"start", eventAt("", 60).kickoff.toMSecsSinceEpoch()}};
  prefs.setText(key, u'[' + begun + u',' + json::dump(earlier) + u']');
  MatchReminders::restore();
  ASSERT_TRUE(wait(MatchReminders::add(eventAt("a", 90))));
  EXPECT_EQ(json::array(prefs.json(key)).size(), 2U);
  // It is now 21:50, ten minutes before the restored match at 22:00. The added match starts at
  // 22:30, so exactly one notice is expected.
  Clock::advance(50min);
  EXPECT_TRUE(waitUntil([&] { return desktop.shown().size() == 1; }));
  EXPECT_TRUE(desktop.shown().value(0).contains("Ash — Elm — 22:00 on Cup"));
}

TEST_F(SportsSection, AServiceThatIsDownAndARefusedKeyEachSaySo) {
  peers.setFault("eventsnext.php", {.status = 503});
  // The 7 isn't a team and has to be skipped. The other two play each other, so both answers bring
  // the same match, which may be shown only once.
  open(SportsData::premiumKey,
       R"([7, {"id": "1", "n": "Kelvane"}, {"id": "2", "n": "Brightholm"}])");
  ASSERT_TRUE(window.waitFor("isn't answering"));
  peers.clearFaults();
  ASSERT_TRUE(window.choose("Retry"));
  ASSERT_TRUE(window.waitFor("Kelvane — Brightholm"));
  EXPECT_EQ(window.texts().count("Kelvane — Brightholm"), 1);

  // The page stays open: the changed setting alone has to make it ask again.
  Store::get().settings().set(setting::sportsDbKey, "expired");
  EXPECT_TRUE(window.waitFor("refuses this key"));
}

} // namespace
