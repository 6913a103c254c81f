/*
 * Runs whole refreshes of XMLTV guides against the fixture's test server and checks both what is
 * then stored and what the server was asked. The fixture turns an address into a request, waits
 * for the outcome and reduces it to a short text: a channel count, a failure's detail or
 * "nothing". Later tests reach the same store through GuideRefresh, whose timed looks are stepped
 * with the test clock, and through the dialog that edits the address. In several tests the
 * directory listing is a check of its own, since a leftover download would show up there.
 */
#include "guide/channel_guide.h"
#include "guide/guide_pages.h"
#include "guide/tests/fixture.h"
#include "guide/xmltv/guide_refresh.h"
#include "guide/xmltv/guide_settings.h"
#include "peers/programme_times.h"
#include "store/playback_presence.h"
#include "support/secret_search.h"
#include "ui/pages/dialogs.h"
#include "ui/testing/test_window.h"

#include <QDir>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct XmltvImport : GuideTest {
  XmltvGuide::Refresh request(const QString& url, bool force = false) const {
    // The channels come from a callback that reads the fixture's source through this, so the
    // fixture has to outlive the refresh.
    return {source, url, [this] { return Catalog(source).guideChannels(); }, force};
  }
  /// The number of channels covered, or why the refresh failed.
  static QString told(const XmltvGuide::Outcome& outcome) {
    if (!outcome) return outcome.failure().detail;
    return *outcome ? QString::number((*outcome)->matched) : "nothing";
  }
  QString refresh(const QString& url, bool force = false) {
    return told(wait(guide.refresh(request(url, force))));
  }
  QStringList storedTitles(int place) {
    return titlesOf(wait(guide.allFor(source.id, channel(place).id)));
  }
  QStringList broadcast(int place) const {
    QStringList titles;
    // The window is the one guide_builder.cpp keeps, 24 hours back (86,400 s) and 48 hours ahead
    // (172,800 s), so a complete guide has to match this list title for title.
    const qint64 now = Clock::nowMs() / 1000;
    for (const auto& programme :
         DemoHousehold::programmes(demo(place), now - 86'400, now + 172'800))
      titles << programme.title;
    return titles;
  }
  static QStringList files() { return QDir(XmltvGuide::dir()).entryList(QDir::Files); }
  /// A guide with one programme, for the first channel.
  QString smallGuide(const QString& path) {
    // The one programme fills 3 and 4 March, so a test can move the clock by hours without losing
    // it from the kept window.
    return peers.serve(path, R"(<channel id="s"><display-name>Solenne</display-name></channel>
        <programme channel="s" start="202603030000" stop="202603050000"><title>Small</title>
        </programme>)");
  }
  // Only paths under /guides/ stall. A guide from smallGuide() can still be fetched while one of
  // those hangs, which the test of a replaced refresh relies on.
  void stallDownloads() { peers.setFault("/guides/", {.stallAfter = 50'000}); }
  static bool downloadHasBegun() {
    return waitUntil([] { return files().contains("xtream.download"); });
  }

  XmltvGuide& guide = XmltvGuide::instance();
  Source source = add(peers.panel());
  const QString plain = peers.guideUrl();
  const QString all = "68"; // two of the channels have no guide
};

} // namespace

TEST_F(XmltvImport, FillsTheGridOnlyWhereThePanelTellsNothing) {
  const auto schedule = [this] {
    return titlesOf(*wait(ChannelGuide::get().schedule(source, channel(0).id)));
  };
  ASSERT_EQ(refresh(smallGuide("/small.xml")), "1");
  // The imported guide has a single programme for this channel, so more than one row means that
  // the panel's own listing was used.
  EXPECT_GT(schedule().size(), 1);
  peers.setFault("get_simple_data_table", {.body = R"({"epg_listings":[]})"});
  EXPECT_THAT(schedule(), ElementsAre("Small"));
}

TEST_F(XmltvImport, ReadsGuidesAsProvidersServeThem) {
  goBetweenProgrammes();
  const int ampersand = 28;
  ASSERT_EQ(demo(ampersand).brand, "Vélo & Co");
  using enum GuideFile;
  // All four servings must give the same channels and titles. The channel compared has an
  // ampersand in its name, so a slip in handling that character would show here.
  for (const GuideFile file : {Plain, Gzip, PlainNamedGzip, BareAmpersands}) {
    EXPECT_EQ(refresh(peers.guideUrl(file)), all) << int(file);
    EXPECT_EQ(storedTitles(ampersand), broadcast(ampersand)) << int(file);
  }

  // A document that breaks off is still accepted for what stands before the break, here 38 to 58
  // channels. Channel 60 gets nothing.
  EXPECT_NEAR(refresh(peers.guideUrl(CutOff)).toInt(), 48, 10);
  EXPECT_EQ(storedTitles(0), broadcast(0));
  EXPECT_THAT(storedTitles(60), IsEmpty());
  EXPECT_THAT(files(), ElementsAre("xtream.json"));
}

TEST_F(XmltvImport, AFailedRefreshLeavesTheStoredGuide) {
  ASSERT_EQ(refresh(smallGuide("/small")), "1");
  const auto before = wait(guide.status(source.id));
  // A transfer cut after 9000 bytes is a failure and stores nothing, unlike the CutOff document
  // above, which arrives in full and merely ends early.
  const Fault faults[] = {{.status = 404}, {.body = "<html>Try later</html>"}, {.cutAfter = 9000}};
  for (const Fault& fault : faults) {
    peers.setFault("/guides/", fault);
    EXPECT_FALSE(wait(guide.refresh(request(plain))));
    EXPECT_EQ(wait(guide.status(source.id)), before);
    EXPECT_THAT(files(), ElementsAre("xtream.json"));
  }
  peers.clearFaults();

  auto endless = request(peers.guideUrl(GuideFile::Endless));
  // The limit is lowered for this request alone, so that the endless guide reaches it after a
  // megabyte.
  endless.mostBytes = 1'000'000;
  EXPECT_EQ(told(wait(guide.refresh(endless))), "guide too large");
  source = add(peers.panel(Account::Empty));
  // "nothing" stands for a refresh that succeeded without a status. It must not overwrite the
  // guide stored before, as the next line shows.
  EXPECT_EQ(refresh(plain), "nothing");
  EXPECT_THAT(storedTitles(0), ElementsAre("Small"));
}

TEST_F(XmltvImport, GivesUpOnADownloadThatStandsStill) {
  stallDownloads();
  std::optional<XmltvGuide::Outcome> outcome;
  // A callback takes the outcome here because the test must go on moving the clock while the
  // download hangs; wait() would block at this point.
  whenDone(guide.refresh(request(plain)), [&](auto answer) { outcome = answer; });
  ASSERT_TRUE(downloadHasBegun());
  // Each look moves the clock by 61 seconds before it checks, so the timeout is reached without
  // real waiting.
  ASSERT_TRUE(waitUntil([&] { return Clock::advance(61s), outcome.has_value(); }));
  EXPECT_EQ(outcome->failure().kind, Failure::Timeout);
  EXPECT_THAT(files(), IsEmpty());
}

TEST_F(XmltvImport, AGuideIsFreshForTwelveHours) {
  const QString url = smallGuide("/small");
  const auto downloadsAt = [&](const QDateTime& time, bool force = false) {
    Clock::set(time);
    peers.clearRequests();
    EXPECT_EQ(refresh(url, force), "1");
    return peers.count("/small");
  };
  EXPECT_EQ(downloadsAt(march(8)), 1);
  // At 19:59 the guide is 11 hours 59 minutes old and is kept; at 20:01 it is past twelve hours
  // and is fetched. The forced refresh a minute later fetches it regardless of age.
  EXPECT_EQ(downloadsAt(march(19, 59)), 0);
  EXPECT_EQ(downloadsAt(march(20, 1)), 1);
  EXPECT_EQ(downloadsAt(march(20, 2), true), 1);
}

TEST_F(XmltvImport, NoLoginReachesTheGuideFile) {
  for (const QString& url : {peers.address() + "/xmltv.php?" + Login::of(Account::Good).inQuery(),
                             plain + "?password=a-login-of-its-own"}) {
    peers.clearRequests();
    EXPECT_EQ(refresh(url), all);
    // The repeat must be answered from the stored guide although the login is left out of the
    // file, so an address has to be recognisable without it.
    EXPECT_EQ(refresh(url), all);
    EXPECT_EQ(peers.count("xml"), 1) << "the address is still recognised";
    EXPECT_THAT(findSecrets({source.pass, "a-login-of-its-own"}, XmltvGuide::dir()), IsEmpty());
  }
}

TEST_F(XmltvImport, TheSameAddressSharesARefreshAndAnotherReplacesIt) {
  stallDownloads();
  auto first = guide.refresh(request(plain));
  ASSERT_TRUE(downloadHasBegun());
  auto second = guide.refresh(request(plain));

  EXPECT_EQ(refresh(smallGuide("/small")), "1");
  EXPECT_EQ(wait(std::move(first)).failure().kind, Failure::Cancelled);
  EXPECT_FALSE(wait(std::move(second)));
  // One request for two callers shows that the second joined the running download. Both fail once
  // another address takes over.
  EXPECT_EQ(peers.count("/guides/"), 1);
  EXPECT_THAT(storedTitles(0), ElementsAre("Small"));
}

TEST_F(XmltvImport, TheGuideOfARemovedSourceDoesNotComeBack) {
  ASSERT_EQ(refresh(smallGuide("/small")), "1");
  stallDownloads();
  auto running = guide.refresh(request(plain));
  ASSERT_TRUE(downloadHasBegun());
  auto loading = guide.allFor(source.id, channel(0).id);

  // The removal comes while a download and a read are both under way. Neither may bring the guide
  // back: the refresh fails, the read ends empty and no file remains.
  store.sources().remove(source.id);
  peers.clearFaults();
  EXPECT_FALSE(wait(std::move(running)));
  EXPECT_THAT(wait(std::move(loading)), IsEmpty());
  EXPECT_THAT(files(), IsEmpty());
}

TEST_F(XmltvImport, OneGuideIsMadeOfAllThatAnswer) {
  goBetweenProgrammes();
  const QString half = peers.guideUrl(GuideFile::CutOff);
  // The list mixes a guide that breaks off, an address that doesn't exist and a complete guide,
  // with and without a space after the comma. The missing one must not fail the whole.
  EXPECT_EQ(refresh(half + ", " + peers.address() + "/nowhere.xml," + plain), all);
  EXPECT_EQ(storedTitles(0), broadcast(0));
  // The small guide covers only the first channel, which the other has too, so joining them must
  // not raise the count.
  const QString covered = refresh(smallGuide("/small") + ',' + half);
  EXPECT_EQ(refresh(half), covered);
  EXPECT_THAT(files(), ElementsAre("xtream.json"));
}

TEST_F(XmltvImport, OfManyGuidesEachIsKeptAndOnlyWhatIsMissingIsAskedAgain) {
  QStringList urls;
  // The first also knows the others' channels, but by their names only.
  const auto publish = [&](const QString& edition) {
    urls.clear();
    for (int place = 0; place < 3; ++place) {
      QString xml;
      // Guide 0 lists channels 0 to 2, with the other two under the ids "1" and "2"; guides 1 and
      // 2 list only their own channel, under its real id. Titles end in the guide's number and so
      // tell which guide a channel was filled from.
      for (int known = place; known <= (place == 0 ? 2 : place); ++known)
        xml += uR"(<channel id="%1"><display-name>%2</display-name></channel>
          <programme channel="%1" start="202603020000" stop="202603080000"><title>%3</title>
          </programme>)"_qs.arg(known == place ? demo(known).guideId : QString::number(known),
                                demo(known).brand, edition + QString::number(place));
      urls << peers.serve(u"/guide%1"_qs.arg(place), xml.toUtf8());
    }
    peers.clearRequests();
  };
  const auto titles = [&] { return storedTitles(0) + storedTitles(1) + storedTitles(2); };
  const auto isWhole = [&] { return wait(guide.status(source.id))->isWhole(); };

  publish("old ");
  ASSERT_EQ(refresh(urls.join(u',')), "3");
  ASSERT_THAT(titles(), ElementsAre("old 0", "old 1", "old 2"));

  Clock::set(march(14, 20, 1));
  publish("new ");
  peers.setFault("/guide1", {.status = 503});
  EXPECT_EQ(refresh(urls.join(u',')), "3");
  // Channel 1 keeps "old 1" although the fresh first guide offers it "new 0" by name: the kept
  // copy of the second guide matches by id, which is surer.
  EXPECT_THAT(titles(), ElementsAre("new 0", "old 1", "new 2"));
  EXPECT_FALSE(isWhole());
  peers.clearFaults();
  EXPECT_EQ(refresh(urls.join(u',')), "3");
  EXPECT_THAT(titles(), ElementsAre("new 0", "new 1", "new 2"));
  EXPECT_TRUE(isWhole());
  // Three requests in the first round and one in the second: only the guide that had failed was
  // asked for again.
  EXPECT_EQ(peers.count("/guide"), 4);

  // Somebody watches whenever the third is on its way, and it was asked before the second.
  Clock::set(march(14, 20, 2));
  publish("last ");
  auto interrupted = request(urls.join(u','));
  // Turns false as soon as the third guide is requested, so that download is given up. Clearing
  // the requests below makes it true again for the second run, in which the second guide gets its
  // turn first.
  interrupted.keepGoing = [&] { return peers.count("/guide2") == 0; };
  EXPECT_TRUE(wait(guide.refresh(interrupted)));
  EXPECT_THAT(titles(), ElementsAre("last 0", "new 1", "new 2"));
  peers.clearRequests();
  EXPECT_TRUE(wait(guide.refresh(interrupted)));
  EXPECT_THAT(titles(), ElementsAre("last 0", "last 1", "new 2"));
}

