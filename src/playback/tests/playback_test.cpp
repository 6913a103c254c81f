/*
 * Runs whole playbacks on the real engine against simulated providers and checks what a viewer
 * would notice: the position, the sentence on the error screen, the sound, the saved progress. A
 * test subscribes to an account, gives the provider a fault or a habit, starts a film, channel or
 * replay, and then changes the conditions while it runs. Waits come in two kinds: waitUntil in
 * real time, for what depends on data arriving, and hurryUntil with a hurried clock, for time-outs
 * and pauses. Results are read from the playback, from the engine's properties, from the journal's
 * events and from the requests that the provider counted.
 */
#include "playback/playback.h"

#include "base/app_shutdown.h"
#include "base/files.h"
#include "base/http.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "peers/rival.h"
#include "playback/engine/mpv_log.h"
#include "playback/engine/sound_return.h"
#include "playback/opening/stream_candidates.h"
#include "playback/recovery/network_wait.h"
#include "playback/tests/fixture.h"
#include "relay/read_ahead.h"
#include "sources/testing/peer_sources.h"
#include "store/playback_presence.h"
#include "ui/testing/test_window.h"
#include "ui/texts/i18n.h"
#include "ui/theme/perf.h"

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QScopedValueRollback>
#include <QSslKey>
#include <QSslServer>
#include <QTemporaryDir>

namespace {

// Both helpers take their parameter by value: it is kept in the coroutine's frame, so the caller's
// variable may be gone when the answer is awaited.
QCoro::Task<bool> saying(bool answer) { co_return answer; }
QCoro::Task<QString> resolvedTo(QString address) { co_return address; }

// Begins with the source "home" on an account without special limits. A test that needs another
// one calls subscribe() first, since the addresses of film() and channel() are made for the
// account of the last call.
struct PlaybackTest : EngineTest {
  PlaybackTest() {
    I18n::setLang(AppLang::en);
    subscribe("home", Account::Good);
  }

  void TearDown() override {
    // The playback ends before the base class waits for the players to drain, as its engine is one
    // of them.
    playback.reset();
    EngineTest::TearDown();
  }

  Source subscribe(const QString& id, Account to) {
    account = to;
    const auto panel = peers.panel(to);
    const Source source{
        .id = id, .name = id, .url = panel.url, .user = panel.user, .pass = panel.password};
    Store::get().sources().add(source);
    return source;
  }

  // The id "film" is what savedPosition() looks up in the history, so requests that replace it are
  // not seen there.
  PlayRequest film(int startSeconds = 0) const {
    return {.title = "The Pass",
            .url = peers.filmUrl(0, "mkv", account),
            .item = MediaItem{.kind = MediaKind::vod, .id = "film", .name = "The Pass"},
            .startSeconds = startSeconds};
  }

  PlayRequest channel(int index = 0) const {
    return {.title = "News",
            .url = peers.liveUrl(index, "ts", account),
            .item = MediaItem{.kind = MediaKind::live, .id = QString::number(index)}};
  }

  void start(const PlayRequest& request) {
    // A second start() ends the playback before it, without the care of a zap. The notices are not
    // cleared: they add up over all playbacks of a test.
    playback.emplace(request);
    QObject::connect(&*playback, &Playback::notice, [this](const QString& it) { notices << it; });
    playback->start();
  }

  // Hides the free function of the same name in order to pass the engine, so a playback must exist
  // when it is called.
  bool hurryUntil(const std::function<bool()>& condition) {
    return ::hurryUntil(condition, playback->engine());
  }
  void hurryFor(Millis span) {
    const auto end = Clock::steady() + span;
    EXPECT_TRUE(hurryUntil([&] { return Clock::steady() >= end; }));
  }
  // In real time, because a hurried clock could run into time-outs while the stream is still
  // arriving.
  bool runs() {
    return waitUntil([this] { return playback->isOpened() && !playback->isBuffering(); });
  }
  // Hurried, so that the pauses between tries and the time-outs, which may add up to more than a
  // minute, pass quickly.
  bool fails() {
    return hurryUntil([this] { return playback->hasFailed(); });
  }
  // Waits for the position before asking runs(): right after the seek the playback may still look
  // as if it ran, at the old place.
  [[nodiscard]] bool reaches(double position) {
    playback->seekTo(position);
    return waitUntil([&] { return std::abs(playback->position() - position) < 3; }) && runs();
  }
  QString engineValue(const QString& name) { return wait(playback->engine()->read(name)); }
  bool isAudible() {
    return hurryUntil([this] { return engineValue("volume").toDouble() == 100; });
  }
  // Gives -1 where the history has no entry, which a film at its very beginning could not be told
  // from with 0.
  static qint64 savedPosition() {
    const auto entry = Store::get().history().resumeFor("film");
    return entry ? entry->positionSeconds : -1;
  }
  void setVisible(bool visible) { playback->visibility().setSectionActive(visible); }

