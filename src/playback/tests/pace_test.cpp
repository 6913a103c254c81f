// Slow sources, the relay and the disk, on the real engine.

#include "base/files.h"
#include "base/http.h"
#include "playback/ahead/home_preload.h"
#include "playback/ahead/preload.h"
#include "playback/engine/device_tuner.h"
#include "playback/playback.h"
#include "playback/tests/fixture.h"
#include "relay/no_pause.h"
#include "relay/testing/relay_ready.h"
#include "store/playback_presence.h"
#include "ui/texts/i18n.h"

#include <QProcess>

#ifdef Q_OS_UNIX
#include <csignal>
#include <sys/resource.h>
#endif

namespace {

// Each test begins with English texts, a ready relay and one provider, stored as the source
// "home", whose account allows a single connection. That limit is what makes the order of opening
// and closing streams visible: a second stream opened too early is counted by refusedStreams().
struct Ahead : EngineTest {
  Ahead() {
    I18n::setLang(AppLang::en);
    makeRelayReady();
    const auto panel = peers.panel(account);
    Store::get().sources().add(
        {.id = "home", .url = asRemote(panel.url), .user = panel.user, .pass = panel.password});
  }
  void TearDown() override {
    // The playback goes first, so that its engine is already on its way out when the base class
    // waits for SafePlayer::drained().
    playback.reset();
    EngineTest::TearDown();
  }

  /// Has the relay store these bytes. When this returns, the provider gives the line to any film.
  bool store(const QString& url, qint64 from, qint64 bytes) {
    // The full-disk test expects true here, after a quarter of a MiB was kept out of the 5 MiB
    // asked for.
    const bool cut = storeInRelay(url, from, bytes);
    EXPECT_TRUE(waitUntil([&] { return peers.openStreams(account) == 0; }));
    Clock::advance(1s);
    return cut;
  }
  QString filmUrl(int index = 0) const { return asRemote(peers.filmUrl(index, "mkv", account)); }
  void play(const QString& url, MediaKind kind = MediaKind::vod, int startSeconds = 0) {
    // The part of the id before the underscore is the series: the speed tests look up their
    // figures under "home" and "7". Emplacing also ends a playback that is still there.
    playback.emplace(PlayRequest{
        .url = url, .item = MediaItem{.kind = kind, .id = "7_1"}, .startSeconds = startSeconds});
    // Connected before start(), so that a film the relay already holds cannot report itself too
    // early to be heard.
    QObject::connect(&*playback, &Playback::fullySaved, [this] { isSaved = true; });
    playback->start();
  }
  bool runs() {
    return waitUntil([this] { return playback->isOpened() && !playback->isBuffering(); }, 90s);
  }
  // Until play() has been called there is no engine to wait for, and the clock is hurried alone.
  bool soon(const std::function<bool()>& condition) {
    return hurryUntil(condition, playback ? playback->engine() : nullptr);
  }
  void pass(Millis span) {
    // The end is set on the application's clock, which hurryUntil moves 200 ms a step: a span of 5
    // s takes about 25 steps, a fraction of a second in real time.
    const Millis end = Clock::steady() + span;
    EXPECT_TRUE(soon([&] { return Clock::steady() >= end; }));
  }
  QString read(const QString& name) { return wait(playback->engine()->read(name)); }
  double pauseWait() { return read("cache-pause-wait").toDouble(); }
  qint64 storedOf(int film) const { return relay.stored(filmUrl(film)).bytes(); }