TEST_F(XmltvImport, APlaylistGetsItsProgrammesFromTheGuideThatItNames) {
  source = add(peers.playlist());
  const QString id = wait(Catalog(source).guideChannels())->first().id;
  EXPECT_THAT(*wait(ChannelGuide::get().upcoming(source, id, 3)), IsEmpty());
  int changes = 0;
  // Declared after the counter and so destroyed before it, which ends the connection while the
  // counter still exists.
  const QObject here;
  QObject::connect(&ChannelGuide::get(), &ChannelGuide::changed, &here, [&] { ++changes; });

  // An address of nothing but spaces counts as none, so the guide named by the playlist is used.
  ASSERT_TRUE(store.guideAddresses().set(source.id, "  "));
  EXPECT_EQ(told(wait(GuideRefresh::run(source, {}))), all);
  EXPECT_EQ(changes, 1);
  const auto next = *wait(ChannelGuide::get().upcoming(source, id, 3));
  ASSERT_EQ(next.size(), 3);
  EXPECT_TRUE(next.first().isNow());
  EXPECT_TRUE(wait(ChannelGuide::get().schedule(source, id))->first().isPast());
}

/// Moves time on, and lets the schedule end a look that has begun by then.
void pass(const GuideRefresh& schedule, Millis span) {
  // Waiting before the step makes sure that the schedule is ready to notice it. A fatal assertion
  // ends only this function, so the calling test runs on.
  const auto isWaiting = [&] { return schedule.isWaiting(); };
  ASSERT_TRUE(waitUntil(isWaiting));
  Clock::advance(span);
  ASSERT_TRUE(waitUntil(isWaiting));
}

