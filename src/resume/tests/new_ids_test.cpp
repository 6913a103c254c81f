// Once or twice in a subscription's life a panel makes its lists anew, and most of the old ids
// mean other titles the next morning. What the household keeps has to stay with its titles.

#include "account/sync/cloud_sync.h"
#include "account/user_account.h"
#include "base/endpoints.h"
#include "base/files.h"
#include "resume/tests/kept_things.h"
#include "sources/testing/peer_sources.h"

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QThread>

namespace {

/// What one has and the other hasn't.
QStringList without(const Meanings& one, const Meanings& other) {
  // Both sets iterate in sorted order, which set_difference requires, so the rest comes out sorted
  // too: {a, b} without {b, c} gives [a].
  QStringList rest;
  std::ranges::set_difference(one, other, std::back_inserter(rest));
  return rest;
}

// ADD_FAILURE notes the failure and lets the test go on, so expectSame can report both directions
// in one run.
void expectNone(const QStringList& sentences, const char* what) {
  if (!sentences.isEmpty())
    ADD_FAILURE() << sentences.size() << ' ' << what << ":\n"
                  << sentences.join(u'\n').toStdString();
}

// The order of the arguments matters: what is now comes first. A heart that moved to another title
// shows up twice, as a lost sentence and as a new one.
void expectSame(const Meanings& now, const Meanings& before) {
  expectNone(without(before, now), "are lost");
  expectNone(without(now, before), "belong to another title");
}

struct NewIds : testing::TestWithParam<std::string> {
  NewIds() {
    wait(Store::get().init());
    // Set before the source is added, so that the first day is already served in this way.
    peers.setPlaylistHabits({.freshTokens = GetParam() == "Tokens"});
    Store::get().sources().add(sourceOf(isPanel ? peers.panel() : peers.playlist()));
    // An optional, because KeptThings needs the current source, and there is none until the store
    // is ready and has been given one.
    kept.emplace(*Store::get().sources().current());
    kept->awakeOnANewDay();
    kept->keepEverything();
    before = kept->settled();
    // With hardly anything kept, the comparisons below would pass without proving much.
    EXPECT_GT(before.size(), 200U);
  }

  // A whole PanelHabits is passed each time, so {} stands for an ordinary night. Requests are
  // cleared before waking, which leaves those of the new day alone to be counted.
  void sleepBefore(PanelHabits habits) {
    peers.setPanelHabits(habits);
    peers.clearRequests();
    kept->awakeOnANewDay();
  }

