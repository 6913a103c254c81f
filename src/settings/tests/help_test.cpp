/*
 * Drives the support, status and release notes pages through a window, with a Peers object
 * answering as the backend. The fixture prepares the store, the endpoints, the pages and one
 * journal entry, then opens an empty page for the tested one to lie on. Faults set on the peers by
 * path make chosen requests fail, and the tests read the outcome from the window, the clipboard or
 * the recorded requests.
 */
#include "base/app_log.h"
#include "base/endpoints.h"
#include "peers/peers.h"
#include "settings/settings_pages.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"

#include <QClipboard>
#include <QGuiApplication>

using testing::HasSubstr;
using testing::Not;

namespace {

struct Help : testing::Test {
  Help() {
    wait(Store::get().init());
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
    addSettingsPages(Pages::get());
    window.openQml("Page {}");
    // Host and password are markers: finding panel.invalid shows that the journal came along, and
    // a missing hunter2 that it was masked.
    AppLog::add("test", "failed: http://panel.invalid/get.php?username=anna&password=hunter2");
  }

  // A failed ASSERT_TRUE leaves only this helper, so the calling test goes on with the field
  // unfilled.
  void write(const QString& field, const QString& text) {
    ASSERT_TRUE(window.goTo(field));
    window.fill(text);
  }

  Peers peers;
  TestWindow window;
};

TEST_F(Help, TheStatusTellsOfTheBackendAndCopiesTheJournal) {
  peers.setFault("/changelog", {.status = 503});
  window.open("system_status");
  EXPECT_TRUE(window.waitFor("unreachable"));
  EXPECT_FALSE(window.sees("Local catalog"));
  ASSERT_TRUE(window.choose("Copy journal"));
  const QString copied = QGuiApplication::clipboard()->text();
  EXPECT_TRUE(copied.startsWith("Tavlo 1."));
  EXPECT_TRUE(copied.contains("panel.invalid"));
}

TEST_F(Help, ABugThatCouldNotBeSentStaysTypedAndThenCarriesTheMaskedJournal) {
  // Only the first send fails, so the later OK, with nothing typed anew, has to deliver the same
  // message.
  peers.setFault("/tickets", {.status = 500, .times = 1});
  window.open("support");
  write("Subject", "No sound");
  write("Your message", "On channel 3.");
  ASSERT_TRUE(window.choose("Send"));
  ASSERT_TRUE(window.waitFor("Could not send"));
  window.press("OK");
  ASSERT_TRUE(window.waitFor("Your message number is 1."));
  EXPECT_THAT(peers.requests("/tickets").last().body.toStdString(),
              testing::AllOf(HasSubstr("On channel 3."), HasSubstr("panel.invalid"),
                             Not(HasSubstr("hunter2"))));
}

TEST_F(Help, ASignedInUserFollowsATicketUntilTheBackendHasHadEnough) {
  window.open("support", {{"token", "anna"}});
  write("Subject", "No sound");
  write("Your message", "On channel 3.");
  ASSERT_TRUE(window.choose("Send"));
  ASSERT_TRUE(window.waitFor("we are looking into it"));
  EXPECT_FALSE(window.sees("panel.invalid"));
  write("Your reply", "Also on 4.");
  ASSERT_TRUE(window.choose("Reply"));
  ASSERT_TRUE(waitUntil([&] { return window.sees("Also on 4.") && window.sees("Your reply"); }));
  peers.setFault("/message", {.status = 429});
  write("Your reply", "And on 5.");
  ASSERT_TRUE(window.choose("Reply"));
  EXPECT_TRUE(window.waitFor("Too many messages"));
}

TEST_F(Help, ReleaseNotesCanBeAskedForAgain) {
  // The body is no release notes although no error status is set, and it comes once, so Retry gets
  // the real ones.
  peers.setFault("/changelog/en", {.body = "<html>", .times = 1});
  window.open("release_notes");
  ASSERT_TRUE(window.waitFor("aren't available"));
  ASSERT_TRUE(window.choose("Retry"));
  EXPECT_TRUE(window.waitFor("Quicker zapping."));
}

} // namespace
