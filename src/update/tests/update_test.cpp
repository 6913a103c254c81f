/*
 * Runs the update code against a local peer server, from reading the reply to handing the package
 * to the install script. The fixture points the endpoints at `peers`, serves a package there, and
 * gives a WindowsUpdater whose process start and exit are just recorded. `offer` shapes the
 * version reply, `setFault` spoils a transfer, and Clock is moved by hand so that timeouts and
 * pauses pass without real waiting.
 */
#include "base/endpoints.h"
#include "base/files.h"
#include "peers/peers.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"
#include "update/update_download.h"
#include "update/update_gate.h"
#include "update/update_pages.h"
#include "update/update_service.h"

#include <QCryptographicHash>
#include <QDir>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A quarter of the way into the 200,004 bytes of a package; a resumed request then asks for
// "bytes=50001-".
constexpr qint64 stall = 50'001;

// The four leading bytes are what `verify` looks for. The rest is no real zip, which goes
// unnoticed because nothing here unpacks it.
QByteArray packageOf(char filling) { return "PK\x03\x04" + QByteArray(200'000, filling); }

QString checksumOf(const QByteArray& bytes) {
  return QCryptographicHash::hash(bytes, QCryptographicHash::Sha256).toHex();
}

class Update : public testing::Test {
protected:
  Update() {
    Endpoints::set({.backend = peers.backendAddress()});
    QDir().mkpath(updater.temporaryFolder);
    // The updater first creates a temporary file beside the executable, so without this folder a
    // download would end in a Storage failure.
    QDir().mkpath(Paths::data("programs"));
  }

  void offer(const Json& more = Json::object()) {
    Json reply{{"url", info.url}, {"build", 99}, {"version", "9.9"}, {"relay", true}};
    // Keyed by the file name in the address, which is how `fromJson` looks the checksum up.
    reply["sha256"] = {{"tavlo.zip", info.sha256}};
    reply.update(more);
    peers.setFault("/app/version", {.body = json::bytes(reply), .type = "application/json"});
  }

  /// Skips the wait for a transfer that stands at `stall`, and the pauses between the attempts,
  /// before each of which `between` runs.
  Result<QString> download(const std::function<void()>& between = [] {}) {
    int attempt = 1;
    return wait(updater.download(info, std::make_shared<UpdateDownload>([&](const auto& progress) {
                                   // A new attempt number is first told after a failure and before
                                   // the pause. The pause starts once this callback has returned,
                                   // so the clock has to move `later`. Two seconds cover both
                                   // pauses, of 1 s and 2 s.
                                   if (std::exchange(attempt, progress.attempt) !=
                                       progress.attempt) {
                                     between();
                                     later([] { Clock::advance(2s); });
                                   } else if (progress.received == stall && attempt == 1) {
                                     // Uses up the 20 s that a gap may last. A resumed attempt
                                     // also begins by telling 50,001 bytes, and without the check
                                     // for the first attempt it would be timed out too.
                                     later([] { Clock::advance(20s); });
                                   }
                                 })));
  }

  // One entry per request for the package, empty where it had no Range header.
  QList<QByteArray> ranges() const {
    QList<QByteArray> asked;
    for (const ServedRequest& request : peers.requests("tavlo.zip"))
      asked << request.header("Range");
    return asked;
  }

  QStringList leftovers() const {
    return QDir(updater.temporaryFolder).entryList(QDir::AllEntries | QDir::NoDotAndDotDot);
  }

  // Must stay above `info`, whose initializer already serves the package from it.
  Peers peers;
  UpdateInfo info{.url = peers.serve("/tavlo.zip", packageOf('a')),
                  .sha256 = checksumOf(packageOf('a'))};
  QStringList started;
  bool hasExited = false;
  // The accent, the space and the percent sign would show a path that was mangled on its way to
  // the script.
  WindowsUpdater updater{.temporaryFolder = Paths::cache("Éloïse 100%"),
                         .executable = Paths::data("programs/tavlo.exe"),
                         .startDetached =
                             [this](const QString& program, const QStringList& arguments) {
                               started = QStringList{program} + arguments;
                               return true;
                             },
                         .exit = [this] { hasExited = true; }};
};

TEST(UpdateInfoTest, ReadsTheReplyStrictly) {
  const auto read = [](const QString& members) {
    // The query is no part of the file name, so the checksum is found under "t.zip".
    return UpdateInfo::fromJson(
        *json::parse(R"({"url": "https://x/a/t.zip?v=1", )" + members + '}'));
  };
  // The build must be a whole number from 1 up; a version alone doesn't replace it.
  for (const char* unusable : {R"("build": 0)", R"("build": 12.5)", R"("version": "2")"})
    EXPECT_FALSE(read(unusable)) << unusable;
  EXPECT_EQ(read(R"("versionCode": "12")")->build, 12);
  // A 0 is no boolean, so the default stands and the update is mandatory.
  EXPECT_TRUE(read(R"("build": 2, "mandatory": 0)")->mandatory);
  EXPECT_FALSE(read(R"("build": 2, "mandatory": false)")->mandatory);
  const auto named = uR"("build": 2, "sha256": {"t.zip": "%1"})"_qs;
  EXPECT_EQ(read(named.arg(QString(64, u'A')))->sha256, QString(64, u'a'));
  // One digit short: the checksum is dropped but the reply stays usable. The download is what
  // refuses it later.
  EXPECT_EQ(read(named.arg(QString(63, u'A')))->sha256, "");
}

TEST_F(Update, WithoutAnUpdaterTheReplyOnlyFeedsTheSwitches) {
  UpdateService& service = UpdateService::get();
  Json heard;
  QObject::connect(&service, &UpdateService::replied, [&](const Json& reply) { heard = reply; });
  offer();
  // Build 99 is newer, yet without an updater the check succeeds with nothing to offer.
  EXPECT_FALSE(*wait(service.check("mine")));
  EXPECT_EQ(heard["relay"], true);
  EXPECT_EQ(peers.requests("platform=windows").at(0).header("X-User"), "mine");

  service.setUpdater(updater);
  EXPECT_TRUE(*wait(service.check({})));
  offer({{"build", 1}});
  EXPECT_FALSE(*wait(service.check({})));
  // A reply without a usable build is a failure and isn't passed on, so `heard` keeps the earlier
  // true.
  offer({{"build", 0}, {"relay", false}});
  EXPECT_FALSE(wait(service.check({})).ok());
  EXPECT_EQ(heard["relay"], true);
}

TEST_F(Update, AStalledTransferResumesOrStartsOver) {
  for (const bool ignoresRange : {false, true}) {
    peers.clearRequests();
    peers.setFault("tavlo.zip", {.stallAfter = stall});
    // The fault is replaced before the second attempt. That one gets either the remaining bytes,
    // which are appended, or the whole package with a 200, which must truncate the part file. The
    // requests are the same in both cases.
    const auto zip = download([&] { peers.setFault("tavlo.zip", {.ignoreRange = ignoresRange}); });
    ASSERT_TRUE(zip.ok());
    EXPECT_TRUE(*Files::read(*zip) == packageOf('a'));
    EXPECT_THAT(ranges(), ElementsAre("", "bytes=50001-"));
  }
}

TEST_F(Update, ABadPackageIsNeverKept) {
  // Just the first transfer stalls. The package then changes on the server, so whatever the later
  // attempts receive can't match the checksum in `info`.
  peers.setFault("tavlo.zip", {.stallAfter = stall, .times = 1});
  EXPECT_FALSE(download([&] { peers.serve("/tavlo.zip", packageOf('b')); }).ok()) << "changed";
  peers.setFault("tavlo.zip", {.cutAfter = 1000});
  EXPECT_FALSE(download().ok()) << "cut every time";
  peers.clearFaults();
  peers.clearRequests();
  // The checksum is right here, so it is the missing zip signature that refuses the page.
  info.sha256 = checksumOf("<html>");
  peers.serve("/tavlo.zip", "<html>");
  EXPECT_EQ(download().failure().detail, "Invalid update archive");
  // One request for each of the three attempts.
  EXPECT_EQ(peers.count("tavlo.zip"), 3);
  // A missing checksum and, below, an unwritable program folder are refused before any request, so
  // the count stays at 3.
  info.sha256.clear();
  EXPECT_FALSE(download().ok());
  info.sha256 = checksumOf("<html>");
  updater.executable = "/nowhere/tavlo.exe";
  EXPECT_EQ(download().failure().kind, Failure::Storage);
  EXPECT_EQ(peers.count("tavlo.zip"), 3);
  EXPECT_THAT(leftovers(), IsEmpty());
}

TEST_F(Update, OnlyOldFoldersOfUpdatesAreCleanedAway) {
  const QDir folder(updater.temporaryFolder);
  folder.mkpath("tavlo_update_1/extract");
  folder.mkpath("other");
  ASSERT_TRUE(Files::writeAtomic(folder.filePath("tavlo_update_file"), "x").ok());
  // The folders keep their real time of change while Clock moves on: at 29 minutes they are too
  // young, at 31 they are past the limit of 30.
  Clock::skip(29min);
  EXPECT_EQ(wait(updater.cleanLeftovers()), 0);
  Clock::skip(2min);
  EXPECT_EQ(wait(updater.cleanLeftovers()), 1);
  EXPECT_THAT(leftovers(), ElementsAre("other", "tavlo_update_file"));
}

TEST_F(Update, AMandatoryUpdateHoldsUntilItIsCancelledAndThenInstalls) {
  UpdateService::get().setUpdater(updater);
  offer();
  UpdateGate gate({});
  ASSERT_TRUE(waitUntil([&] { return gate.isOffering(); }));
  TestWindow window;
  addUpdatePages(Pages::get());
  window.open("windows_update", gate.pageProperties());
  // Back doesn't leave a mandatory update, and Down finds no second button.
  EXPECT_EQ(window.walk("Back Down"), "Update > Update");
  EXPECT_TRUE(gate.isOffering());

  // Exactly half of 200,004 bytes, hence the 50% below.
  peers.setFault("tavlo.zip", {.stallAfter = 100'002});
  EXPECT_EQ(window.press("OK"), "Cancel download");
  ASSERT_TRUE(window.waitFor("Downloading… 50%"));
  // Cancelling opens a way out even though the update is mandatory.
  EXPECT_EQ(window.walk("OK Down"), "Update > Continue without updating");
  // The folder goes when the cancelled download has unwound, a little after the button.
  ASSERT_TRUE(waitUntil([&] { return leftovers().isEmpty(); }));
  EXPECT_THAT(started, IsEmpty());

  peers.clearFault("tavlo.zip");
  ASSERT_TRUE(window.choose("Update"));
  ASSERT_TRUE(waitUntil([&] { return hasExited; }));
  // The argument that follows an option. For an absent option `indexOf` gives -1, and the result
  // is the program's name.
  const auto after = [&](const char* option) { return started.value(started.indexOf(option) + 1); };
  EXPECT_TRUE(*Files::read(after("-Zip")) == packageOf('a'));
  EXPECT_TRUE(Files::read(after("-File"))->contains("robocopy"));
  EXPECT_EQ(after("-InstallDir"), Paths::data("programs"));
}

TEST_F(Update, AskingTellsAFailureFromBeingUpToDateAndLeavesAWayBack) {
  UpdateService& service = UpdateService::get();
  service.setUpdater(updater);
  TestWindow window;
  addUpdatePages(Pages::get());
  window.openQml("Page {}");
  wait(service.checkAndTell({}));
  EXPECT_TRUE(window.waitFor("Tavlo is up to date."));
  peers.setFault("/app/version", {.status = 500});
  wait(service.checkAndTell({}));
  EXPECT_TRUE(window.waitFor("Could not check"));
  offer();
  wait(service.checkAndTell({}));
  // The reply doesn't say whether it is mandatory, which counts as yes, so "Later" is there
  // because the user asked.
  ASSERT_TRUE(window.waitFor("Later"));
  window.press("Back");
  EXPECT_EQ(Pages::get().names().size(), 1);
}

} // namespace