  const bool isPanel = GetParam() == "Panel";
  // Declared before `kept`, so the peers are still there while it is destroyed.
  Peers peers{{.size = KeptThings::offered}};
  std::optional<KeptThings> kept;
  Meanings before;
};

TEST_P(NewIds, LeaveAllThatIsKeptWithItsTitles) {
  sleepBefore({.hasNewIds = true});
  expectSame(kept->settled(), before);
}

TEST_P(NewIds, MayBeTheOldOnesAgainOnTheNextDay) {
  sleepBefore({.hasNewIds = true});
  sleepBefore({});
  expectSame(kept->settled(), before);
}

// During the half night sentences may be missing; none may be new. Once the full lists are back,
// everything has to be there again.
TEST_P(NewIds, HalfAListMovesNothingToNamesakesAndForgetsNothing) {
  sleepBefore({.halvesLists = true});
  Meanings half = kept->settled();
  // Without its entry of today a title has no token that holds.
  std::erase_if(half, [&](const QString& each) {
    return each.contains("in order") || (GetParam() == "Tokens" && each.contains("goes on"));
  });
  expectNone(without(half, before), "belong to another title");
  sleepBefore({});
  expectSame(kept->settled(), before);
}

// Two changes meet in one night: titles have new ids and half of them are away. The rest come a
// day later, under new ids as well.
TEST_P(NewIds, MayComeWithHalfAListAtFirst) {
  sleepBefore({.hasNewIds = true, .halvesLists = true});
  sleepBefore({.hasNewIds = true});
  expectSame(kept->settled(), before);
}

TEST_P(NewIds, AnOrdinaryNightWritesNothingAndAsksForTheListsAlone) {
  // Writes still pending from the setup have to be on disk before yesterday's state is read, or
  // they would count as written in the night.
  ASSERT_TRUE(wait(Store::get().flush()));
  // Turns the file into sentences of "key: value", so that a changed value shows as a sentence
  // yesterday didn't have.
  const auto stored = [] {
    const QByteArray text = Files::read(Paths::data("shared_preferences.json")).valueOr({});
    Meanings values;
    const Json file = json::parse(text).value_or(Json());
    for (const auto& [key, value] : json::object(file).items())
      values.insert(QString::fromStdString(key + ": " + value.dump()));
    return values;
  };
  const Meanings yesterday = stored();
  sleepBefore({});
  QStringList asked;
  for (const ServedRequest& request : peers.requests()) asked << request.query("action");
  // Sorted, so that the order in which the requests arrived doesn't matter.
  asked.sort();
  EXPECT_EQ(asked.join(u' ').toStdString(),
            isPanel ? "get_live_streams get_series get_series_categories "
                      "get_vod_categories get_vod_streams"
                    : "");
  // One request without an action joins to the same empty text as no request at all, so the number
  // has to be checked as well.
  if (!isPanel) EXPECT_EQ(asked.size(), 1);
  ASSERT_TRUE(wait(Store::get().flush()));
  expectNone(without(stored(), yesterday), "were written");
}

INSTANTIATE_TEST_SUITE_P(Of, NewIds, testing::Values("Panel", "Playlist", "Tokens"),
                         [](const auto& run) { return run.param; });

/// The runs of the program on one device, each in a process of its own. It finds the household in
/// its folder, or else in the account.
class Device {
public:
  // Leftovers of an earlier test run would otherwise be found as this device's household.
  Device(const Peers& peers, const QString& name) : _peers(peers), _name(name) {
    QDir(folder()).removeRecursively();
  }

  /// Does these steps of the test below on a new day, and gives what was told last.
  Meanings live(const QStringList& steps) {
    // Blocks until the process has ended. Without a "tell" among the steps the file read below is
    // still that of an earlier run, so such calls leave the result unused.
    begin(steps);
    EXPECT_TRUE(waitUntil([&] { return _process.state() == QProcess::NotRunning; }, 200s));
    EXPECT_EQ(_process.exitCode(), 0) << _process.readAll().toStdString();
    const QStringList told =
        QString::fromUtf8(Files::read(folder() + "/told").valueOr({})).split(u'\n');
    return {told.begin(), told.end()};
  }
  // Returns while the process is still running, which the kill test needs. The environment is set
  // first because the child inherits it at its start. The day grows with each run: the first run
  // lives one day ahead of the real clock, the second two.
  void begin(const QStringList& steps) {
    qputenv("DEVICE_FOLDER", folder().toUtf8());
    qputenv("DEVICE_PROVIDER", _peers.address().toUtf8());
    qputenv("DEVICE_STEPS", steps.join(u' ').toUtf8());
    qputenv("DEVICE_DAY", QByteArray::number(++_day));
    qputenv("TMPDIR", Paths::cache().toUtf8()); // a killed process tidies nothing
    _process.setProcessChannelMode(QProcess::MergedChannels);
    // The child is this same test program, narrowed to the one test that plays the device. That
    // test is disabled, so an ordinary run passes it by and the extra flag is needed here.
    _process.start(QCoreApplication::applicationFilePath(),
                   {"--gtest_also_run_disabled_tests", "--gtest_filter=*DISABLED_LivesOn"});
  }
  void kill() {
    _process.kill();
    // QProcess won't start again while its last process is running, so the next run has to wait
    // for the end of this one.
    EXPECT_TRUE(waitUntil([&] { return _process.state() == QProcess::NotRunning; }));
  }

private:
  QString folder() const { return Paths::data(_name); }

