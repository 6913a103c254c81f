/*
 * Covers the ways into the program: the first start with its four steps, the preparation of
 * sources that were moved in, and the adding, testing and removing of later ones. Journeys fill
 * the forms by keys, and most end in a shared check that the right page is reached, the import is
 * over, the expected catalog is stored and no login can be found in what was written. Faults on
 * the peers and jumps of the clock bring about refusals and timeouts. The order matters there: a
 * request must have arrived before time is moved, or nothing is waiting yet.
 */
#include "base/app_log.h"
#include "base/files.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"
#include "sources/source_health.h"
#include "store/store.h"
#include "support/secret_search.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

#include <QClipboard>
#include <QDirIterator>
#include <QGuiApplication>

namespace {

// The fields are found by these labels, so they have to match the texts on screen exactly.
const auto panelAddress = u"Server URL (http://host:port)"_qs;
const auto playlistAddress = u"M3U playlist URL (http://…)"_qs;

struct FirstSource : testing::Test {
  // A failed ASSERT in this and the other helpers leaves only the helper; the test itself goes on
  // with its next line.
  void fill(const QString& field, const QString& text) {
    ASSERT_TRUE(tv.goTo(field)) << field;
    tv.fill(text);
  }

  // Starts without moving a household in, which is what brings up the welcome.
  void startAfresh() {
    tv.start();
    ASSERT_TRUE(tv.waitForFocus("Accept"));
    ASSERT_TRUE(tv.choose("Decline"));
    ASSERT_TRUE(tv.waitForFocus("Get started"));
  }

  // Ends with the focus on the first field of the panel form, ready for typePanel().
  void reachTheSourceStep() {
    startAfresh();
    tv.press("OK");
    ASSERT_TRUE(tv.waitForFocus("Create my account") && tv.choose("Later"));
    ASSERT_TRUE(tv.waitForFocus("Your first name"));
    tv.fill("Anna");
    ASSERT_TRUE(tv.choose("Continue"));
    ASSERT_TRUE(tv.waitForFocus(panelAddress));
  }

  // Replaces all three fields, so it can be called again on a form that is already filled.
  void typePanel(const Peers::Source& panel) {
    fill(panelAddress, panel.url);
    fill("Username", panel.user);
    fill("Password", panel.password);
  }

  /// The gates have let the household in, and its titles are stored.
  void expectToArrive(bool withCatalog = true, const QString& page = "shell") {
    ASSERT_TRUE(tv.waitForPage(page));
    // Read only after the page is there, since a source added by the journey becomes the current
    // one on the way.
    const QString id = store.sources().currentId();
    // The import goes on behind the page, so the catalog is checked only when it is no longer
    // busy.
    ASSERT_TRUE(waitUntil([&] { return !CatalogImport::get().busy(id); }));
    EXPECT_EQ(wait(CatalogDb::hasCatalog(id, MediaKind::vod)), withCatalog);
    EXPECT_EQ(wait(CatalogDb::hasCatalog(id, MediaKind::series)), withCatalog);
    // Flushed first, so that what the store still held back is written before the secrets are
    // searched for.
    EXPECT_TRUE(wait(store.flush()));
    EXPECT_THAT(findSecrets({tv.peers.panel().password, Login::of(Account::Playlist).password,
                             tv.peers.portal().mac}),
                testing::IsEmpty());
  }

  static QStringList filesOf(const QString& sourceId) {
    QStringList names;
    // Looks through all folders below the data folder. For the id abc, a name counts when it has
    // _abc in it.
    for (QDirIterator file(Paths::data(), QDir::Files, QDirIterator::Subdirectories);
         file.hasNext();)
      if (const QString name = file.nextFileInfo().fileName(); name.contains(u'_' + sourceId))
        names += name;
    return names;
  }

  Journey tv{{.size = {.films = 80, .series = 8}}};
  Store& store = Store::get();
};

TEST_F(FirstSource, APastedLinkLeadsToACatalogAndAChildGetsAProfile) {
  startAfresh();
  tv.picture("first-run-welcome");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("Create my account") && tv.choose("Later"));
  ASSERT_TRUE(tv.waitForFocus("Your first name"));
  tv.fill("Anna");
  tv.picture("first-run-profile");
  ASSERT_TRUE(tv.choose("Also add a kids profile"));
  fill("Kid's first name", "Léo");
  fill("Parent PIN (4-6 digits, optional)", "1234");
  tv.picture("first-run-kids");
  ASSERT_TRUE(tv.choose("Continue"));