  /// Begins a programme that has run for 150 seconds, and goes on with what is sent meanwhile.
  void playOverTheSeam(const Source& source, const EpgProgram& program) {
    // Kept for secondOnScreen(), which measures from the programme's start.
    began = program.start;
    const MediaItem archived{.kind = MediaKind::live,
                             .id = QString::number(peers.household().channels[0].id),
                             .hasArchive = true};
    Clock::set(began.addSecs(150));
    start(wait(replayRequestFor(source, archived, program)));
    // Second 148 in the cache shows that nearly all of the 150 seconds sent so far has arrived.
    // From 145 the playback soon reaches that end, and the clock is then set to 250, so there is
    // more to fetch. Passing 152 proves that it has crossed from one stream into the next. A
    // failed ASSERT leaves just this helper, not the test that called it.
    ASSERT_TRUE(runs() && holds(148) && reaches(145));
    EXPECT_EQ(playback->duration(), began.secsTo(program.end));
    Clock::set(began.addSecs(250));
    ASSERT_TRUE(waitUntil([&] { return playback->position() > 152 && runs(); }));
    EXPECT_NEAR(secondOnScreen(), playback->position(), 2);
  }
  bool holds(double seconds) {
    return waitUntil([&] { return engineValue("demuxer-cache-time").toDouble() > seconds; });
  }
  /// The timestamps of a broadcast tell its time, and begin anew after 33 bits.
  double secondOnScreen() {
    const double shown =
        engineValue("demuxer-start-time").toDouble() + engineValue("time-pos").toDouble();
    // 2^33 ticks at 90,000 a second are about 95,444 seconds. The remainder takes the nearest
    // multiple of that away, so the result is right after any number of new beginnings, as long as
    // it is within half of that span.
    return std::remainder(shown - double(began.toSecsSinceEpoch()), double(1LL << 33) / 90'000);
  }

  Account account = Account::Good;
  std::optional<Playback> playback;
  QDateTime began; ///< the programme that is replayed
  QStringList notices;
};

// The sound starts at 0 and rises, so that the jump to second 40 is not heard. Nothing is saved at
// the start, as it would only repeat what was known. From 40 to 70 is enough for the regular save,
// and closing then saves the exact second.
TEST_F(PlaybackTest, AFilmResumesFadesInAndIsSavedAtItsClose) {
  start(film(40));
  EXPECT_EQ(engineValue("volume").toDouble(), 0);
  ASSERT_TRUE(runs());
  EXPECT_NEAR(playback->position(), 40, 3);
  EXPECT_NEAR(playback->duration(), Peers::filmSeconds, 1);
  EXPECT_TRUE(isAudible());
  EXPECT_EQ(savedPosition(), -1);
  EXPECT_EQ(PlaybackPresence::get().openPlayers(), 1);

  ASSERT_TRUE(reaches(70));
  EXPECT_GE(savedPosition(), 69) << "the save of each minute";
  ASSERT_TRUE(reaches(90));
  const int second = playback->second();
  SourceList& sources = Store::get().sources();
  const QString source = sources.currentId();
  // Another source comes in before the close. The progress must still go to the one that the film
  // began under, which is selected again in order to read it.
  sources.add({.id = "another"});
  playback->close();
  sources.select(source);
  EXPECT_EQ(savedPosition(), second) << "whichever source is current by then";
  EXPECT_EQ(PlaybackPresence::get().openPlayers(), 0);
  EXPECT_TRUE(waitUntil([&] { return peers.openStreams() == 0; }));
  EXPECT_EQ(events("ttff").size(), 1U);
}

// Second 500 is past the end, and opening there would finish the film at once. It has to be moved
// back to the last ten seconds. Once finished, the play button starts from the beginning, as there
// is nothing left at the place where it stands.
TEST_F(PlaybackTest, AStartBeyondTheEndPlaysTheLastSecondsAndPlayThenBeginsAnew) {
  start(film(500));
  bool finished = false;
  QObject::connect(&*playback, &Playback::finished, [&] { finished = true; });
  ASSERT_TRUE(waitUntil([&] { return playback->second() == Peers::filmSeconds - 9; }));
  EXPECT_FALSE(finished);
  playback->seekTo(Peers::filmSeconds - 1);
  EXPECT_TRUE(waitUntil([&] { return finished && !playback->isTransportPlaying(); }));
  EXPECT_FALSE(playback->hasFailed());
  playback->togglePlay();
  EXPECT_TRUE(waitUntil([&] { return playback->second() == 1; }));
}

// The first jump, to 40, is still being opened when the seek to 100 comes. The position is looked
// at three seconds later, so that a late jump back to 40 would show.
TEST_F(PlaybackTest, ASeekDuringTheOpenMovesItsStart) {
  start(film(40));
  playback->seekTo(100);
  ASSERT_TRUE(runs());
  hurryFor(3s);
  EXPECT_NEAR(playback->position(), 101, 4);
}

// The position says 70 from the seek alone. Saved, it would offer to resume a film of which nobody
// has seen a picture.
TEST_F(PlaybackTest, ASeekInAFilmThatNeverPlayedIsNoProgress) {
  peers.setFault("/movie/", {.silent = true});
  start(film());
  playback->seekTo(70);
  playback->close();
  EXPECT_FALSE(Store::get().history().resumeFor("film"));
}

// The saved place must follow the viewer backwards as well: with 120 reached and a jump to 30, it
// has to fall below 60 instead of keeping the highest value.
TEST_F(PlaybackTest, ProgressIsStillSavedAfterGoingBack) {
  const auto saved = [] {
    return Store::get().history().resumeFor("film").value().positionSeconds;
  };
  start(film(120));
  ASSERT_TRUE(runs());
  ASSERT_TRUE(waitUntil([&] { return playback->second() >= 120; }));
  playback->seekTo(30);
  EXPECT_TRUE(waitUntil([&] { return saved() < 60; }));
}

// The name has the year without brackets and the record names it too. The title in the history
// gets it in brackets, which keeps it apart from the rest of the name.
TEST_F(PlaybackTest, TheHistoryKeepsAFilmsYear) {
  PlayRequest request = film(40);
  request.item->name = "Dune 2021 4K";
  request.item->raw = Json{{"year", "2021"}};
  start(request);
  ASSERT_TRUE(runs());
  playback->close();
  EXPECT_EQ(Store::get().history().resumeFor("film")->title, "Dune (2021) 4K");
}

// Hiding the player makes it save, and by then the skipped credits count as the end. The same
// playback then goes back to 80, and that has to take the finish away again.
TEST_F(PlaybackTest, WhoSkipsTheCreditsHasWatchedItUnlessTheyGoBack) {
  start(film(120));
  ASSERT_TRUE(runs());
  playback->skipCredits();
  setVisible(false);
  EXPECT_TRUE(Store::get().history().resumeFor("film")->isFinished());
  setVisible(true);
  ASSERT_TRUE(runs() && reaches(80));
  playback->close();
  EXPECT_NEAR(savedPosition(), 80, 3);
  EXPECT_FALSE(Store::get().history().hasFinished(film().item.value()));
}

// Unlike a finish within the same playback, one from an earlier evening is not undone by starting
// again: the place to resume is 40, and the film still counts as seen.
TEST_F(PlaybackTest, WhatWasSeenStaysSoWhenItPlaysOnceMore) {
  WatchHistory& history = Store::get().history();
  history.saveProgress({.id = "film", .positionSeconds = 100, .durationSeconds = 100});
  start(film(40));
  ASSERT_TRUE(runs());
  playback->close();
  EXPECT_NEAR(savedPosition(), 40, 3);
  EXPECT_TRUE(history.hasFinished(film().item.value()));
}

// Nothing is awaited between the two presses. The engine's answer to the first one arrives after
// the second and must not win.
TEST_F(PlaybackTest, APauseThatIsTakenBackAtOnceLeavesItPlaying) {
  start(film());
  ASSERT_TRUE(runs());
  playback->togglePlay();
  playback->togglePlay();
  EXPECT_TRUE(playback->isTransportPlaying());
}

// The variable has to be set before start(), as the engine picks its sound output when it is
// created. The next test's fixture sets it back. The first answer takes 2 seconds, and together
// with a sound device that cannot be opened this must not look like a failed opening.
TEST_F(PlaybackTest, ASlowOpenSurvivesAMissingSoundDevice) {
  qputenv("TAVLO_AUDIO_OUTPUT", "no-such-driver");
  // Put back when the test ends, also when an ASSERT leaves it early.
  const QScopedValueRollback<decltype(SoundReturn::findsDevice)> look(SoundReturn::findsDevice,
                                                                      [] { return saying(false); });
  peers.setFault("/movie/", {.delay = 2s, .times = 1});
  start(film());
  ASSERT_TRUE(hurryUntil([&] { return peers.count("/movie/") > 0; }));
  Clock::advance(2s);
  ASSERT_TRUE(waitUntil([&] { return playback->isOpened() || playback->hasFailed(); }));
  EXPECT_THAT(events("play_retry"), IsEmpty());
}

// Three seconds pass before the first picture. They belong to the opening, so none of the "stall"
// events, if there are any, may speak of rebuffering.
TEST_F(PlaybackTest, ASlowOpenIsNoRebuffering) {
  start(film(40));
  settle();
  Clock::advance(3s);
  ASSERT_TRUE(runs());
  hurryFor(1s);
  EXPECT_THAT(events("stall"), testing::Each(testing::Not(HasSubstr("rebuffer"))));
}

// The fault matches ".mkv" alone, so the same film as mp4 is served. The real 15 seconds given
// here are enough if the 404 is acted on when it arrives, and the second address must begin at 40
// like the first.
TEST_F(PlaybackTest, ADeadAddressFallsBackAndKeepsTheResumePoint) {
  peers.setFault(".mkv", {.status = 404});
  start(film(40));
  ASSERT_TRUE(waitUntil([&] { return playback->isOpened(); }, 15s)) << "waits for the time-out";
  EXPECT_NEAR(playback->position(), 40, 3);
  EXPECT_THAT(events("play_fallback"), ElementsAre(HasSubstr("mp4")));
}

// Only the exact path of the channel's .ts address fails. The form that worked is stored under the
// server's address, so that its other channels try it first. The two attempts count as one visit
// in the list of recent channels.
TEST_F(PlaybackTest, ALiveFallBackIsLearnedForItsServer) {
  peers.setFault(QUrl(channel().url).path(), {.status = 404});
  start(channel());
  ASSERT_TRUE(runs());
  EXPECT_EQ(Store::get().settings().get(setting::liveFormat.of(peers.address())), "m3u8");
  EXPECT_EQ(Store::get().channels().recent().size(), 1);
  EXPECT_EQ(playback->duration(), 0);
}

// This panel serves its channels without "/live" and without an ending. That form is found by
// falling back and then remembered for the server.
TEST_F(PlaybackTest, AChannelPlaysWhereverItsPanelHasIt) {
  peers.setPanelHabits({.hasBareChannels = true});
  start(channel());
  ASSERT_TRUE(runs());
  EXPECT_EQ(Store::get().settings().get(setting::liveFormat.of(peers.address())), "bare");
  EXPECT_THAT(events("play_fallback"), ElementsAre(HasSubstr("bare")));
  // Should the panel change its mind, the other forms are still known.
  EXPECT_EQ(candidatesFor(peers.liveUrl().remove("/live").remove(".ts")).size(), 3);
}

// With a 404 on all forms of the address, the error screen explains it in words and shows no raw
// message. A retry must still know the resume point and bring the sound back up.
TEST_F(PlaybackTest, ADeletedFilmSaysSoWithoutItsAddressAndCanBeRetried) {
  peers.setFault("/movie/", {.status = 404});
  start(film(40));
  ASSERT_TRUE(waitUntil([&] { return playback->hasFailed(); }));
  EXPECT_EQ(playback->trouble()->title(), "This file is gone from your provider");
  EXPECT_EQ(playback->trouble()->lastError(), "") << "the sentence says more";
  EXPECT_THAT(events("play_fail"), ElementsAre(HasSubstr("http404")));
  // The look at what the server sent is written after the failure, so it is waited for before the
  // journal is searched for the password.
  EXPECT_TRUE(waitUntil([] { return AppLog::dump(20).contains("[sniff]"); }));
  EXPECT_FALSE(AppLog::dump(600).contains(peers.panel().password));

  peers.clearFaults();
  playback->retry();
  ASSERT_TRUE(runs());
  EXPECT_NEAR(playback->position(), 40, 3);
  EXPECT_TRUE(isAudible());
}

// Two time-outs lead to a retry and the third try ends on the error, which takes at least 66
// seconds by the hurried clock. Then the server answers again. The engine must have been stopped
// by that time, or the film would start beneath the error screen.
TEST_F(PlaybackTest, ASilentServerEndsOnTheErrorAndALateAnswerPlaysNothing) {
  peers.setFault("/movie/", {.silent = true});
  const auto began = Clock::steady();
  start(film());
  ASSERT_TRUE(fails());
  EXPECT_GE(Clock::steady() - began, 66s);
  EXPECT_EQ(playback->trouble()->title(), "Can't play this stream");
  EXPECT_THAT(events("play_retry"), ElementsAre(HasSubstr("timeout"), HasSubstr("timeout")));

  peers.clearFaults();
  EXPECT_TRUE(waitUntil([&] { return engineValue("idle-active") == "yes"; }));
  EXPECT_FALSE(playback->isOpened());
}

// While paused, nobody is waiting, so 15 seconds pass without a retry. With play the time-out must
// run again, or a silent server would never lead to an error.
TEST_F(PlaybackTest, AnOpenDoesNotTimeOutWhilePausedButAfterPlay) {
  peers.setFault("/live/", {.silent = true});
  start(channel());
  playback->setPlaying(false);
  hurryFor(15s);
  EXPECT_THAT(events("play_retry"), IsEmpty());
  playback->setPlaying(true);
  EXPECT_TRUE(fails());
}

TEST_F(PlaybackTest, EmptyRepliesWaitOnceForTheProvidersSlot) {
  peers.setFault("/movie/", {.body = QByteArray(4096, 'x'), .cutAfter = 0});
  start(film());
  // The engine's own tries come in real time, so its log is written here.
  QTimer engineTries;
  // The line is sent only while the engine is buffering, as it would come from a try that got
  // nothing.
  engineTries.callOnTimeout([&] {
    if (playback->engine()->isBuffering())
      emit playback->engine()->logged(
          {"ffmpeg", "error", "http: Stream ends prematurely at 0, should be 4096"});
  });
  engineTries.start(50ms);
  ASSERT_TRUE(fails());
  EXPECT_EQ(playback->trouble()->title(), "Your provider is not sending this file");
  // Among the five retries exactly one may be the long wait for the provider's slot. Repeated, it
  // would keep the viewer from the error for minutes.
  EXPECT_THAT(events("play_retry"), testing::Contains(HasSubstr("slot_wait")).Times(1));
  EXPECT_EQ(events("play_retry").size(), 5U);
}

// The count of used connections is shown while the opening is still being tried and disappears
// with the error, whose title says the same. After the channel has played, the earlier refusal is
// no longer the reason: the later 404 has to be reported as a channel that is off the air.
TEST_F(PlaybackTest, ATakenLineIsTheCauseOnlyUntilSomethingHasPlayed) {
  subscribe("single", Account::OneConnection);
  peers.occupyLine();
  start(channel());
  ASSERT_TRUE(
      waitUntil([&] { return playback->connectionsFullText().contains("1/1 connection)"); }));
  ASSERT_TRUE(fails());
  EXPECT_EQ(playback->trouble()->title(), "Subscription already in use");
  EXPECT_EQ(playback->connectionsFullText(), "");

  peers.freeLines();
  Clock::advance(2s);
  playback->retry();
  ASSERT_TRUE(runs());
  peers.setFault("/live/", {.status = 404});
  playback->retry();
  ASSERT_TRUE(fails());
  EXPECT_EQ(playback->trouble()->title(), "This channel is off the air");
}

// The film starts right after the channel has been ended, when the provider may still count its
// connection and send a short clip instead. The clip must not be taken for the film: the length
// has to be the film's, the position has to pass 41, and the clip's end must not finish it.
TEST_F(PlaybackTest, AClipThatRefusesIsNotTheFilm) {
  subscribe("single", Account::OneConnection);
  peers.setLineHabits(account, {.refusal = Refusal::Clip});
  start(channel());
  ASSERT_TRUE(runs());
  playback.reset();
  start(film(40));
  bool finished = false;
  QObject::connect(&*playback, &Playback::finished, [&] { finished = true; });
  ASSERT_TRUE(waitUntil([&] { return playback->position() > 41; }));
  EXPECT_NEAR(playback->duration(), Peers::filmSeconds, 1);
  EXPECT_FALSE(finished);
}

/// "Your subscription has ended", as a video in the title's place.
TEST_F(PlaybackTest, ANoticeIsNotTheTitleAndSaysWhatIsSo) {
  // The film is first played past 101, so the history knows its real length. A video of a
  // different length in its place can then be recognised, even where the panel tells nothing.
  const auto saved = [] { return Store::get().history().resumeFor("film"); };
  bool finished = false;
  // A refusal has to end on the error screen and never as finished, since a finish would mark the
  // title as seen and go on to the next one.
  const auto isRefused = [&](const PlayRequest& request, const char* why) {
    start(request);
    QObject::connect(&*playback, &Playback::finished, [&] { finished = true; });
    EXPECT_TRUE(waitUntil([&] { return playback->hasFailed() || finished; }, 60s));
    EXPECT_FALSE(finished);
    EXPECT_THAT(playback->trouble()->detail().toStdString(), HasSubstr(why));
  };
  start(film(100));
  ASSERT_TRUE(waitUntil([&] { return playback->position() > 101; }));
  playback.reset();
  const auto before = saved();
  ASSERT_TRUE(before);

  // A notice may be shorter than the resume point of 100 or nearly as long. In the third case the
  // panel does not say that the subscription has ended, so the sentence describes what was sent
  // and names no reason.
  const struct {
    Lapse lapse;
    const char* why;
  } cases[] = {{{.clipSeconds = 8}, "subscription has expired"},
               {{.clipSeconds = 90}, "subscription has expired"},
               {{.clipSeconds = 30, .isTold = false}, "sends a short message instead"}};
  for (const auto& [lapse, why] : cases) {
    peers.endSubscription(account, lapse);
    isRefused(film(100), why);
    // The resume point and the entry in the history must both be untouched, or the notice would
    // cost the viewer their place.
    EXPECT_EQ(playback->position(), 100);
    playback.reset();
    EXPECT_EQ(saved(), before) << lapse.clipSeconds;
  }
  // Nobody has seen this episode, so only the panel can tell. What it says of all episodes doesn't.
  peers.setFault("get_series_info", {.body = R"({"info":{"episode_run_time":"45"}})"});
  peers.endSubscription(account, {.clipSeconds = 30});
  PlayRequest episode = film();
  episode.url = peers.episodeUrl();
  episode.item = MediaItem{.kind = MediaKind::series, .id = "series_1", .name = "Pilot"};
  isRefused(episode, "subscription has expired");

  // The counterpart: with the subscription renewed, the same episode plays to its end although it
  // is much shorter than the 45 minutes that the panel claims.
  peers.renewSubscription(account);
  playback->retry();
  playback->tuning().setRate(8);
  EXPECT_TRUE(waitUntil([&] { return finished; })) << "a short episode that is none";
}

/// It says nothing of a title that nobody has seen.
TEST_F(PlaybackTest, APlaylistsNoticeIsToldByItsPanelOrByAnEarlierOne) {
  const Source list = sourceOf(peers.playlist());
  Store::get().sources().add(list);
  account = Account::Playlist;
  start(film());
  ASSERT_TRUE(waitUntil([&] { return playback->second() > 6; }));
  playback.reset();

  PlayRequest unseen = film();
  unseen.item->id = "unseen";
  // The order of the cases matters. In the first, the panel tells the reason. In the second, the
  // film has been seen, so its length gives the notice of 16 seconds away. The third title is
  // unknown and the panel silent, but another video of 16 seconds has just been found to be a
  // notice. The first case uses 17 so that it cannot teach that length.
  const struct {
    PlayRequest request;
    Lapse lapse;
    const char* why;
  } cases[] = {{unseen, {.clipSeconds = 17}, "subscription has expired"},
               {film(), {.clipSeconds = 16, .isTold = false}, "sends a short message instead"},
               {unseen, {.clipSeconds = 16, .isTold = false}, "sends a short message instead"}};
  for (const auto& [request, lapse, why] : cases) {
    peers.endSubscription(account, lapse);
    start(request);
    ASSERT_TRUE(waitUntil([&] { return playback->hasFailed(); }, 60s)) << why;
    EXPECT_THAT(playback->trouble()->detail().toStdString(), HasSubstr(why));
    playback.reset();
    EXPECT_FALSE(Store::get().history().resumeFor("unseen"));
  }
}

// The film is sent at 100,000 bytes a second, so it has not arrived completely when the
// subscription ends. The detail is read at the very moment the failure is shown: a general
// sentence that is corrected later would fail here.
TEST_F(PlaybackTest, ASubscriptionThatEndsMeanwhileIsTheCauseFromTheFirstWordOn) {
  peers.setFault("/movie/", {.bytesPerSecond = 100'000});
  for (const PlayRequest& request : {film(60), channel()}) {
    start(request);
    ASSERT_TRUE(runs());
    const double reached = playback->position();
    QString told;
    QObject::connect(&*playback, &Playback::failureShown,
                     [&] { told = playback->trouble()->detail(); });
    peers.endSubscription(account);
    EXPECT_TRUE(waitUntil([&] { return playback->hasFailed(); }, 90s));
    EXPECT_THAT(told.toStdString(), HasSubstr("subscription has expired"));
    peers.renewSubscription(account);
    playback->retry();
    EXPECT_TRUE(runs() && playback->position() >= reached);
  }
}

// The clock is frozen, so no time-out can help. The channel has to open again although the
// question to the panel stays unanswered.
TEST_F(PlaybackTest, AChannelThatWasCutGoesOnBeforeThePanelHasAnswered) {
  start(channel());
  ASSERT_TRUE(runs());
  peers.setFault("player_api.php", {.silent = true});
  Clock::freeze();
  peers.cutLiveStreams();
  EXPECT_TRUE(waitUntil([] { return !events("live_disconnect").empty(); })) << "the next open";
}

// For a while the panel says that the login is wrong and films get a 503. Taken at its word, that
// would end the playback with a false reason. The film is played at 8 times the speed so that it
// soon runs out of its 400,000 bytes, while the channel is cut directly.
TEST_F(PlaybackTest, WhileAPanelRestartsItTurnsEverybodyAwayAndEndsNothing) {
  for (const PlayRequest& request : {channel(), film()}) {
    SCOPED_TRACE(request.title);
    peers.setFault("/movie/", {.cutAfter = 400'000});
    start(request);
    ASSERT_TRUE(runs());
    peers.setFault("player_api.php", {.body = R"({"user_info":{"auth":0}})"});
    peers.setFault("/movie/", {.status = 503});
    const int asked = peers.count("player_api.php");
    playback->tuning().setRate(request.item->kind == MediaKind::live ? 1 : 8);
    peers.cutLiveStreams();
    // Waits until the panel has really been asked, as otherwise its wrong answer would not have
    // been tested.
    ASSERT_TRUE(waitUntil([&] { return peers.count("player_api.php") > asked; }));
    hurryFor(5s);
    peers.clearFaults();
    hurryFor(15s);
    EXPECT_TRUE(!playback->hasFailed() && runs());
  }
}

// The same answer from the panel as during a restart, but here the channel itself is refused with
// a 403. Both together mean that the login is no longer good. The detail may follow after the
// failure, hence the wait.
TEST_F(PlaybackTest, ALoginThatHoldsNoLongerIsTheCause) {
  peers.setFault("/live/", {.status = 403});
  peers.setFault("player_api.php", {.body = R"({"user_info":{"auth":0}})"});
  start(channel());
  ASSERT_TRUE(fails());
  EXPECT_TRUE(
      waitUntil([&] { return playback->trouble()->detail().contains("invalid credentials"); }));
}

// During the reconnect the playback is buffering, yet the button must show it as playing, since
// the viewer has not paused it. One second later there is exactly one new request, and the journal
// has one disconnect.
TEST_F(PlaybackTest, ACutChannelComesBack) {
  start(channel());
  ASSERT_TRUE(runs());
  peers.cutLiveStreams();
  ASSERT_TRUE(waitUntil([&] { return playback->isReconnecting(); }));
  EXPECT_TRUE(playback->isBuffering());
  EXPECT_TRUE(playback->isTransportPlaying());
  Clock::advance(1s);
  ASSERT_TRUE(waitUntil([&] { return !playback->isReconnecting(); }));
  EXPECT_TRUE(playback->isPlaying());
  EXPECT_EQ(peers.count("/live/"), 2);
  EXPECT_EQ(events("live_disconnect").size(), 1U);
}

// On this account the newest stream ends the one before, and the rival opens again each time it is
// cut. Two players that both reconnect would cut each other off for ever, so this one has to give
// way after at most two cuts. A retry by the viewer takes the line back and resumes at the place
// where the film stood.
TEST_F(PlaybackTest, AnotherScreenGetsTheLineUnlessTheViewerWantsItBack) {
  subscribe("single", Account::OneConnection);
  peers.setLineHabits(account, {.latestWins = true});
  peers.setFault("/movie/", {.bytesPerSecond = 60'000}); // else it is here before anybody asks
  for (const auto& request : {channel(), film(40)}) {
    SCOPED_TRACE(request.title);
    start(request);
    ASSERT_TRUE(runs());
    Rival rival(peers.liveUrl(1, "ts", account)); // whose rests are real
    // Not hurried: the rival's pauses are in real time, and a faster clock would change who comes
    // first.
    ASSERT_TRUE(waitUntil([&] { return playback->hasFailed(); }, 30s));
    EXPECT_LE(rival.cuts(), 2);
    EXPECT_EQ(playback->trouble()->title(), "Another screen has taken over");
    EXPECT_EQ(playback->trouble()->lastError(), "");

    rival.giveIn();
    const double stood = playback->position();
    playback->retry();
    ASSERT_TRUE(runs());
    if (!playback->isLive()) EXPECT_NEAR(playback->position(), stood, 3);
    playback.reset();
  }
}

// Regular closes look much like a rival. The film gets 6 seconds at 200,000 bytes, about 1.2 MB
// per connection, and so needs several. More than four requests without an error show that the
// closes are not held against it.
TEST_F(PlaybackTest, AServerThatClosesAtItsOwnPaceIsNoOtherScreen) {
  peers.setFault("player_api", {.status = 500}); // nobody tells of a free line
  const struct {
    PlayRequest request;
    QString path;
    Fault fault;
  } cases[]{{channel(), "/live/", {.closesAfter = 12s}},
            {film(), "/movie/", {.closesAfter = 6s, .bytesPerSecond = 200'000}}};
  for (const auto& [request, path, fault] : cases) {
    SCOPED_TRACE(request.title);
    peers.setFault(path, fault);
    start(request);
    ASSERT_TRUE(runs());
    EXPECT_TRUE(hurryUntil([&] { return peers.count(path) > 4 || playback->hasFailed(); }));
    EXPECT_FALSE(playback->hasFailed());
  }
}

// Five streams of 12 seconds each. The short time between the cuts must not add up to a failure,
// as the channel has played each time.
TEST_F(PlaybackTest, AChannelWhoseServerEndsItEveryFewSecondsGoesOn) {
  start(channel());
  for (int stream = 1; stream <= 5; ++stream) {
    ASSERT_TRUE(hurryUntil([&] { return peers.count("/live/") == stream; })) << stream;
    ASSERT_TRUE(runs()) << stream;
    hurryFor(12s);
    peers.cutLiveStreams();
  }
}

// In pieces there is no long stream that a rival could cut: each piece is a request of its own,
// and it is those that get refused. The list covers 1800 seconds and begins two hours ago, so all
// of it is there from the start.
TEST_F(PlaybackTest, AFilmInPiecesLeavesTheLineToAnotherScreenToo) {
  peers.setConnectionLimit(account, 1);
  peers.setLineHabits(account, {.latestWins = true});
  PlayRequest request = film();
  const auto& archived = peers.household().channels.first();
  request.url = peers.address() + u"/flussonic/%1/%2/index-%3-1800.m3u8"_qs.arg(
                                      Login::of(account).inPath(), QString::number(archived.id),
                                      QString::number(Clock::nowMs() / 1000 - 7200));
  start(request);
  ASSERT_TRUE(runs());
  Rival rival(peers.liveUrl(1, "ts", account), 1s);
  ASSERT_TRUE(waitUntil([&] { return playback->hasFailed(); }, 30s));
  EXPECT_LE(rival.cuts(), 2);
  EXPECT_EQ(playback->trouble()->title(), "Another screen has taken over");

  rival.giveIn();
  playback->retry();
  EXPECT_TRUE(runs());
}

// The stream stays open but sends nothing after 150,000 bytes. That must count as a disconnect
// within 25 seconds. The second fault matches the account's own path, so the new requests get a
// 503, and after three reconnects the channel fails.
TEST_F(PlaybackTest, ASilentProviderIsADisconnectAndAFailedReconnectLeadsToTheNext) {
  peers.setFault("/live/", {.stallAfter = 150'000});
  start(channel());
  ASSERT_TRUE(runs() && waitUntil([&] { return playback->isBuffering(); }));
  const Millis frozen = Clock::steady();
  peers.setFault(u"/live/"_qs + Login::of(account).user, {.status = 503});
  ASSERT_TRUE(hurryUntil([&] { return playback->isReconnecting(); }));
  EXPECT_LT(Clock::steady() - frozen, 25s);
  EXPECT_FALSE(playback->isSlowNoticeShown());

  ASSERT_TRUE(fails());
  EXPECT_EQ(events("live_reconnect").size(), 3U);
}

// Three ways for a stream to end when the network goes: a channel and a film that stop arriving,
// and a film that is cut. For 100 seconds all requests are hung up on. None of them may use up a
// try, so that the playback goes on when the network is back.
TEST_F(PlaybackTest, WhileTheNetworkIsAwayNoTryCounts) {
  bool isAway = true;
  const auto probe =
      std::exchange(NetworkWait::anyAnswers, [&](const auto&) { return saying(!isAway); });
  const std::pair<PlayRequest, Fault> cases[] = {{channel(), {.stallAfter = 100'000}},
                                                 {film(), {.stallAfter = 100'000}},
                                                 {film(), {.cutAfter = 100'000}}};
  for (const auto& [request, fault] : cases) {
    SCOPED_TRACE(request.title);
    isAway = true;
    peers.setFault("/", fault);
    start(request);
    ASSERT_TRUE(runs());
    // At 4 times the speed what has already arrived is soon used up. The normal speed comes back
    // before the wait, so that it plays no part in it.
    playback->tuning().setRate(4);
    ASSERT_TRUE(waitUntil([&] { return playback->isBuffering(); }));
    playback->tuning().setRate(1);
    peers.setFault(Login::of(account).user, {.hangUp = true});
    hurryFor(100s);
    EXPECT_TRUE(playback->isReconnecting());
    EXPECT_FALSE(playback->hasFailed());

    peers.clearFaults();
    isAway = false;
    EXPECT_TRUE(hurryUntil([&] { return playback->isOpened(); }) && runs());
  }
  // The probe put in above refers to a variable of this test, so it must not outlive it.
  NetworkWait::anyAnswers = probe;
}

// The network is reported as away, but a file on the disk does not need it. The error has to come
// within a minute instead of a wait that would never end.
TEST_F(PlaybackTest, ADamagedFileOnTheDiskWaitsForNoNetwork) {
  const auto probe =
      std::exchange(NetworkWait::anyAnswers, [](const auto&) { return saying(false); });
  PlayRequest request = film();
  request.localFile = Paths::data("damaged.mp4");
  ASSERT_TRUE(Files::writeAtomic(request.localFile, "not a film"));
  const Millis began = Clock::steady();
  start(request);
  EXPECT_TRUE(hurryUntil([&] { return playback->hasFailed(); }));
  EXPECT_LT(Clock::steady() - began, 1min);
  NetworkWait::anyAnswers = probe;
}

// First the opening fails with a 502 while the network is away, then the running film breaks off
// and gets a 404. Neither answer may be believed during an absence: both times the playback waits,
// shows no error and goes on near the place where it stood.
TEST_F(PlaybackTest, AnOpeningAndAFilmThatBrokeOffWaitForTheNetwork) {
  bool isAway = true;
  const auto probe =
      std::exchange(NetworkWait::anyAnswers, [&](const auto&) { return saying(!isAway); });
  peers.setFault("/movie/", {.status = 502});
  start(film());
  ASSERT_TRUE(hurryUntil([&] { return playback->isNetworkAway(); }));
  EXPECT_FALSE(playback->isSlowNoticeShown());

  isAway = false;
  peers.setFault("/movie/", {.cutAfter = 400'000});
  ASSERT_TRUE(runs());
  isAway = true;
  peers.setFault("/movie/", {.status = 404});
  playback->tuning().setRate(8);
  ASSERT_TRUE(waitUntil([&] { return playback->isNetworkAway(); }));
  EXPECT_FALSE(playback->hasFailed());
  const double stood = playback->position();

  isAway = false;
  peers.clearFaults();
  EXPECT_TRUE(runs());
  EXPECT_GT(playback->position(), stood - 1); // by whole seconds
  NetworkWait::anyAnswers = probe;
}

// A request sent during the absence is never answered, not even afterwards. When it times out the
// network is already back, and the failure must still be put down to the absence. The second half
// does the same with a seek in a film that has played.
TEST_F(PlaybackTest, AnAbsenceThatIsOverBeforeTheLastTryHasEndedCounts) {
  bool isAway = true;
  const auto probe =
      std::exchange(NetworkWait::anyAnswers, [&](const auto&) { return saying(!isAway); });
  peers.setFault("/movie/", {.silent = true});
  start(film());
  ASSERT_TRUE(hurryUntil([&] { return playback->isNetworkAway(); }));
  isAway = false; // and yet what was asked before is never answered
  ASSERT_TRUE(hurryUntil([&] { return !events("play_fail").empty(); }));
  peers.setFault("/movie/", {.stallAfter = 1'000'000}); // the rest is still to come
  ASSERT_TRUE(runs());

  isAway = true;
  peers.setFault("", {.silent = true}); // also where the redirect has led
  playback->seekTo(150);
  ASSERT_TRUE(hurryUntil([&] { return playback->isNetworkAway(); }));
  isAway = false;
  hurryFor(20s);
  peers.clearFaults();
  EXPECT_TRUE(runs());
  // The one request for ".avi" comes from the opening, which tries other endings. A film that has
  // played has shown that its address is right.
  EXPECT_EQ(peers.count(".avi"), 1) << "nothing is guessed for a film that has played";
  NetworkWait::anyAnswers = probe;
}

// Forty seconds of the slide must pass without a reconnect. When the sound stops as well, the
// channel has to be opened again although its stream goes on.
TEST_F(PlaybackTest, AChannelWhoseSoundStopsIsADisconnectAndOneWithASlideIsNot) {
  start(channel());
  ASSERT_TRUE(runs());
  peers.setProgramme(Programme::Slide);
  hurryFor(40s);
  EXPECT_FALSE(playback->isReconnecting() || playback->hasFailed());
  peers.setProgramme(Programme::Soundless);
  EXPECT_TRUE(hurryUntil([&] { return playback->isReconnecting(); }));
}

TEST_F(PlaybackTest, AChannelThatGathersItsReserveIsWaitedFor) {
  peers.setFault("/live/", {.stallAfter = 150'000});
  start(channel());
  ASSERT_TRUE(runs() && waitUntil([&] { return playback->isBuffering(); }));
  playback->engine()->set("cache-pause-wait", "60"); // as long as on a very slow line
  peers.clearFaults();
  // Not as fast as elsewhere: the channel sends once a second.
  const Millis end = Clock::steady() + 25s;
  // Each check of the condition moves the clock by 25 ms, a gentler hurry than hurryUntil. The
  // data still arrive in time, which shows that a long buffering is no disconnect as long as
  // something comes.
  EXPECT_TRUE(waitUntil([&] { return Clock::advance(25ms), Clock::steady() >= end; }));
  EXPECT_TRUE(playback->isBuffering());
  EXPECT_FALSE(playback->isReconnecting());
}

// The cover is stored as a video track with a single picture. Counted as video, it would make the
// song look like a film with a frozen picture.
TEST_F(PlaybackTest, ARadioStationHasSoundAloneEvenWithACover) {
  const QString song = Paths::data("song.mp3");
  QProcess mux;
  mux.start("ffmpeg", {"-v", "error", "-i", peers.episodeUrl(), "-map", "0:a:0", "-map", "0:v",
                       "-frames:v", "1", "-c:v", "mjpeg", "-disposition:v", "attached_pic", song});
  ASSERT_TRUE(waitUntil([&] { return mux.state() == QProcess::NotRunning; }, 60s));
  const QString covered = peers.serve("/song.mp3", Files::read(song).valueOr({}));
  for (const QString& url : {peers.radioUrl(), covered}) {
    auto radio = channel();
    radio.url = url;
    start(radio);
    ASSERT_TRUE(runs()) << url;
    EXPECT_TRUE(playback->engine()->isSoundOnly()) << url;
  }
}

TEST_F(PlaybackTest, InterlacedPicturesLoseTheirCombsAndOthersAreLeftAlone) {
  start(channel());
  ASSERT_TRUE(runs());
  EXPECT_EQ(engineValue("vf"), "");
  auto interlaced = channel(1);
  interlaced.url = peers.interlacedUrl();
  // An interlaced channel has 25 pictures of two fields each. The low mode makes one picture of
  // both, the high mode one of each field, hence 25 and 50 a second. The mode is set before
  // start(), so each round opens with its own.
  for (const auto& [mode, pictures] : {std::pair("low", 25), std::pair("high", 50)}) {
    Perf::applyMode(mode, false);
    start(interlaced);
    ASSERT_TRUE(runs());
    EXPECT_TRUE(waitUntil([&] {
      return engineValue("video-frame-info/interlaced") == "no" &&
             std::abs(engineValue("estimated-vf-fps").toDouble() - pictures) < 2;
    })) << mode;
  }
}

// The sound goes to a file in a folder that does not exist, so the output fails and the engine
// falls back to "null". The playback is created by hand here because the file's name has to be set
// before it starts.
TEST_F(PlaybackTest, TheSoundComesBackWithItsDevice) {
  qputenv("TAVLO_AUDIO_OUTPUT", "pcm");
  playback.emplace(film());
  playback->engine()->set("ao-pcm-file", Paths::data("away/sound.wav"));
  playback->start();
  ASSERT_TRUE(waitUntil([&] { return engineValue("current-ao") == "null"; }));
  ASSERT_TRUE(runs());
  QDir().mkpath(Paths::data("away"));
  int looks = 0;
  // The first two looks find no device, the third one does. After two the output must still be
  // "null", because trying to open it would interrupt the picture for nothing.
  const auto look = std::exchange(SoundReturn::findsDevice, [&] { return saying(++looks > 2); });
  EXPECT_TRUE(hurryUntil([&] { return looks == 2; }));
  EXPECT_EQ(engineValue("current-ao"), "null") << "the picture would stand for nothing";
  EXPECT_TRUE(hurryUntil([&] { return engineValue("current-ao") == "pcm"; }));
  SoundReturn::findsDevice = look;
}

#ifdef Q_OS_LINUX
TEST(SoundReturn, ADeviceIsWhatCanBeOpened) {
  const QTemporaryDir folder;
  qputenv("TAVLO_AUDIO_OUTPUT", "alsa");
  // The configuration always lists a converter with a description, which a mere list of names
  // would take for a device. It is the "default" entry of the second round that can be opened.
  const QByteArray converter = "pcm.rate { type null hint { show on description 'Converter' } }\n";
  for (const auto& [rest, opens] : {std::pair("", false), {"pcm.default { type null }", true}}) {
    const QString config = folder.filePath(opens ? "device.conf" : "none.conf");
    ASSERT_TRUE(Files::writeAtomic(config, converter + rest));
    qputenv("ALSA_CONFIG_PATH", config.toUtf8());
    EXPECT_EQ(wait(SoundReturn::findsDevice()), opens) << rest;
  }
}
#endif

TEST_F(PlaybackTest, TheCauseComesFromTheProvidersOwnAddress) {
  subscribe("single", Account::OneConnection);
  // An engine created earlier stays alive throughout, so the playback's engine is not the only one
  // whose messages could be heard.
  const auto olderEngine = EnginePlayer::create();
  peers.setFault("player_api", {.status = 500});
  peers.occupyLine();
  start(channel());
  ASSERT_TRUE(fails());
  EXPECT_EQ(peers.count(".m3u8"), 1);
  EXPECT_EQ(playback->trouble()->title(), "Your provider refused access");
}

// The limit of one is known and the recording has the line. So the channel must fail without a
// single request, as asking would endanger the recording. The lease has to be kept in a variable:
// the line is held as long as it lives.
TEST_F(PlaybackTest, ARecordingKeepsTheOnlyLineAndIsNamed) {
  const auto single = LineAccount::of(subscribe("single", Account::OneConnection));
  ProviderLines::get().noteLimit(single, 1);
  const auto lease =
      ProviderLines::get().request({single, LineUse::Recording, {}, "The Final"}, {});
  start(channel());
  ASSERT_TRUE(fails());
  EXPECT_TRUE(playback->trouble()->detail().contains("The Final"));
  EXPECT_EQ(peers.count("/live/"), 0);
}

// Here no limit is known, so the channel is asked for and refused. The panel gives an error and
// cannot explain it, which leaves the program's own recording as the likely cause to name.
TEST_F(PlaybackTest, ARecordingIsNamedWhenAProviderWithoutAKnownLimitRefuses) {
  const auto single = LineAccount::of(subscribe("single", Account::OneConnection));
  const auto lease =
      ProviderLines::get().request({single, LineUse::Recording, {}, "The Final"}, {});
  peers.setFault("player_api", {.status = 500});
  peers.occupyLine();
  start(channel());
  ASSERT_TRUE(fails());
  EXPECT_TRUE(playback->trouble()->detail().contains("The Final"));
}

// The channel runs first. The lease and the rival stream together act as a recording that begins
// later and, with the newest stream winning, takes the line away.
TEST_F(PlaybackTest, ARecordingIsNamedThatTookTheLine) {
  const auto single = LineAccount::of(subscribe("single", Account::OneConnection));
  peers.setLineHabits(account, {.latestWins = true});
  peers.setFault("player_api", {.status = 500});
  start(channel());
  ASSERT_TRUE(runs());
  const auto lease =
      ProviderLines::get().request({single, LineUse::Recording, {}, "The Final"}, {});
  const Rival recording(peers.liveUrl(1, "ts", account));
  ASSERT_TRUE(fails());
  EXPECT_TRUE(playback->trouble()->detail().contains("The Final"));
}

// The clock is frozen, and moving it 4 seconds ends the wait before the panel has answered. The
// result of that call is ignored. The answer still arrives in the background and has to be noted
// for the account.
TEST_F(PlaybackTest, APanelThatAnswersTooLateStillTeachesItsLimit) {
  const Source single = subscribe("single", Account::OneConnection);
  Clock::freeze();
  auto asking = ConnectionGuard::load(single);
  Clock::advance(4s);
  std::ignore = wait(std::move(asking));
  EXPECT_TRUE(waitUntil([account = LineAccount::of(single)] {
    return ProviderLines::get().limit(account) == LineLimit{LineLimit::Known, 1};
  }));
}

// A portal's link is made for one opening, so a used one cannot be opened again. The test goes
// through the ways to reopen: a retry, hiding and showing, a cut, and a change of channel. A few
// refusals are tolerated, because the former stream may still be counted, but no playback may
// fail.
TEST_F(PlaybackTest, OnAPortalEveryAttemptGetsANewLink) {
  const Source portal = sourceOf(peers.portal());
  Store::get().sources().add(portal);
  const auto channels = wait(Catalog(portal).streams(MediaKind::live, Audience::unrestricted()));
  const auto requestFor = [&](int index) {
    return wait(playRequestFor(portal, channels->at(index)));
  };
  start(requestFor(0));
  ASSERT_TRUE(runs());
  playback->retry();
  ASSERT_TRUE(runs());
  setVisible(false);
  ASSERT_TRUE(waitUntil([&] { return !playback->isAccepted(); }));
  setVisible(true);
  ASSERT_TRUE(waitUntil([&] { return playback->isAccepted(); }) && runs());
  peers.cutLiveStreams();
  ASSERT_TRUE(waitUntil([&] { return playback->isReconnecting(); }));
  ASSERT_TRUE(waitUntil([&] { return !playback->isReconnecting(); }) && runs());

  for (const int index : {1, 2}) {
    start(requestFor(index));
    ASSERT_TRUE(runs());
  }
  EXPECT_LE(peers.refusedStreams(Account::Portal), 6);
  EXPECT_THAT(events("play_fail"), IsEmpty());
}

TEST_F(PlaybackTest, AnAddressThatWasKeptIsRenewedWhereItIsRefused) {
  PlayRequest request = film(40);
  const QString today = std::exchange(request.url, peers.address() + "/former/token.mkv");
  request.isKept = true;
  // The lambda is no coroutine itself. It hands a copy of the address to one, so nothing refers to
  // the lambda after the call.
  request.renew = [today]() -> QCoro::Task<QString> { return resolvedTo(today); };
  start(request);
  ASSERT_TRUE(runs());
  EXPECT_NEAR(playback->position(), 40, 3);
  EXPECT_EQ(playback->request().url, today) << "which is what the history keeps";
}

// Fetching this playlist gives new tokens and ends the former addresses. A film that is simply
// gone must not cause a new fetch: the one counted is from reading the catalog.
TEST_F(PlaybackTest, WhereAPlaylistsAddressesHaveEndedTodaysPlay) {
  peers.setPlaylistHabits({.freshTokens = true});
  const Source playlist = sourceOf(peers.playlist());
  Store::get().sources().add(playlist);
  const Catalog catalog(playlist);
  const auto requestFor = [&](MediaKind kind) {
    const auto items = wait(catalog.streams(kind, Audience::unrestricted()));
    return wait(playRequestFor(playlist, items->first()));
  };
  const PlayRequest news = requestFor(MediaKind::live), film = requestFor(MediaKind::vod);
  peers.setFault("/movie/", {.status = 404});
  start(film);
  ASSERT_TRUE(fails());
  EXPECT_EQ(peers.count("get.php"), 1);
  EXPECT_EQ(playback->request().url, film.url) << "no list is fetched for what is gone";
  peers.clearFaults();
  EXPECT_TRUE(wait(Http::fetch({.url = playlist.url}))) << "by another device";
  peers.clearRequests();
  for (const PlayRequest& request : {news, film}) {
    start(request);
    ASSERT_TRUE(runs());
    EXPECT_NE(playback->request().url, request.url) << "the history and a party get today's";
  }
  // Both titles had an old address, but the list fetched for the first one serves the second as
  // well. A refusal that comes after that must not fetch it again either, so the count stays at
  // one.
  EXPECT_EQ(peers.count("get.php"), 1);

  peers.setFault("/live/", {.status = 403});
  start(news);
  ASSERT_TRUE(fails());
  EXPECT_EQ(playback->trouble()->title(), "Your provider refused access");
  EXPECT_EQ(peers.count("get.php"), 1);
}

// The list takes 40 seconds, but the error has to be shown within 20. When the list arrives later,
// the title must start by itself with its new address, from the one request already made.
TEST_F(PlaybackTest, AListThatTakesLongHoldsUpTheSentenceBrieflyAndPlaysTheTitleLater) {
  peers.setPlaylistHabits({.freshTokens = true});
  const Source playlist = sourceOf(peers.playlist());
  Store::get().sources().add(playlist);
  const auto channels = wait(Catalog(playlist).streams(MediaKind::live, Audience::unrestricted()));
  const PlayRequest news = wait(playRequestFor(playlist, channels->first()));
  EXPECT_TRUE(wait(Http::fetch({.url = playlist.url}))) << "by another device";
  peers.clearRequests();
  peers.setFault("get.php", {.delay = 40s});
  const Millis began = Clock::steady();
  start(news);
  ASSERT_TRUE(fails());
  EXPECT_LT(Clock::steady() - began, 20s);
  peers.clearFaults(); // the list comes
  EXPECT_TRUE(waitUntil([&] { return !playback->hasFailed() && playback->isOpened(); }));
  EXPECT_EQ(peers.count("get.php"), 1);
}

// The film begins at its former address without waiting for the list. When the list has come, the
// film moves to today's address at the same place, and the history gets that address too.
TEST_F(PlaybackTest, AFilmGoesOnAtOnceAndMovesWhenALaterListGivesItsAddressToAnother) {
  const Source playlist = sourceOf(peers.playlist());
  Store::get().sources().add(playlist);
  const MediaItem film =
      wait(Catalog(playlist).streams(MediaKind::vod, Audience::unrestricted()))->at(30);
  const QString former = wait(Catalog(playlist).playUrl(film));
  Store::get().history().saveProgress({.id = film.id,
                                       .title = film.name,
                                       .url = former,
                                       .positionSeconds = 40,
                                       .durationSeconds = Peers::filmSeconds,
                                       .sourceId = playlist.id});
  Catalog::forget(playlist.id); // the next evening
  peers.setPanelHabits({.hasNewIds = true});
  PlayRequest request = playRequestAt(former, playlist, film);
  request.startSeconds = 40;
  start(request);
  ASSERT_TRUE(runs());
  EXPECT_EQ(playback->request().url, former);

  playback->setPlaying(false);
  // The list arrives during a pause. Moving to the new address must not start the film against the
  // viewer's wish.
  EXPECT_TRUE(wait(Catalog(playlist).authenticate())); // a slow list comes
  EXPECT_FALSE(playback->isTransportPlaying()) << "the viewer has paused it";
  playback->setPlaying(true);
  ASSERT_TRUE(runs());
  const QString today = playback->request().url;
  EXPECT_EQ(today, wait(Catalog(playlist).playUrl(film)));
  EXPECT_NEAR(playback->position(), 40, 3);
  EXPECT_EQ(Store::get().history().resumeFor(film.id, playlist.id)->url, today);
}

// The stored id belongs to an address that no longer exists, so the film is found by its name. For
// the episode the second half of the id is the old one, and S1E2 in the name leads to the second
// of the series.
TEST_F(PlaybackTest, WhatWasBegunUnderOtherIdsOfAPlaylistIsFoundByItsName) {
  peers.setPlaylistHabits({.freshTokens = true});
  const Source playlist = sourceOf(peers.playlist());
  Store::get().sources().add(playlist);
  const Catalog catalog(playlist);
  const MediaItem film = wait(catalog.streams(MediaKind::vod, Audience::unrestricted()))->first();
  const MediaItem stored{.id = "m3u_00000000000001", .name = film.name}; // by a former address
  ASSERT_TRUE(wait(CatalogDb::replaceAll(playlist.id, MediaKind::vod, {}, {{stored, {stored}}})));
  const MediaItem begun{.id = stored.id, .name = film.displayTitle()};
  EXPECT_EQ(wait(playRequestFor(playlist, begun)).url, wait(catalog.playUrl(film)));

  const auto series = wait(catalog.streams(MediaKind::series, Audience::unrestricted()))->first();
  const Episode second = wait(catalog.seriesEpisodes(series.id))->at(1);
  const MediaItem episode{.kind = MediaKind::series,
                          .id = series.id + "_00000000000002",
                          .name = series.name + u" — S1E2 · "_qs + second.title};
  EXPECT_EQ(wait(playRequestFor(playlist, episode)).url, wait(catalog.episodePlayUrl(second)));
}

// This panel gives no numbers, so the name says S1E0 and would fit any episode. Only the id, made
// of series and episode, tells which one it is.
TEST_F(PlaybackTest, AnEpisodeThatWasKeptWithoutItsNumberPlays) {
  peers.setPanelHabits({.countsNoEpisodes = true});
  const Source& panel = *Store::get().sources().byId("home");
  const Catalog catalog(panel);
  const auto series = wait(catalog.streams(MediaKind::series, Audience::unrestricted()))->first();
  const Episode second = wait(catalog.seriesEpisodes(series.id))->at(1);
  const MediaItem episode{.kind = MediaKind::series,
                          .id = series.id + u'_' + second.id,
                          .name = series.name + u" — S1E0 · "_qs + second.title};
  EXPECT_EQ(wait(playRequestFor(panel, episode)).url, wait(catalog.episodePlayUrl(second)));
}

// The request is made from the id alone, so the command for the link has to come from the catalog.
// After the retry the film must be near 121 with a link of its own. The reasons reported with the
// seeks tell the viewer's jump from the program's.
TEST_F(PlaybackTest, AFilmOfAPortalResumesSeeksAndIsTriedAgain) {
  const Source portal = sourceOf(peers.portal());
  Store::get().sources().add(portal);
  const MediaItem film{.id = "film", .raw = Json{{"_stalker_cmd", "/media/100001.mpg"}}};
  ASSERT_TRUE(wait(CatalogDb::replaceAll(portal.id, MediaKind::vod, {}, {{film, {film}}})));
  auto request = wait(playRequestFor(portal, {.id = "film"})); // as it is in the history
  request.startSeconds = 40;
  start(request);
  QStringList seeks;
  QObject::connect(&*playback, &Playback::sought,
                   [&](double, const QString& why) { seeks << why; });
  ASSERT_TRUE(runs() && reaches(120));
  playback->retry();
  ASSERT_TRUE(runs());
  EXPECT_NEAR(playback->position(), 121, 4);
  EXPECT_THAT(seeks, testing::IsSupersetOf({"user", "resume"}));
}

// The server always sends from the first byte, and only 600,000 bytes, about 17 seconds of the
// film. Second 150 can therefore not be reached. The viewer is told so at each attempt, and the
// 150 saved before must survive although more than 6 seconds have played.
TEST_F(PlaybackTest, AServerWithoutRangesStartsOverSaysSoAndKeepsTheSavedPlace) {
  start(film(150));
  ASSERT_TRUE(runs());
  playback->close();
  const auto saved = savedPosition();
  ASSERT_GE(saved, 149);

  peers.setFault("/movie/", {.stallAfter = 600'000, .ignoreRange = true});
  start(film(int(saved)));
  ASSERT_TRUE(runs() && hurryUntil([&] { return !notices.isEmpty(); }));
  EXPECT_THAT(notices,
              ElementsAre("This server can't resume: playback starts from the beginning."));
  playback->retry();
  EXPECT_TRUE(hurryUntil([&] { return notices.size() == 2; }));
  playback->tuning().setRate(8);
  ASSERT_TRUE(waitUntil([&] { return playback->second() > 6; }));
  playback->close();
  EXPECT_EQ(savedPosition(), saved);
}

// Each connection ends after 600,000 bytes. More than six requests in a row must not be read as
// another screen taking the line, because each one brings the film further.
TEST_F(PlaybackTest, AServerThatSendsAFilmPieceByPieceIsNoRival) {
  peers.setFault("/movie/", {.cutAfter = 600'000});
  start(film());
  ASSERT_TRUE(runs());
  EXPECT_TRUE(hurryUntil([&] { return peers.count("/movie/") > 6; }));
  EXPECT_TRUE(reaches(150));
}

// 400,000 bytes are about 12 seconds of film. Asking again would start from the first byte, so
// there must be no second request by itself. The viewer's own retry does ask, and then waits until
// the reached place has arrived.
TEST_F(PlaybackTest, AFilmWithoutRangesThatBreaksOffDoesNotStartOver) {
  peers.setFault("/movie/", {.cutAfter = 400'000, .ignoreRange = true});
  start(film());
  ASSERT_TRUE(runs());
  playback->tuning().setRate(8);
  ASSERT_TRUE(waitUntil([&] { return playback->hasFailed(); }));
  EXPECT_EQ(playback->trouble()->title(), "Playback was cut short");
  EXPECT_THAT(playback->trouble()->detail().toStdString(), HasSubstr("from the beginning"));
  EXPECT_GT(playback->second(), 6);
  EXPECT_EQ(peers.count("/movie/"), 1);
  const int reached = playback->second();
  peers.setFault("/movie/", {.ignoreRange = true});
  playback->retry();
  ASSERT_TRUE(runs());
  EXPECT_TRUE(waitUntil([&] { return playback->second() >= reached; })) << "once that has arrived";
}

// The headers promise ranges, but the answer begins at the first byte all the same. Trusting them
// would continue the film with its beginning, so what has actually been sent has to decide.
TEST_F(PlaybackTest, AServerThatIgnoresTheRangesItAnnouncesIsLikeOneWithout) {
  peers.setFault("/movie/", {.cutAfter = 400'000, .ignoreRange = true, .promisesRanges = true});
  start(film());
  ASSERT_TRUE(runs());
  playback->tuning().setRate(8);
  ASSERT_TRUE(waitUntil([&] { return playback->hasFailed(); }));
  EXPECT_EQ(playback->trouble()->title(), "Playback was cut short");
  const int reached = playback->second();
  ASSERT_GT(reached, 5) << "where a film is resumed";
  playback->close();

  peers.setFault("/movie/", {.ignoreRange = true, .promisesRanges = true});
  // A fresh start at the reached second works the same way as the retry: the film arrives from the
  // beginning and plays from there once enough is here.
  start(film(reached));
  ASSERT_TRUE(runs());
  EXPECT_TRUE(waitUntil([&] { return playback->second() >= reached; })) << "once that has arrived";
}

// Ten pieces of a broadcast joined together, without a length in the file or in the answer. The
// close after the last byte must count as the end: one request, the signal that it has finished,
// and a finished entry in the history.
TEST_F(PlaybackTest, AFilmThatTellsNoLengthEndsAndIsFinished) {
  QByteArray film;
  for (int segment = 30; segment < 40; ++segment)
    film += wait(Http::fetch({.url = peers.liveUrl(0, "mpegts")
                                         .replace(".mpegts", u"-now-%1.mpegts"_qs.arg(segment))}))
                ->body;
  auto request = this->film();
  request.url = peers.serve("/endless.ts", film, "video/mp2t");
  // No mark ends the body but the connection's close, which looks like a cut.
  peers.setFault("/endless", {.cutAfter = film.size(), .ignoreRange = true, .noLength = true});
  start(request);
  bool finished = false;
  QObject::connect(&*playback, &Playback::finished, [&] { finished = true; });
  ASSERT_TRUE(runs());
  EXPECT_EQ(playback->duration(), 0);
  playback->tuning().setRate(4);
  ASSERT_TRUE(waitUntil([&] { return finished; }));
  EXPECT_EQ(peers.count("/endless"), 1);
  playback->close();
  EXPECT_TRUE(Store::get().history().resumeFor("film")->isFinished());
}

// The part of an mp4 that describes it stands at the end here, and without ranges it cannot be
// fetched first. As no picture was ever shown, the error must not speak of a playback that was cut
// short.
TEST_F(PlaybackTest, AFileThatCanNeverStartIsNotCutShort) {
  const QString file = Paths::data("late.mp4"); // its index comes last, and there are no ranges
  QProcess remux;
  remux.start("ffmpeg", {"-v", "error", "-i", peers.filmUrl(), "-t", "30", "-map", "0:v", "-c",
                         "copy", file});
  ASSERT_TRUE(waitUntil([&] { return remux.state() == QProcess::NotRunning; }, 60s));
  auto request = film();
  request.url = peers.serve("/late.mp4", Files::read(file).valueOr({}), "video/mp4");
  peers.setFault("/late", {.ignoreRange = true});
  start(request);
  ASSERT_TRUE(waitUntil([&] { return playback->hasFailed(); }));
  EXPECT_EQ(playback->trouble()->title(), "Can't play this stream");
}

// A second press during the opening is most likely a double click, so it changes nothing. A pause
// from another cause, such as casting, does hold: the film opens with a still picture.
TEST_F(PlaybackTest, ASecondPressOnWatchDoesNotPauseTheOpening) {
  start(film());
  playback->togglePlay();
  EXPECT_TRUE(playback->wantsPlaying());
  playback->setPlaying(false, "cast");
  EXPECT_TRUE(waitUntil([&] { return playback->isOpened(); })) << "it shows its first picture";
  EXPECT_FALSE(playback->isPlaying());
}

// The length is the programme's 1800 seconds, not that of the stream. After 300,000 bytes the
// stream closes far from that end, so it is an error and not a finish.
TEST_F(PlaybackTest, AReplayHasItsProgrammesLengthAndAnEarlyEndIsNoFinish) {
  const QDateTime began = Clock::now().addSecs(-7200);
  const MediaItem archived{.kind = MediaKind::live,
                           .id = QString::number(peers.household().channels[0].id),
                           .hasArchive = true};
  peers.setFault("/timeshift/", {.cutAfter = 300'000});
  start(wait(replayRequestFor(*Store::get().sources().current(), archived,
                              {.start = began, .end = began.addSecs(1800)})));
  ASSERT_TRUE(runs());
  EXPECT_EQ(playback->duration(), 1800);
  playback->tuning().setRate(4);
  ASSERT_TRUE(waitUntil([&] { return playback->hasFailed(); }));
  EXPECT_EQ(playback->trouble()->title(), "Playback was cut short");
}

TEST_F(PlaybackTest, AReplayIsAskedForAnewWhereItsStreamCannotGet) {
  const QDateTime began(QDate(2026, 3, 3), QTime(14, 20));
  const MediaItem archived{.kind = MediaKind::live,
                           .id = QString::number(peers.household().channels[0].id),
                           .hasArchive = true};
  // Slow enough that second 1502 has not arrived when it is asked for, which forces a new request.
  peers.setFault("/timeshift/", {.bytesPerSecond = 500'000});
  Clock::set(began.addSecs(7200));
  start(wait(replayRequestFor(*Store::get().sources().current(), archived,
                              {.start = began, .end = began.addSecs(1800)})));
  ASSERT_TRUE(runs());
  playback->seekTo(1502);
  EXPECT_TRUE(waitUntil([&] { return playback->isOpened() && playback->position() > 1502; }));
  // The archive is asked by the minute: 1502 lies in the minute that begins at 25 x 60 = 1500, and
  // the remaining 2 seconds are skipped in the stream.
  EXPECT_EQ(playback->engine()->begin(), 1500);

  // Now the programme has run for just 1510 seconds, so a jump to 1700 has to end shortly before
  // that.
  Clock::set(began.addSecs(1510));
  playback->seekTo(1700);
  EXPECT_TRUE(waitUntil([&] { return playback->isOpened() && playback->position() > 1481; }));
  EXPECT_LT(playback->position(), 1510) << "no more has been sent";

  playback->seekTo(100);
  // With the picture gone, the stream for second 100 is still being opened. The limit must hold in
  // this state too.
  ASSERT_TRUE(waitUntil([&] { return !playback->engine()->hasPicture(); }));
  playback->seekTo(1700);
  EXPECT_TRUE(waitUntil([&] { return playback->isOpened() && playback->position() > 1481; }));
  EXPECT_LT(playback->position(), 1510) << "nor while another place opens";
}

// This archive sends no faster than it was broadcast, so the 42 seconds before the wanted place
// would have to be waited for. The new stream is therefore asked to begin at second 42 itself.
TEST_F(PlaybackTest, AnArchiveAtTheSpeedOfTelevisionIsAskedForTheVerySecond) {
  peers.setArchiveHabits({.isPaced = true, .listsGrow = true});
  const Source playlist = sourceOf(peers.playlist());
  Store::get().sources().add(playlist);
  auto channels = *wait(Catalog(playlist).streams(MediaKind::live, Audience::unrestricted()));
  channels.removeIf([](const MediaItem& channel) { return !channel.hasArchive; });
  began = QDateTime(QDate(2026, 3, 3), QTime(14, 20));
  const EpgProgram program{.start = began, .end = began.addSecs(1800)};
  const auto replay = [&](int channel) {
    start(wait(replayRequestFor(playlist, channels[channel], program)));
    return runs();
  };

  Clock::set(began.addSecs(7200));
  ASSERT_TRUE(replay(0));
  playback->seekTo(42);
  ASSERT_TRUE(waitUntil([&] { return playback->position() > 42 && runs(); }));
  EXPECT_EQ(playback->engine()->begin(), 42);
  EXPECT_NEAR(secondOnScreen(), playback->position(), 2);
  bool finished = false;
  QObject::connect(&*playback, &Playback::finished, [&] { finished = true; });
  playback->seekTo(1795);
  EXPECT_TRUE(waitUntil([&] { return finished; }));

  ASSERT_TRUE(replay(4)); // whose address tells only minutes
  // The address cannot name second 42, and a new stream would start at 0 once more. Staying in the
  // open one is the quicker way, hence the single request.
  playback->seekTo(42);
  EXPECT_TRUE(waitUntil([&] { return playback->position() > 3; }));
  EXPECT_EQ(peers.count("/timeshift/"), 1) << "a new stream would begin anew";

  // After 600 of 1800 seconds the list of pieces is still growing. A player takes such a list for
  // a live one and would begin near its end, so the picture's own time is compared with the
  // position.
  Clock::set(began.addSecs(600));
  ASSERT_TRUE(replay(3)); // in pieces, whose list still grows
  EXPECT_NEAR(secondOnScreen(), playback->position(), 2);
}

TEST_F(PlaybackTest, AReplayOfARunningProgrammeGoesOnWithWhatWasSentMeanwhile) {
  const Source oneLine = subscribe("single", Account::OneConnection);
  const QDateTime start(QDate(2026, 3, 3), QTime(14, 20));
  playOverTheSeam(oneLine, {.start = start, .end = start.addSecs(1800)});
  // 14:20 and 150 seconds are 14:22:30, of which the address keeps 14-22. The panel's clock is an
  // hour ahead, so it is asked for 15-22, and once.
  EXPECT_EQ(peers.count(":15-22/"), 1) << "in the panel's time, and by its minutes";

  // Second 100 lies before the seam, in the part of the first stream, so going back has to open
  // that again and still show the right second.
  playback->seekTo(100);
  ASSERT_TRUE(waitUntil([&] { return playback->isOpened() && playback->position() < 110; }));
  EXPECT_NEAR(secondOnScreen(), playback->position(), 2);

  bool finished = false;
  QObject::connect(&*playback, &Playback::finished, [&] { finished = true; });
  // The cache counts from the start of its stream, so that start is subtracted from 248. After 245
  // what has been sent ends at 250. The replay then finishes as one that has caught up, without
  // any notice.
  ASSERT_TRUE(holds(248 - playback->engine()->begin()) && reaches(245));
  EXPECT_TRUE(waitUntil([&] { return finished; }));
  EXPECT_TRUE(playback->hasCaughtUp());
  EXPECT_THAT(notices, IsEmpty());
}

// A portal has no addresses for a part of a programme. Its new stream starts at the beginning
// again, and what has been seen must be skipped. The times come from the portal's own guide, since
// it finds the recording by its programme.
TEST_F(PlaybackTest, APortalGivesWholeProgrammesSoThatWhatWasSeenIsReadAgain) {
  const Source portal = sourceOf(peers.portal());
  Store::get().sources().add(portal);
  const qint64 afternoon = QDateTime(QDate(2026, 3, 3), QTime(14, 20)).toSecsSinceEpoch();
  const auto shown =
      DemoHousehold::programmes(peers.household().channels[0], afternoon, afternoon + 1).first();
  playOverTheSeam(portal, {.start = QDateTime::fromSecsSinceEpoch(shown.start),
                           .end = QDateTime::fromSecsSinceEpoch(shown.stop)});
}

// Of 1800 seconds 150 have been sent, so 1500 does not exist yet. The position has to end up late
// in what the stream holds, past 120, with no new opening.
TEST_F(PlaybackTest, APortalsReplayIsLedToTheEndOfWhatItsStreamHolds) {
  const Source portal = sourceOf(peers.portal());
  Store::get().sources().add(portal);
  began = QDateTime(QDate(2026, 3, 3), QTime(14, 20));
  Clock::set(began.addSecs(150));
  const MediaItem archived{.kind = MediaKind::live,
                           .id = QString::number(peers.household().channels[0].id),
                           .hasArchive = true};
  start(wait(replayRequestFor(portal, archived, {.start = began, .end = began.addSecs(1800)})));
  ASSERT_TRUE(runs() && holds(148));
  bool opensAnew = false;
  QObject::connect(&*playback, &Playback::candidateOpening, [&] { opensAnew = true; });
  playback->seekTo(1500);
  EXPECT_TRUE(waitUntil([&] { return playback->position() > 120; }));
  EXPECT_FALSE(opensAnew) << "that plays from the beginning";
}

// The address carries the login, so it may not be sent before the server's certificate has been
// accepted. The certificate is signed by itself, and whatever connection the server got must have
// delivered nothing readable.
TEST_F(PlaybackTest, AServerWithAnUntrustedCertificateGetsNoLogin) {
  const QString pem = Paths::data("self-signed.pem");
  ASSERT_EQ(
      QProcess::execute("openssl", QString("req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 "
                                           "-nodes -subj /CN=127.0.0.1")
                                           .split(' ')
                                       << "-keyout" << pem << "-out" << pem),
      0);
  QSslConfiguration identity = QSslConfiguration::defaultConfiguration();
  identity.setLocalCertificate(QSslCertificate(*Files::read(pem)));
  identity.setPrivateKey(QSslKey(*Files::read(pem), QSsl::Ec));
  // Concerns the server's side: it does not ask the player for a certificate.
  identity.setPeerVerifyMode(QSslSocket::VerifyNone);
  QSslServer server;
  server.setSslConfiguration(identity);
  ASSERT_TRUE(server.listen(QHostAddress::LocalHost));

  auto request = film();
  request.url = u"https://127.0.0.1:%1/movie/anna/secret/1.mkv"_qs.arg(server.serverPort());
  start(request);
  ASSERT_TRUE(waitUntil([&] { return playback->hasFailed(); }));
  EXPECT_EQ(playback->trouble()->title(), "Connection not secure");
  while (QTcpSocket* caller = server.nextPendingConnection()) EXPECT_EQ(caller->readAll(), "");

  Source source{.id = "new", .user = "anna", .pass = "secret"};
  source.url = u"https://127.0.0.1:%1"_qs.arg(server.serverPort());
  // All three kinds of source must stop at the certificate as well. They share one id, so what the
  // catalog keeps for it is dropped after each round.
  for (const SourceType type : {SourceType::xtream, SourceType::stalker, SourceType::m3u}) {
    source.type = type;
    EXPECT_EQ(wait(Catalog(source).testConnection()), Connection::Untrusted) << int(type);
    Catalog::forget(source.id);
  }
}

// The engine is paused behind the playback's back, as the viewer has pressed nothing. A channel
// must not stay like that, and it is resumed after a while.
TEST_F(PlaybackTest, AChannelThatTheEngineHoldsPausedIsResumed) {
  start(channel());
  ASSERT_TRUE(runs());
  playback->engine()->setPaused(true);
  ASSERT_TRUE(hurryUntil([] { return !events("live_pause_resume").empty(); }));
  EXPECT_TRUE(waitUntil([&] { return playback->isPlaying(); }));
}

// After 60,000 bytes, not two seconds of film, the stream hangs without closing. The notice of a
// slow source comes first, then a new connection that goes on where the film stood. Once it runs,
// the notice disappears and the next pause gathers 10 seconds.
TEST_F(PlaybackTest, AFilmThatStallsReconnectsWhereItStood) {
  peers.setFault("/movie/", {.stallAfter = 60'000});
  start(film());
  ASSERT_TRUE(runs());
  playback->tuning().setRate(8);
  ASSERT_TRUE(waitUntil([&] { return playback->isBuffering(); }));
  playback->tuning().setRate(1);
  ASSERT_TRUE(hurryUntil([&] { return playback->isSlowNoticeShown(); }));
  EXPECT_GE(playback->bufferProgress(), 0);
  const double stood = playback->position();

  // An empty fault for the account's own path lets new requests through, while the stream that
  // hangs stays as it is.
  peers.setFault("/movie/" + Login::of(account).user, {}); // new requests are served
  ASSERT_TRUE(hurryUntil([&] { return !events("vod_buffer_reconnect").empty(); }));
  ASSERT_TRUE(runs());
  EXPECT_NEAR(playback->position(), stood + 1, 2);
  EXPECT_TRUE(hurryUntil([&] { return !playback->isSlowNoticeShown(); }));
  EXPECT_EQ(engineValue("cache-pause-wait").toDouble(), 10);
}

// Three rounds, each with one stall and one 503. Added up, the refusals would end the film, so a
// minute of good playing has to clear them. The 61 seconds pass in about three real ones.
TEST_F(PlaybackTest, AFilmThatPlaysAgainHasForgottenItsRefusals) {
  peers.setFault("/movie/", {.stallAfter = 400'000});
  start(film());
  for (size_t refusals = 1; refusals <= 3; ++refusals) {
    ASSERT_TRUE(runs());
    // A reconnect is forgotten after a minute that begins with the next position. Played slowly,
    // what has arrived lasts for it.
    playback->tuning().setRate(0.25);
    const double from = playback->position();
    ASSERT_TRUE(waitUntil([&] { return playback->position() > from; }));
    hurryFor(61s);
    playback->tuning().setRate(8);
    ASSERT_TRUE(waitUntil([&] { return playback->isBuffering(); }));
    playback->tuning().setRate(1);
    peers.setFault(".mkv", {.status = 503, .times = 1});
    ASSERT_TRUE(hurryUntil([&] { return events("vod_buffer_reconnect").size() == refusals; }));
    ASSERT_TRUE(hurryUntil([&] { return playback->isOpened() || playback->hasFailed(); }));
    EXPECT_FALSE(playback->hasFailed());
  }
}

// The server gives 60,000 bytes as the whole file, so nothing is wrong with the transfer. That the
// end comes too early can be seen from the film's own length alone.
TEST_F(PlaybackTest, AFileThatEndsEarlyIsCutShortNotFinished) {
  auto request = film();
  const auto whole = wait(Http::fetch({.url = request.url}));
  ASSERT_TRUE(whole);
  request.url = peers.serve("/short.mkv", whole->body.first(60'000));
  start(request);
  playback->tuning().setRate(8);
  ASSERT_TRUE(waitUntil([&] { return playback->hasFailed(); }));
  EXPECT_EQ(playback->trouble()->title(), "Playback was cut short");
  EXPECT_THAT(events("play_end"), IsEmpty());
}

// A dialog on top leaves the film running, without a second opening. A full page or a hidden
// window stops the stream, which frees the provider's line, and the place is saved as soon as it
// is covered. Afterwards the film comes back there at full volume.
TEST_F(PlaybackTest, AScreenOnTopStopsTheStreamAndItComesBackWhereItWas) {
  TestWindow window;
  Page* page = window.openQml("Page {}");
  start(film());
  playback->visibility().watch(page);
  ASSERT_TRUE(runs() && reaches(50));
  window.openQml("Page { kind: Page.Dialog }")->close();
  EXPECT_EQ(events("play").size(), 1U);
  EXPECT_TRUE(playback->isOpened());

  Page* cover = window.openQml("Page {}");
  EXPECT_GE(savedPosition(), 49);
  ASSERT_TRUE(waitUntil([&] { return engineValue("idle-active") == "yes"; }));
  cover->close();
  ASSERT_TRUE(waitUntil([&] { return playback->isAccepted(); }) && runs());
  EXPECT_NEAR(playback->position(), 51, 4);
  EXPECT_EQ(engineValue("volume").toDouble(), 100);

  window.window().hide();
  EXPECT_TRUE(waitUntil([&] { return !playback->isAccepted(); }));
}

// Shown and hidden four times before anything has opened. The position is still 0 then, and
// resuming from it would lose the 100 that was asked for.
TEST_F(PlaybackTest, HiddenBeforeItsFirstPictureAFilmStillResumes) {
  start(film(100));
  for (const bool visible : {false, true, false, true}) setVisible(visible);
  ASSERT_TRUE(runs());
  EXPECT_NEAR(playback->position(), 100, 3);
}

// Becoming visible again normally reopens the stream. Under an error screen it must not, even
// though the channel would work by now: that is left to the viewer's retry.
TEST_F(PlaybackTest, AFailedTitleIsNotReopenedUnderItsErrorScreen) {
  peers.setFault("/live/", {.status = 404});
  start(channel());
  ASSERT_TRUE(fails());
  peers.clearFaults();
  setVisible(false);
  setVisible(true);
  settle();
  EXPECT_FALSE(playback->engine()->isPlaying());
  playback->retry();
  EXPECT_TRUE(runs());
}

// One connection means that the old stream has to be closed before the next one is asked for, so
// the stop is awaited first. The engine is then parked under the next channel's id, and the new
// playback picks it up instead of creating its own.
TEST_F(PlaybackTest, AZapTakesOverTheEngineOnASingleConnection) {
  subscribe("single", Account::OneConnection);
  Store::get().channels().setVolume({.kind = MediaKind::live, .id = "1"}, 140);
  start(channel(0));
  ASSERT_TRUE(runs());
  // A QPointer becomes null when the engine is deleted, so the comparison below cannot succeed by
  // a new engine at the same address.
  const QPointer engine = playback->engine();
  wait(asTask(playback->stopForReplacement()));
  playback->parkFor("1");
  start(channel(1));
  ASSERT_TRUE(runs());
  EXPECT_EQ(playback->engine(), engine);
  EXPECT_EQ(peers.refusedStreams(), 0);
  EXPECT_TRUE(hurryUntil([&] { return engineValue("volume").toDouble() == 140; }));

  playback->tuning().setAudioDelay(0.5);
  playback->parkFor("2");
  playback->close();
  EXPECT_FALSE(playerCarry().take("2")) << "the delay would follow to the next channel";
}

// The 70 seconds of the pause count, while the 20 after it do not, since the channel plays at its
// own pace again. That gives about 72 with the moments around it, with or without the disk. A
// retry opens the channel at its live edge, hence exactly 0.
TEST_F(PlaybackTest, PausesPutAChannelBehindUntilItIsReopened) {
  wait(ReadAhead::init());
  for (const bool timeshift : {true, false}) {
    Store::get().settings().set("live_timeshift", timeshift);
    start(channel());
    ASSERT_TRUE(runs());
    EXPECT_EQ(engineValue("cache-dir") == ReadAhead::folder(), timeshift);
    playback->setPlaying(false);
    ASSERT_TRUE(waitUntil([&] { return !playback->engine()->isPlaying(); }));
    Clock::advance(70s);
    playback->setPlaying(true);
    ASSERT_TRUE(waitUntil([&] { return playback->isPlaying(); }));
    Clock::advance(20s);
    EXPECT_NEAR(playback->behindLive() / 1s, 72, 5);
    playback->retry();
    EXPECT_EQ(playback->behindLive(), 0ms);
  }
}

// The program may exit only when the place has been saved and the engine has stopped. Both are
// looked at after the exit was called, so whatever came later would be missed.
TEST_F(PlaybackTest, TheProgramsCloseSavesAndStops) {
  start(film(40));
  ASSERT_TRUE(runs());
  bool exited = false;
  AppShutdown::close([] {}, [] { return delay(0ms); }, [&] { exited = true; });
  ASSERT_TRUE(waitUntil([&] { return exited; }));
  EXPECT_GE(savedPosition(), 39);
  EXPECT_EQ(engineValue("idle-active"), "yes");
}

// The film fails on the account of "home" alone, and the other source has one of the same name in
// its imported catalog. The rescue continues at 40 but leaves no entry under its own id, which
// would list the film twice.
TEST_F(PlaybackTest, AnotherSourceRescuesAFilmWithoutBookkeeping) {
  wait(CatalogImport::get().run(subscribe("other", Account::OneConnection), MediaKind::vod));
  // Called again so that film() makes its address for the first account, as subscribing to the
  // other one had changed that.
  subscribe("home", Account::Good);
  peers.setFault("/movie/" + Login::of(Account::Good).inPath(), {.status = 404});
  auto request = film(40);
  request.item->name = peers.household().films.first().name;
  start(request);
  ASSERT_TRUE(waitUntil([&] { return playback->trouble()->rescueName() == "other"; }));

  std::optional<PlayRequest> rescue;
  QObject::connect(playback->trouble(), &PlaybackTrouble::rescueReady,
                   [&](const PlayRequest& it) { rescue = it; });
  playback->trouble()->playRescue();
  ASSERT_TRUE(waitUntil([&] { return rescue.has_value(); }));
  start(*rescue);
  ASSERT_TRUE(runs());
  EXPECT_NEAR(playback->position(), 40, 3);
  playback->close();
  EXPECT_FALSE(Store::get().history().resumeFor(rescue->item->id));
}

// The failed film has no year in its name, but its source lists it as of 2021. Both films of 1984
// are therefore out, while the one without a year is accepted. "far" comes before "twin", because
// "twin" is on the same host as the failed source: port 80 is the default. Each rescue that fails
// is passed on, so no source is tried twice, and after the two there is none left.
TEST_F(PlaybackTest, ARescueIsOfTheSameYearAndGoesOnToTheNextSourceOtherHostsFirst) {
  const auto list = [](const QString& id, const QString& host, const QStringList& films) {
    Store::get().sources().add({.id = id, .name = id, .url = host, .user = id, .pass = "secret"});
    Cards cards;
    for (const QString& name : films) {
      const MediaItem film{.id = QString::number(cards.size() + 1), .name = name};
      cards.append({film, {film}});
    }
    ASSERT_TRUE(wait(CatalogDb::replaceAll(id, MediaKind::vod, {}, cards)));
  };
  list("twin", "http://a.test", {"Twin Moon (2021)"});
  list("other year", "http://b.test", {"Twin Moon (1984)"});
  list("far", "http://c.test:8080", {"Twin Moon (1984)", "Twin Moon"});
  list("first", "http://a.test:80", {"Twin Moon (2021)"});

  PlayRequest failed{.item = MediaItem{.id = "1", .name = "Twin Moon"}, .sourceId = "first"};
  for (const char* expected : {"far 2", "twin 1"}) {
    const auto rescue = wait(lookForRescue(failed));
    ASSERT_TRUE(rescue);
    EXPECT_EQ(rescue->source.id + ' ' + rescue->item.id, expected);
    failed = *wait(rescueRequest(*rescue, failed, 0));
  }
  EXPECT_FALSE(wait(lookForRescue(failed)));
}

#ifndef Q_OS_WIN
TEST_F(PlaybackTest, VlcGetsTheStreamOrTheFilmGoesOnWithSound) {
  // The search path holds nothing but the test's empty folder, so no player is found. The film
  // must then go on with its sound, which had been prepared for handing over.
  qputenv("PATH", Paths::data().toUtf8());
  start(film(40));
  ASSERT_TRUE(runs());
  playback->openExternal();
  ASSERT_TRUE(waitUntil([&] { return !notices.isEmpty(); }) && runs());
  EXPECT_THAT(notices, ElementsAre("No other video player is installed."));
  EXPECT_EQ(engineValue("volume").toDouble(), 100);

  const auto vlc = Paths::data("vlc");
  // A small script in the player's place writes down its arguments, each followed by "|", and then
  // stays alive, since the line is counted as long as the player runs.
  ASSERT_TRUE(Files::writeAtomic(
      vlc, "#!/bin/sh\nprintf '%s|' \"$@\" > \"$0.args\"\nexec /bin/sleep 60\n"));
  QFile::setPermissions(vlc, QFile::ReadOwner | QFile::ExeOwner);
  bool handedOver = false;
  QObject::connect(&*playback, &Playback::handedOver, [&] { handedOver = true; });
  // Made before the call, as it contains the second at which the film stands. The trailing "|"
  // awaited below shows that the script has finished writing.
  const auto expected =
      u"#EXTM3U\n#EXTINF:-1,The Pass\n#EXTVLCOPT:start-time=%1\n%2\n"_qs.arg(playback->second())
          .arg(film().url);
  playback->openExternal();
  QString playlist;
  ASSERT_TRUE(waitUntil([&] {
    playlist = Files::read(vlc + ".args").valueOr({});
    return handedOver && playlist.endsWith(u'|');
  }));
  playlist.chop(1);
  EXPECT_EQ(Files::read(playlist).valueOr({}), expected.toUtf8());
  // The playlist contains the address with the login, so other users of the machine may not read
  // it, and it is deleted once the player has had 30 seconds to open it.
  EXPECT_FALSE(QFile::permissions(playlist).testAnyFlags(QFile::ReadGroup | QFile::ReadOther));
  Clock::advance(30s);
  EXPECT_FALSE(QFile::exists(playlist));

  ProviderLines& lines = ProviderLines::get();
  const LineAccount account = film().lineAccount();
  EXPECT_EQ(lines.counted(account), 1) << "it has the line";
  EXPECT_TRUE(lines.askToGiveWay(account, LineUse::OtherPlayer));
  EXPECT_TRUE(waitUntil([&] { return lines.counted(account) == 0; }));

  EXPECT_TRUE(playback->isExternalAvailable());
  ASSERT_TRUE(wait(Store::get().profiles().add({.id = "tim", .kids = true})));
  Store::get().profiles().select("tim");
  EXPECT_FALSE(playback->isExternalAvailable()) << "it would play on at bedtime";
}
#endif

// The first failure moves to track 2. The second finds no further track, so the notice appears,
// and the third must not repeat it. The 3 seconds before each keep them apart, as one failure may
// bring several messages at once. Without sound the film still plays.
TEST_F(PlaybackTest, BrokenSoundMovesToTheNextTrackAndThenSaysSoOnce) {
  start(film());
  ASSERT_TRUE(runs());
  const auto decoderFails = [&] {
    Clock::advance(3s);
    emit playback->engine()->logged({"ad", "error", "Could not open codec."});
  };
  decoderFails();
  EXPECT_EQ(engineValue("aid"), "2");
  decoderFails();
  decoderFails();
  EXPECT_THAT(notices, ElementsAre("This video's sound can't be played on this device."));
  EXPECT_FALSE(playback->hasFailed());
}

// Two messages alternate, so comparing with just the last one would not recognise the repeats.
// Each is written once per attempt and counted each time it arrives. A retry is a new attempt,
// which makes 2 + 2 = 4.
TEST_F(PlaybackTest, WhatADecoderRepeatsIsWrittenOnceAnAttemptAndHeardEachTime) {
  start(film());
  ASSERT_TRUE(runs());
  const auto timesWritten = [] {
    const QString written = AppLog::dump(600) + MpvLog::tail(160).join(u'\n');
    return written.count("no frame!");
  };
  const auto repeat = [&] {
    for (int picture = 0; picture < 5; ++picture)
      for (const QString text : {"non-existing PPS 0 referenced", "no frame!"})
        emit playback->engine()->logged({"ad", "error", text});
  };
  repeat();
  EXPECT_EQ(timesWritten(), 2) << "once in the session's journal, once in the engine's";
  EXPECT_EQ(engineValue("aid"), "2") << "ten errors in a row are a reason for another track";
  playback->retry();
  repeat();
  EXPECT_EQ(timesWritten(), 4);
}

// The filter lets one picture through in 2.5 seconds of film, which looks like a decoder that has
// stopped. The first remedy is decoding in software, the second a pause with the error screen.
// That 4K failed is noted for later, but the viewer's own setting for software decoding must stay
// as it was.
TEST_F(PlaybackTest, AFrozenPictureGetsAnotherDecoderAndThenTheErrorScreen) {
  auto request = film();
  request.item->name = "The Pass 4K";
  start(request);
  playback->engine()->set("vf", "fps=0.4");
  playback->tuning().setRate(10);
  ASSERT_TRUE(runs() && fails());
  EXPECT_THAT(events("video_dead"), ElementsAre(HasSubstr("fix: sw"), HasSubstr("fix: pause")));
  EXPECT_THAT(notices, ElementsAre("Picture unavailable — trying another decoder…"));
  EXPECT_EQ(playback->trouble()->title(), "Picture unavailable");
  EXPECT_EQ(engineValue("pause"), "yes");
  EXPECT_TRUE(Store::get().playbackNotes().uhdFailedRecently());
  EXPECT_FALSE(Store::get().settings().get(setting::playerSoftwareDecode));
}

// Waits for a "smooth" event, so the watching has run for a while before the absence of an alarm
// is checked. The format is the picture's 640 / 360 = 1.78.
TEST_F(PlaybackTest, AHealthyFilmShowsItsFiguresAndRaisesNoAlarm) {
  start(film());
  ASSERT_TRUE(runs());
  playback->stats().toggle();
  ASSERT_TRUE(hurryUntil([] { return !events("smooth").empty(); }));
  EXPECT_THAT(events("video_dead"), IsEmpty());
  EXPECT_THAT(events("decode"), ElementsAre(HasSubstr("h264")));
  EXPECT_TRUE(playback->statsLines().value(2).startsWith("640×360 · software"));

  QMap<QString, QString> rows;
  for (const auto& row : wait(playback->stats().technicalRows())) rows[row.label] = row.value;
  EXPECT_EQ(rows["Resolution"], "640 × 360");
  EXPECT_EQ(rows["Format"], "1.78");
  EXPECT_EQ(rows["Sample rate"], "16000 Hz");
  EXPECT_EQ(rows["Read-ahead"], "In memory");
}

} // namespace
