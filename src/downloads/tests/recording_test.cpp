#include "catalog/catalog.h"
#include "downloads/rec_scheduler.h"
#include "downloads/tests/fixture.h"
#include "downloads/transfer/channel_file.h"
#include "downloads/views/download_list.h"
#include "peers/rival.h"
#include "sources/lines/provider_lines.h"
#include "store/playback_presence.h"

using enum DlStatus;

namespace {

struct Recording : QueueTest {
  Recording() {
    queue.init();
    // The queue is the context object, so this connection ends when the queue is destroyed, even
    // if the scheduler lives on; the lambda then can't reach a fixture that is gone.
    QObject::connect(&scheduler, &RecScheduler::finished, &queue, [this] { ++announced; });
    QObject::connect(&queue, &Downloads::recordingStalled, &queue, [this] { ++stalls; });
  }
  // A negative startsIn arms a programme that is already running: arm(-1170, 1200) leaves 30 s of
  // it.
  void arm(int startsIn, int seconds) {
    const QDateTime start = Clock::now().addSecs(startsIn);
    scheduler.arm(source.id, channel,
                  {.title = "News", .start = start, .end = start.addSecs(seconds)});
  }
  // Relies on the queue listing its latest item first and on there being one. The answer changes
  // as soon as anything else is queued, so keep the id in a variable where a test starts something
  // afterwards.
  QString newest() const { return queue.items().first()->id; }