  ASSERT_TRUE(tv.waitForFocus(panelAddress));
  // A playlist link that carries an Xtream login, pasted into the server field: the form must take
  // address, user and password out of it.
  QGuiApplication::clipboard()->setText(tv.peers.address() + "/get.php?" +
                                        Login::of(Account::Good).inQuery() + "&type=m3u_plus");
  tv.press("OK Ctrl+V");
  EXPECT_TRUE(tv.waitFor("Link recognised"));
  tv.picture("first-run-source");
  tv.press("Back");
  ASSERT_TRUE(tv.choose("Enter Tavlo"));
  expectToArrive();

  const auto profiles = store.profiles().all();
  ASSERT_EQ(profiles.size(), 2);
  // The parent's PIN belongs to the current profile, Anna's, while the kids profile is the second
  // one.
  EXPECT_TRUE(store.profiles().current()->verifyPin("1234"));
  EXPECT_TRUE(profiles[1].kids);
  EXPECT_TRUE(store.settings().get(setting::onboarded));
}

TEST_F(FirstSource, KeysAloneLeadFromAFreshStartToTheFirstPictureOfAChannel) {
  reachTheSourceStep();
  typePanel(tv.peers.panel(Account::OneConnection));
  ASSERT_TRUE(tv.choose("Enter Tavlo"));
  ASSERT_TRUE(tv.waitForPage("shell"));
  ASSERT_TRUE(tv.choose("Live"));
  ASSERT_TRUE(tv.waitForFocus("Généralistes"));
  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("FR| Solenne HD"));
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("player"));
  // The player's page can be open before it has an engine, so that is checked before the picture.
  EXPECT_TRUE(waitUntil([] { return onScreen().engine() && onScreen().engine()->hasPicture(); }));
  tv.picture("first-picture");
}

TEST_F(FirstSource, APlaylistIsNamedWithoutItsLogin) {
  reachTheSourceStep();
  ASSERT_TRUE(tv.choose("M3U / M3U8"));
  // Typed without its scheme, which the program has to add by itself.
  fill(playlistAddress, tv.peers.playlist().url.remove("http://"));
  tv.picture("first-run-playlist");
  ASSERT_TRUE(tv.choose("Enter Tavlo"));
  expectToArrive();
  // The name is the address up to the path; the query with the login must not show in it.
  EXPECT_EQ("http://" + store.sources().current()->name, tv.peers.address() + "/get.php");
  // Checking the address and importing from it together may cost just one download.
  EXPECT_EQ(tv.peers.count("/get.php"), 1);
}

TEST_F(FirstSource, APortalLetsInOnceItsMacIsCorrected) {
  reachTheSourceStep();
  ASSERT_TRUE(tv.choose("Stalker Portal"));
  fill("Portal URL (http://host/c/)", tv.peers.portal().url);
  fill("MAC address (00:1A:79:…)", "00:1A:79:00:00:00");
  {
    // Hurries the client through the pauses between its tries, and only until the refusal is
    // shown.
    const FastClock clock;
    ASSERT_TRUE(tv.choose("Enter Tavlo"));
    ASSERT_TRUE(tv.waitFor("MAC address rejected by the portal, or subscription expired."));
  }
  fill("MAC address (00:1A:79:…)", tv.peers.portal().mac);
  ASSERT_TRUE(tv.choose("Enter Tavlo"));
  // No film or series of a portal is stored on arrival, unlike with a panel or a playlist.
  expectToArrive(false);
}