TEST_F(XmltvImport, TheScheduleStepsBackForAPlayer) {
  PlaybackPresence& players = PlaybackPresence::get();
  store.sources().remove(source.id);
  settle();
  Clock::freeze();
  const GuideRefresh schedule;
  Clock::advance(5min); // in the first-run wizard
  source = add(peers.panel());
  ASSERT_TRUE(store.guideAddresses().set(source.id, plain));
  pass(schedule, 45s);
  const auto first = wait(guide.status(source.id));
  ASSERT_TRUE(first);

  players.opened();
  // Five rounds make 15 hours, well past the twelve for which a guide is fresh, yet no second
  // download starts while a player is open.
  for (int round = 0; round < 5; ++round) pass(schedule, 3h);
  EXPECT_EQ(peers.count(QUrl(plain).path()), 1);
  players.closed();
  stallDownloads();
  Clock::advance(10min);
  ASSERT_TRUE(downloadHasBegun());
  // A player that opens during the download makes the schedule drop it, so the stored status must
  // still be the first one.
  players.opened();
  peers.clearFaults();
  ASSERT_TRUE(waitUntil([&] { return schedule.isWaiting(); }));
  EXPECT_EQ(wait(guide.status(source.id)), first);
  players.closed();
  pass(schedule, 10min);
  EXPECT_NE(wait(guide.status(source.id)), first);

  const QUrl other = peers.guideUrl(GuideFile::Gzip);
  const QString missing = peers.address() + "/missing.xml";
  ASSERT_TRUE(store.guideAddresses().set(source.id, other.toString() + ',' + missing));
  // After a successful refresh the next look comes three hours later, even if the address has
  // changed meanwhile. One second less must not trigger a request.
  pass(schedule, 3h - 1s);
  EXPECT_EQ(peers.count(other.path()), 0);
  pass(schedule, 1s);
  EXPECT_EQ(peers.count("/missing.xml"), 1);
  // A guide that failed is tried again after ten minutes, and the one that arrived is not
  // requested twice.
  pass(schedule, 10min);
  EXPECT_EQ(peers.count("/missing.xml"), 2);
  EXPECT_EQ(peers.count(other.path()), 1);
}

