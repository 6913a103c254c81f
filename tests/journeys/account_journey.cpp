/*
 * Plays accounts, sync and backups through the interface with remote keys, against local peers.
 * `tv` runs the program, `desk` opens accounts on the same peers, and `liveIn` prepares a
 * household in a folder, with an email also in the cloud, before the program starts. Many journeys
 * end in `expectTheFilmToResume`, which proves that sources, profile and history arrived together
 * by playing the film that `liveIn` left begun.
 */
#include "account/backup/backup.h"
#include "account/backup/backup_files.h"
#include "account/sync/cloud_sync.h"
#include "account/user_account.h"
#include "backend/backend.h"
#include "base/files.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/lived_in.h"
#include "journeys/harness/other_device.h"
#include "onboarding/pairing/phone_pairing.h"
#include "peers/account_desk.h"
#include "player/testing/watching.h"
#include "profiles/profile_editor.h"
#include "support/secret_search.h"
#include "support/testing.h"

#include <QDir>
#include <QTemporaryDir>

namespace {

const QString anna = u"anna@home.example"_qs;
// The spaces at both ends belong to it: a form that trimmed the password would be refused.
const QString password = u" open sesame "_qs;

struct WithAnAccount : testing::Test {
  // A failed ASSERT in these helpers leaves just the helper; the test itself goes on.
  void fill(const QString& field, const QString& text) {
    ASSERT_TRUE(tv.goTo(field)) << field;
    tv.fill(text);
  }

  // Doesn't wait for the outcome, because callers expect anything from a restored household to a
  // refusal.
  void signInByKeys(const QString& email) {
    ASSERT_TRUE(tv.waitForPage("account"));
    fill("Email", email);
    fill("Password", password);
    ASSERT_TRUE(tv.choose("Sign in"));
  }

  void startAfresh() {
    tv.start();
    // With a backend a question comes before the welcome, and it is declined here. Without one,
    // waiting for it would fail.
    if (Endpoints::get().hasBackend())
      ASSERT_TRUE(tv.waitForFocus("Accept") && tv.choose("Decline"));
    ASSERT_TRUE(tv.waitForFocus("Get started"));
  }

  void openSettings() { ASSERT_TRUE(tv.waitForPage("shell") && tv.choose("Settings")); }

  /// A household that has watched a little, in `folder`; with an `email` it is in the cloud too.
  /// With a `pin` it is asked who is watching.
  Json liveIn(const QString& folder, const QString& email = {}, const QString& pin = {}) {
    // A second Store besides the program's own. With `Paths::data()` as the folder, the program
    // finds this household when it starts, so this must run before `tv.start()`.
    Store other(folder);
    wait(other.init());
    moveIn(other, {.sources = {sourceOf(tv.peers.panel())},
                   .profiles = {profileNamed("Anna", false, pin)},
                   .settings = {{"lang", "en"}, {"ask_profile", !pin.isEmpty()}}});
    liveALittle(other, tv.peers);
    const QList<WatchEntry> begun = other.history().continueWatching();
    // Dereferenced unchecked: `liveALittle` has to leave at least one film begun.
    film = *std::ranges::find(begun, MediaKind::vod, &WatchEntry::kind);
    // The resume is checked against 85 s, which leaves room for a seek that lands slightly early.
    film.positionSeconds = 89;
    film.durationSeconds = Peers::filmSeconds;
    film.updatedAt = Clock::nowMs();
    other.history().saveProgress(film);
    if (!email.isEmpty()) {
      UserAccount account(other);
      wait(account.load());
      EXPECT_TRUE(wait(account.setAccount(desk.open(email, password), email)));
      // Puts the household in the cloud, from where another device can restore it.
      wait(CloudSync(other, account, backendCloud()).sync());
    }
    // Everything must be on disk before this Store goes and the program opens the folder.
    wait(other.flush());
    return Backup::exportFrom(other);
  }

  void expectTheFilmToResume() {
    ASSERT_TRUE(tv.waitForPage("shell") && tv.waitForFocus(film.title)) << tv.focused();
    Clock::freeze();
    tv.press("OK");
    ASSERT_TRUE(runUntil(openedPlayer) && startsPlaying(film.title));
    // A film that started from the beginning would be near 0 here.
    EXPECT_GT(engineValue("time-pos").toDouble(), 85);
    ASSERT_TRUE(wait(store.flush()));
  }