TEST_F(FirstSource, EachFailureHasItsSentenceAndLeavesTheFormAsItWas) {
  reachTheSourceStep();
  // After a failure the focus is back on the button and no source has been saved, so the next case
  // starts from the same state.
  const auto expectFailure = [this](const QString& sentence) {
    EXPECT_TRUE(tv.waitFor(sentence)) << sentence;
    EXPECT_TRUE(tv.waitForFocus("Enter Tavlo")) << tv.focused();
    EXPECT_TRUE(store.sources().all().isEmpty());
  };
  ASSERT_TRUE(tv.choose("Enter Tavlo"));
  expectFailure("Fill in all fields.");

  const auto good = tv.peers.panel();
  // The wrong password comes last on purpose of the steps below: address and user are then right,
  // and only the password has to be typed again.
  const std::pair<Peers::Source, QString> cases[] = {
      {{.url = "127.0.0.1:1", .user = good.user, .password = good.password}, "Connection failed"},
      {{.url = good.url + "/shop", .user = good.user, .password = good.password},
       "not an Xtream server"},
      {tv.peers.panel(Account::Expired), "subscription has expired"},
      {tv.peers.panel(Account::Empty), "holds no channels"},
      {{.url = good.url, .user = good.user, .password = "wrong"}, "Credentials rejected"},
  };
  for (const auto& [typed, sentence] : cases) {
    typePanel(typed);
    ASSERT_TRUE(tv.choose("Enter Tavlo"));
    expectFailure(sentence);
  }
  tv.picture("first-run-refused");

  fill("Password", good.password);
  tv.peers.setFault("player_api", {.silent = true});
  ASSERT_TRUE(tv.choose("Enter Tavlo"));
  // The button itself shows that a try is under way while the server stays silent.
  EXPECT_EQ(tv.focused(), "Connecting…");
  // Moves the simulated clock past the limit for an answer, so the test does not have to sit
  // through it.
  Clock::advance(30s);
  expectFailure("did not answer in time");

  tv.peers.clearFaults();
  // One OK is enough, because the form kept its input and the focus is on the button.
  tv.press("OK");
  expectToArrive();
}

TEST_F(FirstSource, TheWelcomeChangesItsLanguageAtOnce) {
  startAfresh();
  // Up reaches the language button, and OK opens a list whose focused entry bears the same name.
  EXPECT_EQ(tv.walk("Up OK"), "English > English");
  EXPECT_TRUE(tv.waitFor("Automatic · "));
  tv.picture("first-run-language");
  ASSERT_TRUE(tv.choose("Français"));
  EXPECT_TRUE(tv.waitFor("Étape 1 sur 4 · Bienvenue"));
  EXPECT_EQ(tv.walk("Down"), "Commencer");
}

TEST_F(FirstSource, BackGoesOneStepBackAndKeepsWhatWasTyped) {
  reachTheSourceStep();
  tv.press("Back");
  // One Back leads from step 4 to step 3, where the name typed earlier is still in place.
  EXPECT_TRUE(tv.waitFor("Step 3 of 4"));
  EXPECT_TRUE(tv.waitFor("Anna"));
  tv.press("Back Back Back");
  EXPECT_TRUE(tv.waitForFocus("Get started"));
}

TEST(FirstStart, SpeaksTheSystemsLanguage) {
  // The locale must be set before the program is built, which is why this test does without the
  // fixture and its Journey.
  QLocale::setDefault(QLocale(QLocale::Dutch));
  prepareUnattendedRun();
  App app([] {});
  startUnattended(app, Journey::Splash::Skip, {1280, 720});
  EXPECT_EQ(I18n::lang(), AppLang::nl);
}

TEST_F(FirstSource, AHouseholdWithUnpreparedSourcesReachesLiveTvWithoutAKey) {
  tv.moveIn({.sources = {sourceOf(tv.peers.panel()), sourceOf(tv.peers.playlist()),
                         sourceOf(tv.peers.portal())},
             .profiles = {profileNamed("Anna"), profileNamed("Milo", true)},
             .isPrepared = false});
  tv.start();
  // No key has been pressed: the preparation has to let the household in by itself.
  expectToArrive();
  EXPECT_TRUE(tv.waitFor("Solenne"));
}

TEST_F(FirstSource, ThePreparationCountsWhatAPortalHas) {
  tv.moveIn({.sources = {sourceOf(tv.peers.portal())}, .isPrepared = false});
  tv.start();
  // This entry appears when the preparation is done, so the counts are in the log by then.
  ASSERT_TRUE(waitUntil([&] { return store.preferences().contains("tavlo_prepped_stalker"); }));
  Clock::freeze();
  tv.picture("prepared");
  const FastClock running(50ms); // its client pauses between its tries
  // A second catalog asks the portal directly, to have figures that do not come from the
  // preparation.
  const Catalog portal(*store.sources().current());
  const auto listed = [&](MediaKind kind) {
    return wait(portal.stalkerTitles(kind, {}, 900))->items.size();
  };
  const auto channels = wait(portal.streams(MediaKind::live, Audience::unrestricted()));
  // Must match the wording of the log entry: 5 channels, 80 films and 8 series would read live=5
  // vod=80 series=8.
  const QString counted = u"live=%1 vod=%2 series=%3"_qs.arg(channels->size())
                              .arg(listed(MediaKind::vod))
                              .arg(listed(MediaKind::series));
  EXPECT_THAT(AppLog::dump(100).toStdString(), testing::HasSubstr(counted.toStdString()));
}