  RecScheduler& scheduler = RecScheduler::instance();
  // Member initialisers run before the constructor's body, so the source is added before
  // queue.init() is called.
  const Source source = add(peers.panel());
  const MediaItem channel{.kind = MediaKind::live,
                          .id = QString::number(peers.household().channels[0].id),
                          .name = "One"};
  int announced = 0;
  int stalls = 0;
};

TEST_F(Recording, GoesBeforeADownloadAsOneStreamAndEndsWithItsProgramme) {
  store.settings().set(setting::liveFormat.of(source.url), "m3u8");
  // Only the first request for the film stalls. That keeps the download busy while the recording
  // arrives, yet lets it finish when it is taken up again.
  peers.setFault("/files/", {.stallAfter = 1000, .times = 1});
  start("film", peers.serve("/files/a.mkv", film));
  ASSERT_TRUE(holds("film", 1000));
  arm(-1170, 1200);
  const QString id = newest();
  EXPECT_EQ(record(id).title, "⏺ News · One");
  EXPECT_EQ(record("film").status, queued);
  ASSERT_TRUE(holds(id, 10'000));
  // The source is set to m3u8, but the recording must still fetch the channel as a single stream
  // and ask for no playlist.
  EXPECT_EQ(peers.count(".m3u8"), 0);

  Clock::advance(30s);
  EXPECT_EQ(std::pair(record(id).status, announced), std::pair(done, 1));
  ASSERT_TRUE(becomes("film", done));
  // Being armed 1170 s into the programme doesn't make a recording incomplete.
  EXPECT_FALSE(record(id).isIncomplete);
  EXPECT_TRUE(contentOf("film") == film);
}

TEST_F(Recording, WaitsForAViewersOnlyLineSaysSoAndIsNoSuccessWithoutBytes) {
  ProviderLines::get().noteLimit(LineAccount::of(source), 1);
  const auto watch = [&] {
    return ProviderLines::get().request({LineAccount::of(source)}, [] { FAIL(); });
  };
  LineLease viewer = watch();
  arm(0, 600);
  ASSERT_TRUE(waitUntil([&] { return stalls == 1; }));
  // Has to come before the assignment below: the right-hand side is evaluated first, so watch()
  // would otherwise ask for the only line while the old lease still held it.
  viewer.reset();
  viewer = watch(); // the next channel
  EXPECT_TRUE(viewer.isHeld());
  // The programme lasts 600 s, so this reaches its end without the recording ever having had the
  // line. It must fail unannounced, with no request for a stream.
  Clock::advance(10min);
  EXPECT_EQ(std::pair(record(newest()).status, announced), std::pair(failed, 0));
  EXPECT_EQ(peers.count("/live/"), 0);
}

TEST_F(Recording, OfSeveralThatBeginAsAnotherEndsEachSaysWhatItWaitsFor) {
  peers.setConnectionLimit(Account::Good, 1);
  ProviderLines::get().noteLimit(LineAccount::of(source), 1);
  const FastClock clock(100ms);
  arm(0, 600);
  ASSERT_TRUE(holds(newest(), 1000));
  EXPECT_TRUE(queue.stopKeep(record(newest()).key()));
  for (int count = 0; count < 2; ++count) arm(0, 36'000);
  // Which of the two gets the freed line is left open. Both have the same title, so the text fits
  // whichever one is waiting for the other.
  EXPECT_TRUE(waitUntil([&] {
    return std::ranges::any_of(queue.items(), [](const Download* each) {
      return each->error.startsWith("“⏺ News · One” is using");
    });
  }));
}

TEST_F(Recording, LeavesALineAloneOnlyWhereThePlayerMayWantItBack) {
  const LineAccount account = LineAccount::of(source);
  ProviderLines::get().noteLimit(account, 1);
  Clock::freeze();
  for (const bool isOpen : {false, true}) {
    if (isOpen) PlaybackPresence::get().opened();
    LineLease viewer = ProviderLines::get().request({account}, [] { FAIL(); });
    ASSERT_TRUE(waitUntil([&] {
      Clock::advance(1s); // the recording before this one may still be closing
      return viewer.isHeld();
    }));
    viewer.noteAsked();
    arm(0, 600);
    ASSERT_TRUE(waitUntil([&] { return !record(newest()).error.isEmpty(); }));
    viewer.reset();
    Clock::advance(1s);
    // With the player closed, the recording stops waiting within a second of the line being
    // released. With the player open it must still be waiting then, and goes ahead only after
    // Downloads::calm has passed too.
    EXPECT_EQ(record(newest()).error.isEmpty(), !isOpen);
    Clock::advance(Downloads::calm);
    EXPECT_EQ(record(newest()).error, "");
    ASSERT_TRUE(holds(newest(), 1000));
    const QString file = record(newest()).filePath;
    queue.remove(record(newest()).key());
    ASSERT_TRUE(waitUntil([&] { return !QFile::exists(file); }));
  }
  // Undoes opened() from the second round, because the presence is shared through get() and would
  // carry over into later tests.
  PlaybackPresence::get().closed();
}

/// Somebody in front of the player, which takes a cut stream up as the judge lets it.
class Viewer {
public:
  explicit Viewer(const LineClaim& claim)
      : _line(ProviderLines::get().request(claim, [] { FAIL(); })), _judge(claim) {
    // The coroutine is detached and may outlive this object. The predicate from _life tells it
    // whether the viewer still exists.
    detach(watch(claim.stream, _life.now()));
  }
  bool hasLeft() const { return !_line.isHeld(); }

private:
  // Both parameters are taken by value, so that they live in the coroutine's frame after the
  // constructor has returned. After each co_await, isHere() must be asked before a member is
  // touched, since the viewer may have been destroyed in the meantime.
  QCoro::Task<> watch(QString url, std::function<bool()> isHere) {
    for (bool goesOn = true; goesOn;) {
      const Millis began = Clock::steady();
      qint64 bytes = 0;
      HttpStream stream({.url = url, .timeout = 0s});
      for (auto piece = co_await stream.read(); isHere() && piece && !piece->isEmpty();
           piece = co_await stream.read())
        bytes += piece->size();
      if (!isHere()) co_return;
      // The judge gets the size and duration of the connection that just ended. If it says to
      // stop, the loop ends after the rest it prescribes and the line is released, which is what
      // hasLeft() reports.
      const auto verdict = co_await _judge.judge(
          {.bytes = bytes, .lasted = Clock::steady() - began, .isLive = true});
      if (!isHere()) co_return;
      goesOn = verdict.goesOn();
      co_await delay(verdict.rest);
      if (!isHere()) co_return;
    }
    _line.reset();
  }

  LineLease _line;
  StreamJudge _judge;
  Turn _life;
};

TEST_F(Recording, LeavesALineThatItWouldFightOverToWhoeverCameFirst) {
  peers.setConnectionLimit(Account::Playlist, 1);
  // With one connection allowed and the latest one winning, viewer and recording would keep
  // throwing each other out if both reconnected. The recording has to give way here, since the
  // viewer came first.
  peers.setLineHabits(Account::Playlist, {.latestWins = true});
  const Source list = add(peers.playlist());
  const LineClaim claim{.account = LineAccount::of(list),
                        .stream = peers.liveUrl(3, "ts", Account::Playlist)};
  const auto channels = *wait(Catalog(list).streams(MediaKind::live, Audience::unrestricted()));
  const FastClock clock(100ms);
  std::optional<Viewer> viewer(claim);
  ASSERT_TRUE(waitUntil([&] { return peers.openStreams(Account::Playlist) == 1; }));
  scheduler.recordNow(list.id, channels.first(), 0);
  ASSERT_TRUE(waitUntil([&] { return record(newest()).error.startsWith("What is playing"); }));
  EXPECT_FALSE(viewer->hasLeft());
  EXPECT_EQ(stalls, 1);
  Clock::advance(1min);
  viewer.reset();
  // Measured after the viewer has gone, so that bytes recorded before the wait can't satisfy the
  // check for 100'000 more.
  const qint64 before = fileOf(newest()).size();
  ASSERT_TRUE(holds(newest(), before + 100'000));
  EXPECT_TRUE(waitUntil([&] { return record(newest()).isIncomplete; })) << "a minute is gone";
}

TEST_F(Recording, GoesOnOnceThePanelSaysThatAnotherScreenIsDone) {
  peers.setConnectionLimit(Account::Good, 1);
  peers.setLineHabits(Account::Good, {.latestWins = true});
  arm(0, 6000);
  ASSERT_TRUE(holds(newest(), 1000));
  std::optional<Rival> rival(peers.liveUrl(1));
  {
    // Limited to this block, so that the fast clock is gone before the clock is frozen and stepped
    // by hand.
    const FastClock clock(100ms);
    ASSERT_TRUE(waitUntil([&] { return record(newest()).error.startsWith("Another screen"); }));
  }
  Clock::freeze();
  rival.reset();
  ASSERT_TRUE(waitUntil([&] { return peers.openStreams() == 0; }));
  const Millis left = Clock::steady();
  const int asked = peers.count("player_api");
  ASSERT_TRUE(waitUntil([&] {
    // Time moves only until the panel is asked again. From then on the clock stands still, so the
    // stream has to reopen on the strength of the answer, without a further wait.
    if (peers.count("player_api") == asked) Clock::advance(100ms);
    return peers.openStreams() == 1;
  }));
  EXPECT_LT(Clock::steady() - left, 15s);
}

TEST_F(Recording, HoldsTheClipThatRefusesItOnceAtMost) {
  peers.keepBroadcasts();
  peers.setConnectionLimit(Account::Good, 1);
  peers.setLineHabits(Account::Good, {.refusal = Refusal::Clip});
  arm(0, 600);
  ASSERT_TRUE(holds(newest(), 100'000));
  peers.cutLiveStreams();
  // The line is taken right after the cut, so the recording's attempts to reconnect are answered
  // with the clip instead of the channel.
  peers.occupyLine(Account::Good);
  ASSERT_TRUE(waitUntil([&] { return stalls == 1; }));
  const qint64 before = fileOf(newest()).size();
  peers.freeLines(Account::Good);
  // A second broadcast shows that the recording has the real channel again, not just another clip.
  ASSERT_TRUE(waitUntil([&] { return peers.broadcasts().size() > 1; }));
  ASSERT_TRUE(holds(newest(), before + 300'000));
  queue.stopKeep(record(newest()).key());
  ASSERT_TRUE(waitUntil([&] { return peers.openStreams() == 0; }));
  EXPECT_TRUE(holdsWhole(withoutClip(contentOf(newest())), peers.broadcasts()));
}

TEST_F(Recording, ThatGotNothingButTheClipIsNoneAndLeavesNoFile) {
  peers.setConnectionLimit(Account::Good, 1);
  peers.occupyLine(Account::Good);
  for (const Refusal refusal : {Refusal::Clip, Refusal::SlowClip}) {
    peers.setLineHabits(Account::Good, {.refusal = refusal});
    // The count runs on over both rounds, so each round needs its own starting point. Waiting for
    // more than three further refusals makes sure that the clip was served repeatedly.
    const int before = peers.refusedStreams(Account::Good);
    arm(0, 600);
    {
      const FastClock clock;
      ASSERT_TRUE(waitUntil([&] { return peers.refusedStreams(Account::Good) > before + 3; }));
    }
    const QString file = record(newest()).filePath;
    Clock::advance(10min);
    EXPECT_EQ(std::pair(record(newest()).status, announced), std::pair(failed, 0));
    EXPECT_EQ(record(newest()).error, "Nothing could be recorded.");
    EXPECT_TRUE(waitUntil([&] { return !QFile::exists(file); }));
  }
}

TEST_F(Recording, OfAServerThatHangsUpAllTheTimeLacksNothing) {
  peers.keepBroadcasts();
  arm(0, 6000);
  for (int cut = 1; cut <= 6; ++cut) {
    ASSERT_TRUE(waitUntil([&] {
      // Exactly one new broadcast per round: the recording must have reconnected once after the
      // previous cut, and received over 100'000 bytes, before it is cut again.
      return peers.broadcasts().size() == cut && peers.broadcasts().last().size() > 100'000;
    }));
    Clock::advance(12s);
    peers.cutLiveStreams();
  }
  ASSERT_TRUE(holds(newest(), 700'000));
  queue.stopKeep(record(newest()).key());
  ASSERT_TRUE(waitUntil([&] { return peers.openStreams() == 0; }));
  EXPECT_TRUE(holdsWhole(contentOf(newest()), peers.broadcasts()));
  // Hang-ups that are followed by a successful reconnection must not be reported as stalls.
  EXPECT_EQ(stalls, 0);
}

TEST(ChannelFile, LeavesOutWhatRepeatsAnEarlierConnectionFromItsFirstByteToItsLast) {
  Clock::freeze();
  // Sizes are multiples of 188 bytes, the length of a transport stream packet. The clip starts
  // with the tables, so connections can share a beginning without being the same.
  const QByteArray tables = noise(2 * 188), clip = tables + noise(300 * 188, 2);
  const QByteArray alike = clip + noise(188, 3), shorter = clip.chopped(188);
  const QString path = Paths::data("channel.ts");
  ChannelFile file(path);
  // Only a connection equal to an earlier one in full is dropped. The first clip stays; alike has
  // one packet more and stays whole; the second clip goes. The tables and shorter merely match the
  // clip's beginning and end before it does, so both stay; the last clip goes again.
  for (const QByteArray& bytes : {clip, alike, clip, tables, shorter, clip}) {
    // A false result means success, and || keeps the calls in order. Splitting after the first
    // packet makes the comparison span two take() calls.
    EXPECT_FALSE(file.begin({}) || file.take(bytes.first(188)) || file.take(bytes.sliced(188)));
    Clock::advance(12s);
    std::ignore = wait(file.end(FetchFile::Closed::Properly));
  }
  file.finish();
  EXPECT_TRUE(Files::read(path).valueOr({}) == clip + alike + tables + shorter);
}

TEST(ChannelFile, LeavesNoFileOfAClipAloneAndAllOfAShortRecording) {
  // The clip ends 100 bytes into a packet, and held is the part in whole packets. The size of loop
  // is rounded up past largestClip: for a limit of 1000 it would be (5 + 1) * 188 = 1128.
  const QByteArray clip = noise(300 * 188 + 100), held = clip.first(300 * 188),
                   channel = noise(188, 2), loop((largestClip / 188 + 1) * 188, 'x');
  // A repeated clip leaves no file, even if a third connection brings only its first packet. Once
  // other content follows, or a file existed before, one copy stays, cut to whole packets. A
  // repeated connection larger than largestClip is kept once, and a single short connection is
  // kept as it is.
  struct {
    QByteArray earlier; // of before the program's start
    QByteArrayList connections;
    QByteArray kept;
  } const cases[] = {{"", {clip, clip}, ""},
                     {"", {clip, clip, clip.first(188)}, ""},
                     {"", {loop, loop}, loop},
                     {"", {clip, clip, channel}, held + channel},
                     {"", {channel}, channel},
                     {channel, {}, channel},
                     {channel, {clip, clip}, channel + held}};
  const QString path = Paths::data("channel.ts");
  for (int number = 0; const auto& [earlier, connections, kept] : cases) {
    QFile::remove(path);
    ASSERT_TRUE(earlier.isEmpty() || Files::writeAtomic(path, earlier));
    ChannelFile file(path);
    for (const QByteArray& bytes : connections) {
      EXPECT_FALSE(file.begin({}) || file.take(bytes));
      std::ignore = wait(file.end(FetchFile::Closed::Broken));
    }
    file.finish();
    EXPECT_TRUE(Files::read(path).valueOr({}) == kept) << number;
    // Reading gives empty bytes for a missing file as well as for an empty one, so its absence is
    // checked separately.
    EXPECT_EQ(QFile::exists(path), !kept.isEmpty()) << number;
    ++number;
  }
}

TEST_F(Recording, OfWhatCannotBeSavedSaysSoAtOnceAndOneThatGetsNothingHoldsNobodyBack) {
  queue.start({.item = {.id = "rec_1"}, .url = "udp://239.0.0.1:5000"});
  ASSERT_TRUE(becomes("rec_1", failed));
  EXPECT_TRUE(record("rec_1").error.endsWith("not saved.")) << record("rec_1").error;
  peers.setFault(".ts", {.status = 404}); // the account gets pieces only
  arm(0, 600);
  ASSERT_TRUE(becomes(newest(), failed));
  EXPECT_TRUE(record(newest()).error.endsWith("not saved.")) << record(newest()).error;

  // Unlike the 404 above, this leaves the recording waiting with a message. As it receives
  // nothing, the film must be able to download meanwhile.
  peers.setFault("/live/", {.status = 502});
  arm(0, 600);
  ASSERT_TRUE(waitUntil([&] { return !record(newest()).error.isEmpty(); }));
  start("film", peers.serve("/files/a.mkv", film));
  EXPECT_TRUE(becomes("film", done));
}

TEST_F(Recording, WaitsForATakenLineAlsoWhereTheListOfPiecesIsGiven) {
  peers.setConnectionLimit(Account::Good, 1);
  peers.occupyLine(Account::Good);
  // This playlist has a header but lists no pieces. With the line taken, that must count as
  // waiting, not as a reason to give up.
  peers.setFault(".m3u8", {.body = "#EXTM3U\n"});
  arm(0, 600);
  ASSERT_TRUE(waitUntil([&] { return stalls == 1; }));
  EXPECT_TRUE(record(newest()).isUnderWay()) << record(newest()).error;
  peers.freeLines(Account::Good);
  const FastClock clock;
  EXPECT_TRUE(holds(newest(), 1000));
}

TEST_F(Recording, SaysWhetherTheNetworkOrTheSourceIsAway) {
  peers.setFault("/live/", {.hangUp = true});
  // The provider hangs up in both halves of the test; only this flag decides whether the network
  // or the source is blamed.
  isNetworkThere = false;
  arm(0, 6000);
  ASSERT_TRUE(waitUntil([&] { return stalls == 1; }));
  EXPECT_TRUE(record(newest()).error.startsWith("Your network is down"));
  isNetworkThere = true;
  const FastClock clock;
  EXPECT_TRUE(waitUntil([&] { return record(newest()).error.startsWith("The source"); }));
}

TEST_F(Recording, SaysAsADownloadDoesThatTheSubscriptionHasEnded) {
  arm(0, 36'000);
  ASSERT_TRUE(holds(newest(), 1000));
  peers.endSubscription();
  const FastClock clock;
  const auto isTold = [this](const QString& id) {
    return waitUntil([&] { return record(id).error.startsWith("This subscription has expired"); });
  };
  EXPECT_TRUE(isTold(newest())) << record(newest()).error;
  const QString id = QString::number(peers.household().films[0].id);
  queue.start({.item = {.id = id, .name = "Film", .ext = "mp4"}, .sourceId = source.id});
  EXPECT_TRUE(isTold(id)) << record(id).error;
}

TEST_F(Recording, ThatIsRefusedAsksForTheAccountsStandingOnceAMinute) {
  peers.setFault("/live/", {.status = 403});
  arm(0, 36'000);
  const FastClock clock(1s);
  const Millis began = Clock::steady();
  ASSERT_TRUE(waitUntil([&] { return peers.count("/live/") >= 20; }));
  // Dividing durations drops the fraction: 150 s give 2, which allows 3 questions, one at the
  // start and one per full minute. Requests with an action= are subtracted because they don't ask
  // for the account's standing.
  const auto minutes = (Clock::steady() - began) / 1min;
  EXPECT_LE(peers.count("player_api.php") - peers.count("action="), 1 + minutes);
}

TEST_F(Recording, ThatCannotGoOnIsKept) {
  peers.setFault("/live/", {.body = "#EXTM3U\n"});
  // Only the first connection delivers bytes. What comes after it is no stream, so the recording
  // ends early with 10'000 bytes, which are kept and marked incomplete.
  peers.setFault(".ts", {.cutAfter = 10'000, .times = 1});
  const FastClock clock;
  arm(0, 6000);
  ASSERT_TRUE(becomes(newest(), done));
  EXPECT_EQ(std::pair(int(contentOf(newest()).size()), stalls), std::pair(10'000, 1));
  EXPECT_TRUE(DownloadRow::of(record(newest())).line.startsWith("Incomplete"));
}

TEST_F(Recording, ThatTheComputerCutOffBySleepingIsIncomplete) {
  const FastClock clock(100ms);
  for (const bool isSilentAfterwards : {false, true}) {
    // The stream falls silent only after 20'000 bytes, so the 10'000 awaited below still arrive.
    // The recording must then end without any new data to prompt it.
    if (isSilentAfterwards) peers.setFault("/live/", {.stallAfter = 20'000});
    arm(0, 3600);
    ASSERT_TRUE(holds(newest(), 10'000));
    Clock::set(Clock::now().addSecs(8 * 3600)); // only the date goes on meanwhile
    Clock::advance(30s);
    ASSERT_TRUE(becomes(newest(), done));
    EXPECT_TRUE(waitUntil([&] { return record(newest()).isIncomplete; })) << isSilentAfterwards;
  }
}

TEST_F(Recording, ThatTheComputerSleptThroughHasFailedAndRecordsNothingElse) {
  Clock::freeze();
  arm(600, 600);
  // The programme runs from 600 s to 1200 s from now, so an hour's jump passes over both its start
  // and its end.
  Clock::skip(1h);
  Clock::advance(30s);
  ASSERT_EQ(queue.items().size(), 1);
  EXPECT_EQ(std::pair(record(newest()).status, announced), std::pair(failed, 0));
  EXPECT_EQ(peers.count("/live/"), 0);
}

TEST_F(Recording, APlanIsFoundByItsStartAndLeavesNothingWhenCancelled) {
  Clock::freeze();
  arm(600, 600);
  const auto planAt = [&](int seconds) {
    return scheduler.planned(source.id, channel.id, Clock::now().addSecs(seconds));
  };
  // The plan starts in 600 s. A time 90 s later still finds it, one 120 s later doesn't, although
  // the programme is running at both.
  EXPECT_FALSE(planAt(720));
  ASSERT_TRUE(planAt(690));
  scheduler.cancel(planAt(690));
  Clock::advance(1h);
  EXPECT_TRUE(queue.items().isEmpty());
}

TEST_F(Recording, IsShownToWhoMightHaveAskedForIt) {
  for (const QString& id : {"anna", "lea", "tim"})
    ASSERT_TRUE(wait(store.profiles().add({.id = id, .kids = id == u"tim"})));
  store.parental().setAgeLimit("lea", 12);
  const auto adult = std::ranges::find(peers.household().channels, DemoHousehold::Theme::Adult,
                                       &DemoHousehold::Channel::theme);
  Clock::freeze();
  // Arms as the given viewer, then switches profile before the start, so the recording has to
  // remember who asked. Inside this test the name hides the fixture's record().
  const auto record = [&](const QString& viewer, const DemoHousehold::Channel& channel,
                          const QString& title) {
    store.profiles().select(viewer);
    scheduler.arm(source.id,
                  {.kind = MediaKind::live,
                   .id = QString::number(channel.id),
                   .name = "One",
                   .categoryId = QString::number(channel.categoryId)},
                  {.title = title, .start = Clock::now().addSecs(600)});
    store.profiles().select(viewer == u"tim" ? "anna" : "tim"); // it begins without its asker
    Clock::advance(10min);
  };
  record("anna", *adult, "Late");
  record("anna", peers.household().channels[0], "News");
  record("lea", peers.household().channels[0], "Quiz");
  record("tim", peers.household().channels[0], "Cartoon");

  DownloadList list;
  list.setShown(true);
  const int titleRole = list.rows()->roleNames().key("title");
  // Takes the second word of each recording's title, so "⏺ Late · One" gives "Late". The titles
  // used here must therefore be single words.
  const auto shown = [&] {
    QStringList titles;
    for (int row = 0; row < list.rows()->count(); ++row)
      if (const QString title = list.rows()->index(row).data(titleRole).toString();
          title.startsWith(u"⏺"))
        titles << title.section(u' ', 1, 1);
    return titles.join(u' ');
  };
  // Newest first. Tim, a child, sees only his own recording; Lea, limited to age 12, sees all but
  // the one from the adult channel; Anna sees all four.
  for (const auto& [viewer, titles] : {std::pair{"tim", "Cartoon"},
                                       {"lea", "Cartoon Quiz News"},
                                       {"anna", "Cartoon Quiz News Late"}}) {
    store.profiles().select(viewer);
    EXPECT_TRUE(waitUntil([&] { return shown() == titles; })) << viewer << ": " << shown();
  }

  // The provider of another source isn't asked.
  store.sources().add({.id = "other", .url = "http://127.0.0.1:1", .createdAt = 1});
  store.profiles().select("lea");
  EXPECT_TRUE(waitUntil([&] { return shown() == "Cartoon Quiz News"; })) << shown();
}

} // namespace