  // Must be declared before `desk`, which is built on its peers.
  Journey tv{{.size = {.films = 80, .series = 8}}};
  AccountDesk desk{tv.peers};
  Store& store = Store::get();
  QTemporaryDir elsewhere;
  WatchEntry film;
};

TEST_F(WithAnAccount, ANewDeviceIsRestoredFromTheWizardAndResumesAFilm) {
  // Lives in another folder, so the program itself starts empty and can get the household from the
  // cloud alone.
  liveIn(elsewhere.path(), anna);
  startAfresh();
  tv.picture("account-welcome");
  ASSERT_TRUE(tv.choose("I already have a Tavlo account"));
  // Sync gets no answer for now, which holds the restoring screen still until it has been seen and
  // pictured.
  tv.peers.setFault("/sync/", {.silent = true});
  // Typed with spaces and a capital, and still the account that was opened in lower case without
  // them.
  signInByKeys(" Anna@home.example ");
  ASSERT_TRUE(tv.waitFor("Restoring your account…"));
  tv.picture("account-restoring");
  tv.peers.clearFaults();

  ASSERT_TRUE(tv.waitForPage("profile_select") && tv.choose("Anna"));
  expectTheFilmToResume();
  EXPECT_TRUE(store.settings().get(setting::onboarded));
  // Neither the panel's password, nor the token, nor the account's password may turn up in the
  // search.
  EXPECT_THAT(findSecrets({tv.peers.panel().password, UserAccount::get().token(), password}),
              testing::IsEmpty());
}

TEST_F(WithAnAccount, TheTourANewAccountAndAPhoneSetUpATelevision) {
  startAfresh();
  ASSERT_TRUE(tv.choose("See the app in 20 seconds") && tv.waitForFocus("Next"));
  tv.picture("tour-1");
  // The tour moves on by key, and below also by itself as the clock advances.
  tv.press("Right");
  tv.picture("tour-2");
  Clock::advance(20s);
  ASSERT_TRUE(tv.waitForFocus("Get started") && tv.waitFor("Watch without waiting"));
  tv.picture("tour-3");
  tv.press("OK");

  ASSERT_TRUE(tv.waitForFocus("Create my account"));
  tv.picture("account-step");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("Create account"));
  fill("Email", anna);
  fill("Password", password);
  ASSERT_TRUE(tv.choose("I want to be a beta tester"));
  tv.picture("account-register");
  ASSERT_TRUE(tv.choose("Create account") && tv.waitForFocus("Code received by email"));
  // The focus is already on the code's field, so no `goTo` is needed.
  tv.fill(desk.codeFor(anna));
  ASSERT_TRUE(tv.choose("Verify") && tv.waitForFocus("Your first name"));
  // The beta wish is sent as a request of its own, and once.
  EXPECT_TRUE(waitUntil([&] { return tv.peers.count("/auth/beta-request") == 1; }));
  tv.fill("Anna");
  ASSERT_TRUE(tv.choose("Continue") && tv.waitFor("Add your source"));

  ASSERT_TRUE(tv.choose("Set up from your phone") && tv.waitFor("Waiting for the phone…"));
  tv.picture("pairing");
  // One second more than ten minutes, after which the code has lapsed and a new one is offered.
  Clock::advance(601s);
  ASSERT_TRUE(tv.waitForFocus("New code"));
  tv.press("OK");
  ASSERT_TRUE(tv.waitFor("Waiting for the phone…"));
  // Looked up after the renewal, so the phone answers the second code and not the lapsed one.
  const auto* pairing = Pages::get().top()->findChild<PhonePairing*>();
  desk.sendFromPhone(pairing->property("code").toString(), tv.peers.panel());
  ASSERT_TRUE(tv.waitForPage("shell"));
  Clock::advance(15s);
  // Both what was typed on the television and what the phone sent must reach the cloud: the
  // profile's name and the panel's user.
  EXPECT_TRUE(waitUntil([&] {
    const QByteArray document = tv.peers.cloudDocument(UserAccount::get().cloudKey());
    return document.contains("Anna") && document.contains(tv.peers.panel().user.toUtf8());
  }));
}