TEST_F(FirstSource, ThePreparationSaysWhyItCannotSignIn) {
  tv.moveIn({.sources = {sourceOf(tv.peers.panel(Account::Expired))}, .isPrepared = false});
  tv.start();
  ASSERT_TRUE(tv.waitForFocus("Retry"));
  EXPECT_TRUE(tv.waitFor("subscription has expired"));
  tv.picture("preparing-expired");

  tv.peers.setFault("player_api", {.status = 403});
  tv.press("OK");
  ASSERT_TRUE(tv.waitFor("Access to this address is denied"));

  // Forgets the earlier tries, so the count below proves that the new request is out before the
  // clock moves on.
  tv.peers.clearRequests();
  tv.peers.setFault("player_api", {.silent = true});
  tv.press("OK");
  ASSERT_TRUE(waitUntil([&] { return tv.peers.count("player_api") > 0; }));
  Clock::advance(25s);
  EXPECT_TRUE(tv.waitFor("is not answering"));
  EXPECT_TRUE(tv.waitForFocus("Retry")) << tv.focused();
  tv.picture("preparing-failed");
}

TEST_F(FirstSource, ASlowPanelThatIsSkippedStillGetsItsCatalog) {
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}, .isPrepared = false});
  tv.peers.setFault("get_live_streams", {.silent = true});
  tv.start();
  // The wait for the panel has to be running before 15 seconds are skipped.
  ASSERT_TRUE(waitUntil([&] { return tv.peers.count("get_live_streams") > 0; }));
  Clock::advance(15s);
  ASSERT_TRUE(tv.waitForFocus("Continue anyway"));
  tv.picture("preparing");
  tv.press("OK");
  expectToArrive();
  // Skipping must not mark the source as prepared, even though its catalog arrived later.
  EXPECT_FALSE(store.preferences().contains("tavlo_prepped_xtream"));
}

TEST_F(FirstSource, APlaylistThatIsSkippedStillGetsItsCatalog) {
  tv.moveIn({.sources = {sourceOf(tv.peers.playlist())}, .isPrepared = false});
  tv.peers.setFault("get.php", {.status = 503});
  tv.start();
  ASSERT_TRUE(tv.waitForFocus("Retry"));
  // Lifted before the preparation is skipped, since the import that follows needs the playlist.
  tv.peers.clearFaults();
  ASSERT_TRUE(tv.choose("Continue anyway"));
  expectToArrive();
}

TEST_F(FirstSource, AnImportThatCannotWriteSaysSo) {
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}, .isPrepared = false});
  // A file of this name keeps the folder from being created, so the import fails at its first
  // write. It has to be there before the start.
  ASSERT_TRUE(Files::writeAtomic(Paths::data("import"), "a file where its folder should be"));
  tv.start();
  EXPECT_TRUE(tv.waitFor("Could not write to the disk"));
}