TEST_F(XmltvImport, WhoeverAlwaysWatchesHasAGuideTooUnlessItsAddressMustBeAskedFor) {
  source = add(peers.playlist());
  Clock::freeze();
  const GuideRefresh schedule;
  peers.setFault("/get.php", {.status = 503});
  pass(schedule, 45s); // the router isn't up yet
  peers.clearFaults();
  PlaybackPresence::get().opened();
  for (int round = 0; round < 3; ++round) pass(schedule, 10min);
  EXPECT_EQ(peers.count("/get.php"), 1) << "its addresses may end with the next list";

  ASSERT_TRUE(wait(Catalog(source).guideChannels()));
  peers.setFault("/xmltv.php", {.status = 503});
  // The looks come every ten minutes. The first, at minute 10, asks and fails; the next attempt is
  // an hour later, at minute 70, which is the seventh round.
  for (int round = 0; round < 7; ++round) pass(schedule, 10min);
  EXPECT_EQ(peers.count("/xmltv.php"), 2) << "at once, and then once an hour";
  peers.clearFaults();
  // Six more rounds end at minute 130, just when the next hourly attempt is due.
  for (int round = 0; round < 6; ++round) pass(schedule, 10min);
  EXPECT_TRUE(wait(guide.status(source.id)));
  // Balances the opened() above, because the presence is shared through get().
  PlaybackPresence::get().closed();
}