  static constexpr Account account = Account::OneConnection;
  /// Of the peers' film, roughly.
  static constexpr qint64 rate = 34'000;
  Relay& relay = Relay::get();
  Preload& preload = Preload::get();
  std::optional<Playback> playback;
  bool isSaved = false;
};

// Stored are 0 to 2 MiB, 2.5 to 4.5 MiB and the last quarter of a MiB. The holes therefore begin
// at 2 x 1048576 = 2097152 and 4.5 x 1048576 = 4718592, and those are the two ranges that the
// provider may be asked for, one after the other. The requests of the storing itself are cleared
// before the film plays. At the end the engine's own address must give the whole film, byte for
// byte.
TEST_F(Ahead, AFilmPlaysThroughTheRelayAcrossTwoHolesOnOneConnection) {
  const QString url = filmUrl();
  const QByteArray film = wait(Http::fetch({.url = peers.filmUrl()}))->body;
  store(url, 0, 2 * MiB);
  store(url, 5 * MiB / 2, 2 * MiB);
  store(url, film.size() - MiB / 4, MiB);
  peers.clearRequests();

  int mostStreams = 0;
  play(url);
  ASSERT_TRUE(runs());
  EXPECT_TRUE(NetworkInUse::byAny());
  EXPECT_TRUE(playback->usesRelay());
  EXPECT_THAT(ProviderLines::get().holders(playback->request().lineAccount()), testing::SizeIs(1));
  ASSERT_TRUE(waitUntil([&] {
    // Sampled at each check of the wait, so that a moment with two streams is noticed and not just
    // the state at the end.
    mostStreams = std::max(mostStreams, peers.openStreams(account));
    return isSaved;
  }));
  EXPECT_FALSE(NetworkInUse::byAny());
  QByteArrayList ranges;
  for (const auto& request : peers.requests("/movie/")) ranges << request.header("Range");
  EXPECT_THAT(ranges, ElementsAre("bytes=2097152-", "bytes=4718592-"));
  EXPECT_LE(mostStreams, 1);
  EXPECT_EQ(peers.refusedStreams(), 0);
  EXPECT_TRUE(wait(Http::fetch({.url = read("path")}))->body == film);
}

// At roughly 34,000 bytes a second, second 60 lies near 2 MB, well inside the first 4 MiB. The
// second piece reaches past the film's end. So the opening finds what it needs in the relay,
// although the provider no longer answers.
TEST_F(Ahead, AStoredStartPlaysWhileTheProviderSaysNothing) {
  store(filmUrl(), 0, 4 * MiB);
  store(filmUrl(), 5 * MiB, 4 * MiB);
  peers.setFault("/movie/", {.silent = true});
  play(filmUrl(), MediaKind::vod, 60);
  ASSERT_TRUE(runs());
  EXPECT_NEAR(playback->position(), 60, 5);
}

// The fault holds for one request, the one by which the relay stores 5 MiB that are no video. The
// engine fails on them, and the next request, to the provider, gets the real film. That change
// must not be counted as a retry.
TEST_F(Ahead, WhatTheRelayCannotPlayIsPlayedFromTheProvider) {
  peers.setFault("/movie/", {.body = QByteArray(5 * MiB, 'x'), .type = "video/mp4", .times = 1});
  store(filmUrl(), 0, 5 * MiB);
  play(filmUrl());
  ASSERT_TRUE(runs());
  EXPECT_THAT(events("prefetch"), ElementsAre(HasSubstr("use"), HasSubstr("relay_failed")));
  EXPECT_THAT(events("play_retry"), IsEmpty()) << "it costs the provider no address";
}

TEST_F(Ahead, TitlesArePreBufferedByRankAndOnlyOnAQuietLine) {
  const HomePreload home;
  // Half watched, film 1 is wanted through the history alone, while film 0 is wanted by the page
  // that is open.
  Store::get().history().saveProgress(
      {.id = "1", .url = filmUrl(1), .positionSeconds = 90, .durationSeconds = 180});
  PreloadWish page;
  page.want({.url = filmUrl(0)});
  PlaybackPresence::get().videoInScreen(true);
  settle();
  preload.start();
  pass(5s);
  PlaybackPresence::get().videoInScreen(false);
  // From here the line is quiet. The first request may come 15 seconds later at the earliest, and
  // it has to be for the page's film, before the one from the history.
  const Millis freed = Clock::steady();
  ASSERT_TRUE(soon([&] { return peers.count("/movie/") > 0; }));
  EXPECT_GE(Clock::steady() - freed, 15s);
  EXPECT_THAT(peers.requests("/movie/").first().target.toStdString(),
              testing::EndsWith(filmUrl(0).section(u'/', -1).toStdString()));

  EXPECT_TRUE(soon([&] { return relay.has(filmUrl(0)) && relay.has(filmUrl(1)); }));
}

// The wait is for the journal's entry, since the absence of a request proves nothing before the
// decision has been taken.
TEST_F(Ahead, PreBufferingRestsWhileAnotherDeviceWatches) {
  peers.occupyLine();
  PreloadWish page;
  page.want({.url = filmUrl()});
  preload.start();
  ASSERT_TRUE(waitUntil([] { return !events("preload").empty(); }));
  EXPECT_THAT(events("preload"), ElementsAre(HasSubstr("others")));
  EXPECT_EQ(peers.count("/movie/"), 0);
}

// The first wish has an address that the provider does not serve. Two requests for it, and then
// the second wish must be stored, or one dead title would hold up the whole queue.
TEST_F(Ahead, ATitleThatFailsTwiceMakesWayForTheNext) {
  const QString gone = asRemote(peers.filmUrl(0, "avi", account));
  preload.want(this, Preload::Priority::Home, {{.url = gone}, {.url = filmUrl(1)}});
  preload.start();
  ASSERT_TRUE(soon([&] { return relay.has(filmUrl(1)); }));
  EXPECT_EQ(peers.count(".avi"), 2);
}

// Pre-buffering hangs after 1 MiB and would keep the line for good. No refused stream means that
// it had let go before the film was asked for, which matters with one connection.
TEST_F(Ahead, AViewerTakesTheOnlyLineFromPreBuffering) {
  peers.setFault("/movie/", {.stallAfter = MiB, .times = 1});
  PreloadWish page;
  page.want({.url = filmUrl(1)});
  preload.start();
  ASSERT_TRUE(waitUntil([&] { return storedOf(1) > 0; }));
  play(filmUrl(0));
  ASSERT_TRUE(runs());
  EXPECT_EQ(peers.refusedStreams(), 0);
  EXPECT_EQ(relay.current(), "");
}

// The relay's current address is read right after the setting changes, with no wait between, so
// the stop has to happen within the call. The stall applies to the first request, so what follows
// after switching on again can finish.
TEST_F(Ahead, TheSettingStopsPreBufferingAtOnceAndLetsItGoOn) {
  peers.setFault("/movie/", {.stallAfter = MiB, .times = 1});
  PreloadWish page;
  page.want({.url = filmUrl(1)});
  preload.start();
  ASSERT_TRUE(waitUntil([&] { return peers.openStreams(account) > 0; }));
  Store::get().settings().set(setting::preloadBg, false);
  EXPECT_EQ(relay.current(), "");
  Store::get().settings().set(setting::preloadBg, true);
  EXPECT_TRUE(soon([&] { return relay.has(filmUrl(1)); }));
}

// The remembered line gives 880,000 bytes a second where the series needs 1,000,000, so it cannot
// keep up. The wait of 480 seconds is the 8 minutes of the sentence shown. Some 20 seconds of film
// arrive and then no more, which is why more than 12 seconds in the cache still count as
// buffering. Once 15 seconds have passed the film has to start with what there is, and a retry
// must not begin the head start again.
TEST_F(Ahead, ASourceKnownToBeSlowGetsAHeadStartOnceAndForALimitedTime) {
  NoPauseMemory memory;
  memory.setSpeed("home", 880'000);
  memory.setSeries("home", "7", {1'000'000, 2400});
  memory.store();
  peers.setFault("/movie/", {.stallAfter = 20 * rate});
  play(filmUrl(), MediaKind::series);
  EXPECT_EQ(pauseWait(), 480);
  ASSERT_TRUE(waitUntil([&] { return read("demuxer-cache-duration").toDouble() > 12; }));
  EXPECT_TRUE(playback->isBuffering());
  EXPECT_EQ(playback->waitReason(), "Slow source: banking 8 min ahead so the rest never stops.");

  Clock::advance(15s);
  ASSERT_TRUE(runs());
  EXPECT_EQ(pauseWait(), 20);
  playback->retry();
  EXPECT_EQ(events("smart_start").size(), 1U);
}

// The line is throttled to 68,000 bytes a second, twice what the film needs. The speed may be off
// by 51,000, as the measuring is short, but the film's own rate by no more than a fifth.
TEST_F(Ahead, ALinesSpeedIsMeasuredAndRemembered) {
  peers.setFault("/movie/", {.bytesPerSecond = 2 * rate});
  play(filmUrl(), MediaKind::series);
  ASSERT_TRUE(waitUntil([] { return NoPauseMemory::stored().speedOf("home") > 0; }, 90s));
  EXPECT_NEAR(NoPauseMemory::stored().speedOf("home"), 2 * rate, 1.5 * rate);
  EXPECT_NEAR(NoPauseMemory::stored().seriesOf("home", "7").rate, rate, rate / 5);
}

// With a growth of 0.99 the wait is limited to 120 seconds: 20 held + 120 x 0.99 = 138.8. After
// 130 seconds of waiting that limit is past, and the lead is the 20 already there. A room of 90
// caps the lead at 90, and a cache that grows faster than it is played needs no lead at all.
TEST(SteadyWait, TheLeadIsWhatTheRestNeedsAndTheWaitAndTheCacheAllow) {
  const struct {
    SteadyWait::Situation situation;
    double lead;
  } cases[]{{{.cached = 20, .growth = 0.99, .remaining = 1000}, 100},
            {{.cached = 20, .growth = 0.99, .remaining = 3000}, 138.8},
            {{.cached = 20, .growth = 0.99, .remaining = 3000, .room = 90}, 90},
            {{.cached = 20, .growth = 0.99, .remaining = 3000, .waited = 130}, 20},
            {{.cached = 20, .growth = 1.2, .remaining = 3000}, 0}};
  for (const auto& [situation, lead] : cases)
    EXPECT_NEAR(SteadyWait::leadFor(situation), lead, 0.01);
}

// For 20 seconds the cache stands at 0.4, which gives no growth to speak of. Then it gains 2 a
// second for 5 seconds. The answer must be 2: an average over the whole time would be 10 / 25 =
// 0.4 and would make a quick source look slow.
TEST(SteadyWait, AQuickSourceIsQuickAlsoAfterAnAbsenceOfTheNetwork) {
  CacheGrowth growth;
  for (int second = 0; second <= 20; ++second) growth.add(1s * second, 0.4);
  EXPECT_FALSE(growth.perSecond());
  for (int second = 1; second <= 5; ++second) growth.add(20s + 1s * second, 0.4 + 2 * second);
  EXPECT_EQ(growth.perSecond(), 2);
}

// Half the film's rate cannot keep up, so the short stalls have to merge into one long wait with a
// countdown. A seek makes the reserve worthless, so it has to end the wait and bring back the
// short pause of 1.5 seconds.
TEST_F(Ahead, AStallOnASlowLineBecomesOneWaitThatASeekEnds) {
  peers.setFault("/movie/", {.bytesPerSecond = rate / 2});
  play(filmUrl());
  const SteadyWait& steady = *playback->steadyWait();
  ASSERT_TRUE(waitUntil([&] { return steady.isActive(); }, 90s));
  EXPECT_GE(pauseWait(), 25);
  EXPECT_THAT(steady.title().toStdString(),
              testing::ContainsRegex("^Playback in [12]:[0-9][0-9]$"));

  playback->seekTo(100);
  EXPECT_FALSE(steady.isActive());
  EXPECT_EQ(pauseWait(), 1.5);
}

#ifdef Q_OS_UNIX
// Writing past RLIMIT_FSIZE raises SIGXFSZ, whose default action ends the process. Ignored, it
// leaves a failed write, just as on a full disk. The hard limit is lowered too, so it stays for
// the rest of the process. The film must then go on from memory, also after a seek.
TEST_F(Ahead, AFullDiskEndsTheReadingAheadAndNotTheFilm) {
  std::signal(SIGXFSZ, SIG_IGN);
  const rlimit full{MiB / 4, MiB / 4};
  ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &full), 0);
  EXPECT_TRUE(store(filmUrl(1), 0, 5 * MiB));
  EXPECT_EQ(storedOf(1), MiB / 4);