TEST_F(FirstSource, LaterSourcesAreAddedTestedSwitchedAndRemoved) {
  const Source panel = sourceOf(tv.peers.panel());
  tv.moveIn({.sources = {panel}, .isPrepared = false});
  tv.start();
  expectToArrive();
  const MediaItem channel{.kind = MediaKind::live, .id = "1", .name = "One"};
  store.favorites().toggle(channel);
  // The first opening fails and three succeed, which gives the 75 % (3/4) expected from the test
  // further down.
  for (int open = 0; open < 4; ++open) SourceHealth::opened(panel.id, open > 0, 900);

  ASSERT_TRUE(tv.choose("Settings"));
  ASSERT_TRUE(tv.choose("Sources"));
  ASSERT_TRUE(tv.choose("My sources"));
  ASSERT_TRUE(tv.waitFor("Subscription active"));
  ASSERT_TRUE(tv.choose("Add a source"));
  ASSERT_TRUE(tv.choose("M3U"));
  fill(playlistAddress, tv.peers.playlist().url);
  fill("Name (optional)", "Lakehouse");
  tv.picture("add-source");
  ASSERT_TRUE(tv.choose("Connect"));
  ASSERT_TRUE(tv.waitForPage("sources"));
  const QString added = store.sources().currentId();
  ASSERT_NE(added, panel.id);
  // Waits until the new source is prepared, so that its files and entries exist when their removal
  // is checked.
  ASSERT_TRUE(waitUntil([&] { return store.preferences().contains("tavlo_prepped_" + added); }));
  // Favourites are kept for each source. Were they shared, this second toggle would take the
  // channel off again and the check at the end would fail.
  store.favorites().toggle(channel);
  SourceHealth::opened(added, true);
  // Without files here, the later check that none are left would prove nothing.
  EXPECT_FALSE(filesOf(added).isEmpty());

  ASSERT_TRUE(tv.choose(panel.name));
  EXPECT_EQ(store.sources().currentId(), panel.id);
  tv.picture("sources");
  EXPECT_EQ(tv.walk("Right Right"), "30-day health > Test this source");
  tv.picture("sources-action");
  {
    const FastClock clock(100ms);
    tv.press("OK");
    ASSERT_TRUE(tv.waitFor("At least 2 simultaneous connections"));
  }
  EXPECT_TRUE(tv.waitFor("Successful playbacks: 75 % (3/4)"));
  EXPECT_TRUE(tv.waitFor("Average speed received"));
  tv.picture("source-test");

  // Down goes to the row of the added source and Right to its removal. The question opens with the
  // focus on Cancel, so a second OK by mistake removes nothing.
  EXPECT_EQ(tv.walk("OK Down Right OK"),
            "Test this source > Test this source > Remove source > Cancel");
  ASSERT_TRUE(tv.waitFor("Remove \"Lakehouse\"?"));
  ASSERT_TRUE(tv.choose("Remove"));
  // The files may go a little after the answer, so this is polled; the entries below are checked
  // once they are gone.
  EXPECT_TRUE(waitUntil([&] { return filesOf(added).isEmpty(); })) << filesOf(added).join(u' ');
  EXPECT_THAT(store.preferences().keys().filter(added), testing::IsEmpty());
  EXPECT_EQ(SourceHealth::summary(added).opens, 0);
  // The focused row has vanished, and the focus must have found another place.
  EXPECT_NE(tv.focused(), "");

  // Removing one source leaves the other's entry, favourite and four recorded openings as they
  // were.
  EXPECT_EQ(store.sources().all(), QList{panel});
  EXPECT_TRUE(store.favorites().contains(channel));
  EXPECT_EQ(SourceHealth::summary(panel.id).opens, 4);
  expectToArrive(true, "sources");
}

TEST_F(FirstSource, AnAccountThatIsEnteredAgainGetsItsNewPasswordAndKeepsItsFavourites) {
  Source outdated = sourceOf(tv.peers.panel());
  // Address and user stay the same, which is how the program can tell that the account is already
  // known.
  outdated.pass = "of last year";
  tv.moveIn({.sources = {outdated}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  const MediaItem channel{.kind = MediaKind::live, .id = "1", .name = "One"};
  store.favorites().toggle(channel);
  ASSERT_TRUE(tv.choose("Settings") && tv.choose("Sources") && tv.choose("Add a source"));
  ASSERT_TRUE(tv.waitForPage("source"));
  typePanel(tv.peers.panel());
  ASSERT_TRUE(tv.choose("Connect"));
  ASSERT_TRUE(tv.waitForPage("settings"));
  // The entry was updated, not doubled: it has the new password but keeps its name and favourites.
  ASSERT_EQ(store.sources().all().size(), 1);
  EXPECT_EQ(store.sources().current()->pass, tv.peers.panel().password);
  EXPECT_EQ(store.sources().current()->name, outdated.name);
  EXPECT_TRUE(store.favorites().contains(channel));
}

TEST_F(FirstSource, AHouseholdWithoutSourcesGetsThePlainForm) {
  // A household without sources is past the welcome, so the form ends in Connect and the four
  // steps do not appear.
  tv.moveIn({});
  tv.start();
  ASSERT_TRUE(tv.waitForFocus("Connect"));
  typePanel(tv.peers.panel());
  tv.picture("first-source");
  ASSERT_TRUE(tv.choose("Connect"));
  expectToArrive();
}

} // namespace