TEST_F(XmltvImport, TheDialogSetsRefusesAndRemovesAnAddress) {
  TestWindow window;
  addGuidePages(Pages::get());
  window.openQml("Page {}");
  // Each step holds the status shown on opening, the text typed, the toast expected and the
  // address stored afterwards. The steps build on each other: a refused address leaves the former
  // one in place, while one that can't be read is stored and the old guide stays.
  const std::tuple<QString, QString, QString, QString> steps[] = {
      {"No external guide for this source.", " ", "No external guide for this source.", ""},
      {"No external guide for this source.", plain, "Guide ready: 68 channels covered.", plain},
      {"Updated 03/03 14:2", "ftp://host/a", "This address is not an http(s) link.", plain},
      {"68 channels covered", plain + "x", "The guide couldn't be read.", plain + "x"},
      {"68 channels covered", " ", "External guide removed.", ""}};
  for (const auto& [status, typed, answer, stored] : steps) {
    // The first step's toast has the same text as the second step's status, so a toast left
    // standing could satisfy that check.
    hideToast();
    detach(editExternalGuide(source));
    ASSERT_TRUE(window.waitForFocus("Save and update"));
    EXPECT_TRUE(window.sees(status)) << status;
    window.press("Up");
    window.fill(typed);
    window.press("OK");
    EXPECT_TRUE(window.waitFor(answer)) << answer;
    EXPECT_EQ(store.guideAddresses().of(source.id), stored);
  }
  EXPECT_THAT(files(), IsEmpty());
}

TEST_F(XmltvImport, ThePlaylistsGuideOutlivesAnUpdateThatFails) {
  TestWindow window;
  addGuidePages(Pages::get());
  window.openQml("Page {}");
  source = add(peers.playlist());
  ASSERT_TRUE(wait(GuideRefresh::run(source, {})));
  peers.setFault("/xmltv.php", {.status = 503});
  detach(editExternalGuide(source));
  ASSERT_TRUE(window.waitForFocus("Save and update"));
  window.press("OK");
  // The first request was the successful one above. The second shows that saving asks again
  // although the guide is still fresh.
  EXPECT_TRUE(waitUntil([&] { return peers.count("/xmltv.php") == 2; }));
  settle();
  EXPECT_TRUE(wait(guide.status(source.id)));
}