  play(filmUrl());
  ASSERT_TRUE(runs());
  EXPECT_TRUE(waitUntil([&] { return isSaved; }));
  EXPECT_EQ(read("cache-on-disk"), "no");
  playback->seekTo(170);
  EXPECT_TRUE(waitUntil([&] { return playback->position() > 171; }));
  EXPECT_THAT(events("play_retry"), IsEmpty());
}
#endif

TEST_F(Ahead, TimeShiftLeavesTheDiskAtItsBudgetAndPlaysOn) {
  // Set before the channel starts, and with so little to spare that the budget is used up within
  // the test.
  ReadAhead::pretendFree(3 * GiB / 2 + 100'000);
  Store::get().settings().set(setting::liveTimeshift, true);
  play(peers.liveUrl(0, "ts", account), MediaKind::live);
  EXPECT_EQ(read("cache-on-disk"), "yes");
  ASSERT_TRUE(runs());
  ASSERT_TRUE(soon([&] { return read("cache-on-disk") == u"no"; }));

  const auto written = [&] {
    return json::parse(read("demuxer-cache-state"))->at("file-cache-bytes");
  };
  const auto playsOn = [&] {
    // The position is copied when the helper is called, so each call asks for more than one new
    // second of playing.
    return waitUntil([&, from = playback->position()] { return playback->position() > from + 1; });
  };
  ASSERT_TRUE(playsOn());
  const Json atTheBudget = written();
  ASSERT_TRUE(playsOn());
  EXPECT_EQ(written(), atTheBudget);
}

/// What ffmpeg makes of these arguments.
QByteArray transportStream(const QString& arguments) {
  const QString file = Paths::data("made.ts");
  QProcess ffmpeg;
  // The arguments are split at each space, so none of them may contain one.
  ffmpeg.start("ffmpeg", QStringList{"-v", "error"} << arguments.split(u' ') << file);
  EXPECT_TRUE(waitUntil([&] { return ffmpeg.state() == QProcess::NotRunning; }, 120s));
  return Files::read(file).valueOr({});
}

/// A channel at a steady 100 kB/s with a key frame every two seconds, whose second sound track
/// begins after eight. It is joined between two key frames.
QByteArray roughChannel() {
  // 800 kbit/s are 100,000 bytes a second, and 800 packets of 188 bytes are 150,400 bytes, so the
  // first second and a half is cut off. With 50 pictures between key frames at 25 a second, that
  // falls between the key frames at 0 and 2 seconds. Cutting at whole packets keeps the stream in
  // step.
  return transportStream(
             "-f lavfi -i testsrc2=s=160x90:r=25 -f lavfi -i sine -itsoffset 8 "
             "-f lavfi -i sine -map 0 -map 1 -map 2 -t 90 -c:v libx264 -preset veryfast "
             "-g 50 -sc_threshold 0 -c:a:0 mp2 -b:a 64k -c:a:1 ac3 -muxrate 800k")
      .mid(800 * 188);
}

// 150,000 bytes are a second and a half of the channel. It must open on them, without waiting for
// the track that begins at 8 seconds, and then play a little slower than normal to build its
// reserve. When the rest arrives, the speed has to return to exactly 1.
TEST_F(Ahead, AChannelStartsBeforeItsLateTrackAndGathersItsReserveWhileItPlays) {
  const QString url = peers.serve("/rough.ts", roughChannel(), "video/mp2t");
  peers.setFault("/rough", {.stallAfter = 150'000, .ignoreRange = true, .noLength = true});
  play(url, MediaKind::live);
  ASSERT_TRUE(waitUntil([&] { return playback->isOpened(); })) << "on a second and a half";
  ASSERT_TRUE(waitUntil([&] { return read("speed").toDouble() < 1; }));
  EXPECT_LT(pauseWait(), 0.5);

  peers.clearFaults();
  EXPECT_TRUE(waitUntil([&] { return read("speed").toDouble() == 1; }));
  Clock::advance(30s);
  EXPECT_EQ(pauseWait(), 4);
}

TEST_F(Ahead, AChannelsLateTrackIsListedAndPlays) {
  const QString url = peers.serve("/rough.ts", roughChannel(), "video/mp2t");
  // It must go on coming: of a track that nobody has chosen, the engine keeps nothing.
  peers.setFault("/rough", {.bytesPerSecond = 150'000, .ignoreRange = true, .noLength = true});
  play(url, MediaKind::live);
  ASSERT_TRUE(waitUntil(
      [&] { return playback->engine()->tracks().of(EngineTrack::Type::Audio).size() == 2; }));
  playback->engine()->selectTrack(EngineTrack::Type::Audio, "2");
  EXPECT_TRUE(waitUntil(
      [&] { return read("audio-codec-name") == u"ac3" && read("audio-pts").toDouble() > 7; }));
}

// The picture is only 32 wide but 2160 high, so its height alone has to count as large. The size
// is known once the stream is open, hence the two "play" events: it is opened again with 0
// threads, by which the decoder picks the number itself.
TEST_F(Ahead, AChannelWhosePictureTurnsOutLargeGetsAllDecoderThreads) {
  const auto tall =
      transportStream("-f lavfi -i color=s=32x2160 -t 20 -c:v libx264 -preset ultrafast");
  play(peers.serve("/tall.ts", tall, "video/mp2t"), MediaKind::live);
  EXPECT_NE(read("vd-lavc-threads"), "0");
  ASSERT_TRUE(waitUntil([&] { return read("vd-lavc-threads") == u"0"; }));
  ASSERT_TRUE(runs());
  EXPECT_EQ(events("play").size(), 2U);
}

TEST_F(Ahead, TheMachineIsProfiledOnce) {
  ASSERT_TRUE(DeviceTuner::isDue());
  wait(DeviceTuner::run());
  EXPECT_FALSE(DeviceTuner::isDue());
  EXPECT_THAT(events("device_tuned"), ElementsAre(HasSubstr("-1")));
}

} // namespace