  const Peers& _peers;
  const QString _name;
  QProcess _process;
  int _day = 0;
};

// The child's side of Device: it reads its orders from the environment and leaves its answer in
// the file "told".
TEST(ADevice, DISABLED_LivesOn) {
  const QString address = qEnvironmentVariable("DEVICE_PROVIDER");
  const QStringList steps = qEnvironmentVariable("DEVICE_STEPS").split(u' ');
  // Folder, clock and backend are set before the store is first used here, so that it starts with
  // this device's data on this device's day.
  Paths::redirect(qEnvironmentVariable("DEVICE_FOLDER"));
  Clock::set(Clock::now().addDays(qEnvironmentVariableIntValue("DEVICE_DAY")));
  Endpoints::set({.backend = address + Peers::backendRoot, .token = Peers::backendToken()});
  Store& store = Store::get();
  wait(store.init());
  wait(UserAccount::get().load());
  CloudSync& account = CloudSync::get();
  // "found" and "join" are looked up anywhere in the list and happen before the other steps. The
  // founder adds the source by hand; one who joins has to get it from the account by the sync
  // below. Later runs name neither and find it in their folder.
  if (steps.contains("found")) {
    const Login login = Login::of(Account::Good);
    store.sources().add({.id = "panel",
                         .name = "Home",
                         .url = address,
                         .user = login.user,
                         .pass = login.password});
  }
  if (steps.contains("found") || steps.contains("join"))
    ASSERT_TRUE(wait(UserAccount::get().setAccount("token-of-home", "home@home.test")));
  if (steps.contains("join")) wait(account.sync());
  ASSERT_TRUE(store.sources().current());
  KeptThings kept(*store.sources().current());
  // These steps run in the order given, and one named twice runs twice, as in "sync wake sync".
  for (const QString& step : steps) {
    if (step == "wake") kept.awakeOnANewDay();
    if (step == "keep") kept.keepEverything();
    if (step == "sync") wait(account.sync());
    if (step == "forget") kept.forgetSome();
    if (step == "turn-channels") kept.turnHearts(MediaKind::live);
    if (step == "turn-films") kept.turnHearts(MediaKind::vod);
    if (step == "tell") {
      const Meanings told = kept.settled();
      const QStringList lines(told.begin(), told.end());
      ASSERT_TRUE(Files::writeAtomic(Paths::data("told"), lines.join(u'\n').toUtf8()));
    }
  }
  // The next run is another process and knows only what has reached the folder.
  EXPECT_TRUE(wait(store.flush()));
}

// The tv founds the household and fills it, and the desk gets it through the account. Each has its
// own baseline, since not everything kept on one is told on the other. New ids begin once both are
// recorded.
struct NewIdsOnDevices : testing::Test {
  NewIdsOnDevices() {
    onTv = tv.live({"found", "wake", "keep", "sync", "tell"});
    onDesk = desk.live({"join", "wake", "sync", "tell"});
    EXPECT_GT(onDesk.size(), 150U);
    peers.setPanelHabits({.hasNewIds = true});
  }