TEST_F(WithAnAccount, EachRefusalHasItsSentenceAndAForgottenPasswordIsReset) {
  // The account exists with another password, so the one that `signInByKeys` types is wrong until
  // the reset.
  desk.open(anna, "forgotten");
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}, .asksWhoIsWatching = true});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("profile_select"));
  tv.picture("account-picker");
  ASSERT_TRUE(tv.choose("Sign in"));
  signInByKeys(anna);
  ASSERT_TRUE(tv.waitFor("Wrong email or password."));
  tv.picture("account-refused");
  // Too many attempts, a 200 whose body isn't the expected reply, and a dropped connection. OK
  // sends the same form again each time, as the focus stays on its button.
  for (const auto& [fault, sentence] : {std::pair(Fault{.status = 429}, "Too many attempts"),
                                        {{.body = "<html>"}, "Error (200)."},
                                        {{.hangUp = true}, "Cannot reach the server."}}) {
    tv.peers.setFault("/auth/login", fault);
    tv.press("OK");
    ASSERT_TRUE(tv.waitFor(sentence));
  }
  EXPECT_TRUE(tv.waitForFocus("Retry")) << tv.focused();
  tv.peers.clearFaults();

  ASSERT_TRUE(tv.choose("Forgot password?") && tv.choose("Send code"));
  ASSERT_TRUE(tv.waitFor("A reset code was sent."));
  // The code is all that is filled in here; address and new password are those typed for the
  // refused sign-in.
  fill("Code received by email", desk.codeFor(anna));
  ASSERT_TRUE(tv.choose("Reset") && tv.waitForPage("profile_select"));
  EXPECT_EQ(UserAccount::get().email(), anna);
  // Signs in past the interface to show that the server now accepts the new password.
  const Json typed{{"email", anna}, {"password", password}};
  EXPECT_EQ(wait(Backend::authPost("login", typed)).status, 200);
}

TEST_F(WithAnAccount, TheSettingsSignOutAndAnotherAccountParksTheHousehold) {
  liveIn(Paths::data(), anna);
  desk.open("boris@home.example", password);
  tv.start();
  openSettings();
  ASSERT_TRUE(tv.waitFor("Tavlo account · " + anna));
  ASSERT_TRUE(tv.choose("Ask") && tv.waitFor("Request sent"));
  tv.picture("account-settings-in");
  // The button and the dialog's answer have the same words. Waiting for "Cancel" in between makes
  // sure that the second choice falls in the dialog, which also starts on the harmless answer.
  ASSERT_TRUE(tv.choose("Sign out") && tv.waitForFocus("Cancel") && tv.choose("Sign out"));
  ASSERT_TRUE(tv.waitFor("Create your Tavlo account") && tv.waitForPage("settings"));
  tv.picture("account-settings-out");

  ASSERT_TRUE(tv.choose("Sign in"));
  signInByKeys("boris@home.example");
  // Cancelling must leave the device signed out, with the form still filled for the OK that
  // follows.
  ASSERT_TRUE(tv.waitFor("Another account on this device") && tv.choose("Cancel"));
  ASSERT_TRUE(tv.waitForFocus("Sign in"));
  EXPECT_FALSE(UserAccount::get().isSignedIn());
  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("Continue"));
  tv.press("OK");
  // The other account has no source, and it must not take over those of the household before it.
  ASSERT_TRUE(tv.waitForPage("first_source"));
  EXPECT_TRUE(waitUntil([] { return UserAccount::get().email() == "boris@home.example"; }));

  ASSERT_TRUE(tv.choose("Use another account"));
  signInByKeys(anna);
  // Returning to the first account brings its sources back.
  EXPECT_TRUE(waitUntil([&] { return !store.sources().all().isEmpty(); }));
}