  Peers peers{{.size = KeptThings::offered}};
  Device tv{peers, "tv"};
  Device desk{peers, "desk"};
  Meanings onTv, onDesk;
};

/// What is only planned is gone with the process.
Meanings ofAnotherRun(Meanings all) {
  std::erase_if(all, [](const QString& each) { return each.contains("will be recorded"); });
  return all;
}

/// Each device has its favourite channels in an order of its own.
Meanings inAnyOrder(Meanings all) {
  std::erase_if(all, [](const QString& each) { return each.contains("in order, favourites"); });
  return ofAnotherRun(all);
}

// The desk hears of the tv's new ids before it has seen them in lists of its own, then wakes to
// them.
TEST_F(NewIdsOnDevices, AreMetByOneADayAfterTheOther) {
  tv.live({"wake", "sync"});
  expectSame(desk.live({"sync", "wake", "sync", "tell"}), onDesk);
  expectSame(tv.live({"sync", "tell"}), ofAnotherRun(onTv));
}

// Both move their things to the new ids by themselves, and only then do the two results meet in
// the account.
TEST_F(NewIdsOnDevices, AreMetByBothBeforeTheyHearOfEachOther) {
  tv.live({"wake"});
  desk.live({"wake"});
  tv.live({"sync"});
  expectSame(desk.live({"sync", "tell"}), onDesk);
  expectSame(tv.live({"sync", "tell"}), ofAnotherRun(onTv));
}

TEST_F(NewIdsOnDevices, TakeNoRemovalToAnotherTitle) {
  // The removals have to be made under the old ids, so the new ones are put off until the tv has
  // sent them.
  peers.setPanelHabits({});
  const Meanings left = tv.live({"forget", "sync", "tell"});
  peers.setPanelHabits({.hasNewIds = true});
  desk.live({"wake", "sync"});
  expectSame(tv.live({"wake", "sync", "tell"}), left);
  Meanings expected = onDesk;
  // The tv's change is carried over to the desk's baseline. If the tv told A, B, C and now tells
  // A, B, D, the desk should lose C and gain D.
  for (const QString& known : onTv)
    if (!left.contains(known)) expected.erase(known);
  for (const QString& known : left)
    if (!onTv.contains(known)) expected.insert(known);
  expectSame(inAnyOrder(desk.live({"sync", "tell"})), inAnyOrder(expected));
}

/// Each device keeps channels of which the other knows nothing: what was watched, and groups.
TEST_F(NewIdsOnDevices, LeaveLaterHeartsWithTheirTitlesOnBoth) {
  const auto hearts = [](Meanings all) {
    std::erase_if(all, [](const QString& each) { return !each.endsWith(" has a heart"); });
    return all;
  };
  tv.live({"wake", "sync"});
  const Meanings turned = hearts(desk.live({"wake", "sync", "turn-channels", "sync", "tell"}));
  // Makes sure that the turn really gave new hearts, or the comparisons after it would mean
  // little.
  EXPECT_GT(without(turned, onDesk).size(), 10);
  // Turning twice restores each film's heart, so the tv ends with what the desk told, though it
  // has touched them in between.
  expectSame(hearts(tv.live({"sync", "turn-films", "turn-films", "sync", "tell"})), turned);
  expectSame(hearts(desk.live({"sync", "tell"})), turned);
  // The tv takes back what the desk turned. This works out only if both mean the same channels,
  // and then the hearts are those of the beginning.
  tv.live({"turn-channels", "sync"});
  expectSame(hearts(desk.live({"sync", "tell"})), hearts(onDesk));
  expectSame(hearts(tv.live({"sync", "tell"})), hearts(onDesk));
}

TEST(NewIdsOnOneDevice, SurviveAKillAtAnyMoment) {
  Peers peers{{.size = KeptThings::offered}};
  Device tv(peers, "tv");
  const Meanings before = ofAnotherRun(tv.live({"found", "wake", "keep", "tell"}));
  bool areNew = true;
  for (const Millis moment : {0ms, 30ms, 100ms, 400ms}) {
    // exchange hands out the old value and stores its opposite: new, old, new, old over the four
    // moments. So the ids differ from the round before each time.
    peers.setPanelHabits({.hasNewIds = std::exchange(areNew, !areNew)});
    peers.clearRequests();
    tv.begin({"wake"});
    // The kill is timed from the request for the films, so it falls after the update has begun.
    // Requests were cleared above, or those of the last round would end this wait at once.
    ASSERT_TRUE(waitUntil([&] { return peers.count("action=get_vod_streams") > 0; }, 60s));
    QThread::msleep(moment.count());
    tv.kill();
    // A run that nobody kills has to finish whatever the last one left half done.
    expectSame(tv.live({"wake", "tell"}), before);
  }
}

} // namespace