TEST_F(WithAnAccount, AMinorSignsNeitherOutNorInWithoutAnAdult) {
  const QString asks = "An adult's PIN";
  // The limit is keyed by the profile's id, "leo". Anna has none and so counts as the adult, whose
  // PIN is 1111.
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .profiles = {profileNamed("Leo", false, "4444"), profileNamed("Anna", false, "1111")},
             .settings = {{"age_limits_v1", {{"leo", 14}}}}});
  tv.start();
  // Set directly, because through the screens this profile would already be asked for an adult's
  // PIN.
  ASSERT_TRUE(wait(UserAccount::get().setAccount(desk.open(anna, password), anna)));
  openSettings();
  EXPECT_FALSE(tv.sees("Tavlo account")) << "the banner is for adults";
  // First the minor's own PIN, which is refused and left with Back, then the adult's.
  for (const QString pin : {"4 4 4 4 OK Back", "1 1 1 1 OK"}) {
    // In the second round this proves that the minor's PIN has signed nobody out.
    EXPECT_TRUE(UserAccount::get().isSignedIn());
    ASSERT_TRUE(tv.choose("Sign out") && tv.waitForFocus("Cancel") && tv.choose("Sign out"));
    ASSERT_TRUE(tv.waitFor(asks));
    tv.picture("account-minor-signs-out");
    tv.press(pin);
  }
  ASSERT_TRUE(tv.waitFor("Sign in / Create account"));
  EXPECT_FALSE(UserAccount::get().isSignedIn());
  ASSERT_TRUE(tv.choose("Sign in / Create account") && tv.waitFor(asks));
  tv.press("1 1 1 1");
  EXPECT_TRUE(tv.waitForPage("account"));
}

TEST_F(WithAnAccount, AWithdrawnTokenCostsNothingAndAnOwnPictureBecomesTheAvatar) {
  liveIn(Paths::data(), anna);
  // Withdrawn on the server before the start, while the device still holds the old token.
  desk.withdrawToken(anna);
  tv.start();
  openSettings();
  ASSERT_TRUE(tv.waitFor("Session expired") && tv.goTo("Sign in again"));
  tv.picture("account-expired");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("account"));
  // The address isn't typed: the form knows whose session has expired.
  fill("Password", "wrong");
  const QString refusal = u"Wrong email or password."_qs;
  ASSERT_TRUE(tv.choose("Sign in") && tv.waitFor(refusal));
  ASSERT_TRUE(tv.choose("No account? Create one"));
  // Switching between the two forms clears the old refusal.
  EXPECT_FALSE(tv.sees(refusal));
  ASSERT_TRUE(tv.choose("Already have an account? Sign in"));
  fill("Password", password);
  ASSERT_TRUE(tv.choose("Sign in") && tv.waitForPage("settings"));
  EXPECT_TRUE(wait(CloudSync::get().pull()));
  EXPECT_TRUE(waitUntil([&] { return !tv.sees("Session expired"); }));
  // The history on the device has survived the expired session.
  EXPECT_TRUE(store.history().resumeFor(film.id));

  ASSERT_TRUE(tv.choose("Edit profile") && tv.waitForPage("profile_editor"));
  const auto* editor = Pages::get().top()->findChild<ProfileEditor*>();
  // Set before the picture chooser opens, so that it finds the two files made below.
  qputenv("HOME", elsewhere.path().toUtf8());
  // About 49 megapixels, or some 146 MB uncompressed at three bytes a pixel.
  QImage photo(8064, 6048, QImage::Format_RGB888); // as phones take them
  photo.fill(Qt::red);
  ASSERT_TRUE(photo.save(elsewhere.filePath("me.jpg")));
  // Has the name of a picture but not the content, so it is listed and then refused on reading.
  ASSERT_TRUE(Files::writeAtomic(elsewhere.filePath("none.jpg"), "no picture"));
  ASSERT_TRUE(tv.choose("My own picture") && tv.choose("none.jpg"));
  ASSERT_TRUE(tv.waitFor("This file isn't a readable picture."));
  ASSERT_TRUE(tv.choose("My own picture") && tv.choose("me.jpg"));
  // The avatar turns into a web address once the picture has been uploaded.
  ASSERT_TRUE(waitUntil([&] { return editor->avatar().startsWith("https://"); }));
  tv.picture("account-own-picture");
}

TEST_F(WithAnAccount, TwoParentsAtTwoDevicesBothKeepWhatTheyDecide) {
  desk.open(anna, password);
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .profiles = {profileNamed("Anna"), profileNamed("Milo", true)}});
  tv.start();
  openSettings();
  ASSERT_TRUE(tv.choose("Sign in"));
  signInByKeys(anna);
  ASSERT_TRUE(tv.waitForPage("settings") && tv.waitFor("Tavlo account · " + anna));
  OtherDevice pc(tv.peers);
  // Signs in to the same account and stops in the parental controls, ready to decide before it has
  // heard of the change made here.
  ASSERT_TRUE(pc.does({"open=settings", "choose=Sign in", "goto=Email", "fill=" + anna,
                       "goto=Password", "fill=" + password, "choose=Sign in",
                       "see=Tavlo account · " + anna, "choose=Parental controls"}));

  // Both devices change the age limits, for different profiles: 7 for Milo here, 14 for Anna
  // there. If one device's limits replaced the other's as a whole, one decision would be lost.
  ASSERT_TRUE(tv.choose("Parental controls") && tv.choose("Milo") && tv.choose("Up to age 7"));
  ASSERT_TRUE(pc.does({"choose=Anna", "choose=Up to age 14", "synced"}));
  const auto syncs = [] { return wait(CloudSync::get().pull()); };
  // Pulls again on each try, since the other device's change may not be in the cloud at the first.
  EXPECT_TRUE(waitUntil([&] { return syncs() && tv.sees("Up to age 14"); }));
  // What was decided here has outlived the pull.
  EXPECT_TRUE(tv.sees("Up to age 7"));
  // Sends the merged limits, so that the document holds both and not just those of the last
  // writer.
  wait(CloudSync::get().push());
  const QByteArray document = tv.peers.cloudDocument(UserAccount::get().cloudKey());
  EXPECT_TRUE(document.contains(R"("milo":7)") && document.contains(R"("anna":14)"));
  tv.picture("account-two-limits");

  const QString channel = u"UK| Norra One FHD"_qs;
  tv.press("Back Back");
  ASSERT_TRUE(tv.waitForPage("shell") && tv.choose("Généralistes") && tv.waitFor(channel));
  ASSERT_TRUE(pc.does({"open=", "choose=Live", "choose=Généralistes", "goto=" + channel, "Menu",
                       "choose=Hide channel", "synced"}));
  // The list stays open here, so the channel has to vanish from a page that is already shown.
  EXPECT_TRUE(waitUntil([&] { return syncs() && !tv.sees(channel); }));
  tv.picture("account-hidden-elsewhere");
}

TEST_F(WithAnAccount, ADeviceThatHasLostItsKeyGetsItsSourcesBack) {
  const QString another = "boris@home.example";
  desk.open(another, password);
  liveIn(Paths::data(), anna, "1111");
  // Removed between the household's last flush and the start, so the program finds its data but
  // not its key.
  ASSERT_TRUE(QDir(Paths::data("vault")).removeRecursively());
  tv.start();
  ASSERT_TRUE(tv.waitForFocus("Sign in again"));
  tv.picture("account-lost-session");
  tv.press("OK");
  signInByKeys(another);
  // The PIN is asked although the password was right; going back leaves nobody signed in.
  ASSERT_TRUE(tv.waitFor("An adult's PIN")) << "it would lift the limits of this household";
  tv.press("Back");
  EXPECT_FALSE(UserAccount::get().isSignedIn());
  // The household's own account needs no PIN, and the sources return with it.
  signInByKeys(anna);
  ASSERT_TRUE(tv.waitForPage("profile_select") && tv.waitForFocus("Anna"));
  tv.press("OK 1 1 1 1 OK"); // the last one belongs to the pad
  expectTheFilmToResume();
}

TEST_F(WithAnAccount, WithoutABackendNoneIsOfferedAndNobodyAsksAboutDiagnostics) {
  // Has to come before the start, where `startAfresh` looks whether there is a backend.
  tv.withoutBackend();
  startAfresh();
  EXPECT_TRUE(tv.waitFor("Step 1 of 3"));
  // No text on the first step may mention an account.
  EXPECT_FALSE(tv.sees("account"));
}

using WithABackup = WithAnAccount;

TEST_F(WithABackup, BadFilesChangeNothingAndAGoodOneBringsAHouseholdThatPlays) {
  // Made in another folder, so this household reaches the program through the file alone.
  const Json good = liveIn(elsewhere.path());
  Json newer = good;
  newer["schema"] = 3;
  // The same panel under another id, as if entered by hand, so the import meets a source that this
  // device already has.
  Source typedAgain = sourceOf(tv.peers.panel());
  typedAgain.id = "typed-again";
  tv.withoutBackend();
  tv.moveIn({.sources = {typedAgain}, .profiles = {profileNamed("Guest")}});
  tv.start();
  openSettings();
  ASSERT_TRUE(tv.choose("Privacy & backup"));

  // Writes the file into the backup folder and then picks it by name from the list.
  const auto import = [&](const QString& name, const QByteArray& content) {
    const QString file = "tavlo-sauvegarde-" + name + ".json";
    ASSERT_TRUE(Files::writeAtomic(Backup::folder() + u'/' + file, content));
    ASSERT_TRUE(tv.choose("Import a backup") && tv.waitFor(file) && tv.choose(file));
  };
  // Compared after each refusal to show that the profiles were left alone.
  const Json before = Backup::exportFrom(store)["prefs"]["tavlo_profiles_v1"];
  // Chopping 40 bytes leaves broken JSON, the second is sound JSON of another kind, and the third
  // differs from the good file in its schema alone.
  for (const auto& [name, content, sentence] :
       {std::tuple("cut", json::bytes(good).chopped(40), "This file is incomplete or damaged."),
        {"foreign", R"({"kind": "recipes", "prefs": {}})", "This file isn't a Tavlo backup."},
        {"newer", json::bytes(newer), "This backup comes from a newer version of Tavlo."}}) {
    import(name, content);
    ASSERT_TRUE(tv.waitFor(sentence) && tv.waitForFocus("OK"));
    tv.picture("backup-refused");
    tv.press("OK");
    EXPECT_EQ(Backup::exportFrom(store)["prefs"]["tavlo_profiles_v1"], before);
  }
  import("good", json::bytes(good));
  ASSERT_TRUE(tv.waitFor("Backup imported."));

  ASSERT_TRUE(tv.choose("Export a backup") && tv.waitFor("passwords") && tv.choose("Export"));
  ASSERT_TRUE(tv.waitFor("Backup saved"));
  tv.picture("backup-saved");
  tv.press("OK");
  // Exported names carry a year after a dash, which the pattern looks for. The imported ones, such
  // as "tavlo-sauvegarde-good.json", don't match.
  const QFileInfo saved = QDir(Backup::folder()).entryInfoList({"*-20*"}).value(0);
  // Starts blank, so whatever it holds afterwards came from the exported file.
  Store empty(elsewhere.filePath("empty"));
  wait(empty.init());
  ASSERT_TRUE(Backup::importInto(empty, *json::parse(*Files::read(saved.filePath()))));
  EXPECT_EQ(empty.sources().all(), store.sources().all());
  EXPECT_EQ(empty.profiles().all(), store.profiles().all());
  // History belongs to a profile, so Anna must be chosen before her film is looked up.
  empty.profiles().select("anna");
  // A missing entry becomes an empty one, whose address differs, and the test fails instead of
  // crashing.
  EXPECT_EQ(empty.history().resumeFor(film.id).value_or(WatchEntry()).url, film.url);
  wait(empty.flush());

  store.settings().set(setting::startScreen, "home");
  ASSERT_TRUE(tv.choose("Profile & language") && tv.choose("Switch profile"));
  ASSERT_TRUE(tv.waitForPage("profile_select") && tv.choose("Anna"));
  expectTheFilmToResume();
}

TEST_F(WithABackup, ANewComputerTakesItFromTheWelcome) {
  const Json household = liveIn(elsewhere.path());
  tv.withoutBackend();
  startAfresh();
  const QString file = "tavlo-sauvegarde-old-computer.json";
  // Written after the start and before the import is opened, so the list has to be read at that
  // moment.
  ASSERT_TRUE(Files::writeAtomic(Backup::folder() + u'/' + file, json::bytes(household)));
  ASSERT_TRUE(tv.choose("Import a backup") && tv.waitFor(file) && tv.choose(file));
  ASSERT_TRUE(tv.waitForPage("profile_select") && tv.choose("Anna"));
  // Without a backend the file alone must have brought the source, the profile and the place in
  // the film.
  expectTheFilmToResume();
}

} // namespace
