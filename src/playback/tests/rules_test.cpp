/*
 * Checks the playback rules as tables: a test feeds a rule chosen inputs and compares the answers
 * with literal ones. Times are mostly handed in as plain values, so minutes of playback need no
 * real waiting; where a rule reads the clock itself, the test freezes it and moves it by hand.
 * Several tests also set up process-wide state, such as the store, the text language or the
 * providers' limits, before they ask anything that depends on it.
 */
#include "playback/engine/media_boot.h"
#include "playback/engine/mpv_log.h"
#include "playback/failure/failure_texts.h"
#include "playback/health/audio_fallback.h"
#include "playback/health/health_probe.h"
#include "playback/health/playback_stats.h"
#include "playback/health/video_health.h"
#include "playback/opening/open_failure.h"
#include "playback/opening/stream_candidates.h"
#include "playback/state/behind_live.h"
#include "playback/state/resume_point.h"
#include "playback/state/watch_progress.h"
#include "playback/tests/fixture.h"
#include "ui/texts/i18n.h"

namespace {

TEST(Candidates, AreTheOtherFormatsOfAPanelsAddress) {
  // A live address yields its own ending, the other of ts and m3u8, then the form without /live/
  // and ending. A film keeps its own ending first, compared without regard to case, so MKV does
  // not bring mkv again. With a query, or over rtsp, the address itself is the one candidate.
  const std::pair<QString, QString> cases[] = {
      {"http://h/live/u/p/1.ts", "ts m3u8 http://h/u/p/1"},
      {"https://h/live/u/p/1.m3u8", "m3u8 ts https://h/u/p/1"},
      {"http://h/u/p/1", "http://h/u/p/1"},
      {"http://h/series/u/p/1.mkv", "mkv mp4 avi"},
      {"http://h/movie/u/p/1.MKV", "MKV mp4 avi"},
      {"http://h/movie/u/p/1.ts", "ts mkv mp4 avi"},
      {"http://h/movie/u/p/1.mp4?t=1", "mp4?t=1"},
      {"rtsp://h/live/u/p/1.ts", "ts"},
  };
  // Cutting the stem up to the first dot out of the joined list leaves bare endings. A candidate
  // without an ending does not contain that stem with its dot, so it stays whole.
  for (const auto& [url, endings] : cases)
    EXPECT_EQ(candidatesFor(url).join(' ').remove(url.section('.', 0, 0) + '.'), endings);
}

TEST(OpenFailurePolicy, RetriesADecoderOnceUntilTheViewerRetries) {
  OpenFailurePolicy policy;
  EXPECT_FALSE(policy.retrySameOnError("Failed to open"));
  EXPECT_TRUE(policy.retrySameOnError("Could not open codec."));
  // A new attempt leaves the one retry spent; reset gives it back.
  policy.newAttempt();
  EXPECT_FALSE(policy.retrySameOnError("Could not open codec."));
  policy.reset();
  EXPECT_TRUE(policy.retrySameOnError("Could not open codec."));
}

TEST(OpenFailurePolicy, EmptyRepliesNeedThreeLinesAndEightSeconds) {
  const auto verdicts = [](std::initializer_list<Millis> times) {
    OpenFailurePolicy policy;
    QString text;
    for (const auto time : times)
      text += policy.emptyReplyFails("Stream ends prematurely at 0, should be 9", time) ? 'x' : '.';
    return text;
  };
  // At 7 s there are four lines but too little time. At 11 s both limits are met, and the line at
  // 12 s does not report the failure again.
  EXPECT_EQ(verdicts({0s, 1s, 4s, 7s, 11s, 12s}), "....x.");
  // The eight seconds count from zero, not from the first line: the third line fails although it
  // comes just two seconds after the first.
  EXPECT_EQ(verdicts({9s, 10s, 11s}), "..x");
}

TEST(Secrets, StayOutOfErrorsAndOfTheEnginesLog) {
  EXPECT_EQ(sanitized("Failed rtsp://anna:secret@h/1 and HTTP://h/a/secret "), "Failed … and …");

  // Scheme, host and port stay readable, while credentials, path and query go, even where the
  // query follows the port directly.
  for (const QString address :
       {"/hlsr/TOKEN/anna/s3/1/a.ts", "/anna/s3/index.m3u8", "?u=anna&p=s3"})
    EXPECT_EQ(MpvLog::masked("Failed https://me:s3@h:81" + address + " now"),
              "Failed https://h:81/… now");

  wait(Store::get().init());
  Store::get().sources().add({.id = "a", .url = "http://h", .user = "anna", .pass = "top secret"});
  Store::get().sources().add(
      {.id = "b", .type = SourceType::m3u, .url = "http://h/iptv/K3YK3YK3Y/all.m3u"});
  // The user name is masked as a whole word, so "annals" stays, but the password also at the end
  // of a longer word and in its percent-encoded form. The last word comes from the playlist's
  // path.
  EXPECT_EQ(AppLog::scrub("/anna/top%20secret/ annals xtop secret K3YK3YK3Y"),
            "/***/***/ annals x*** ***");

  // The filler puts the password at characters 230 to 241, across the 240 at which a line is cut,
  // so the cut must not leave a readable piece of it.
  MpvLog::add(QString(210, 'x') + " http://h/live/anna/secretsecret/1.ts");
  EXPECT_FALSE(MpvLog::tail(1).first().contains("secret"));
  // These are more lines than the log gives back, so what earlier tests wrote cannot change the
  // sizes below.
  for (int line = 0; line < 200; ++line) MpvLog::add(QString(300, 'x'));
  EXPECT_EQ(MpvLog::tail(1000).size(), 160);
  EXPECT_EQ(MpvLog::tail(1).first().size(), 9 + 240);
}

TEST(Sniff, NamesWhatAnAddressAnswers) {
  Peers peers;
  // A limit of 0 lets the probes below through, whatever was noted before.
  ProviderLines::get().noteLimit({}, 0);
  // An empty body is not the same as one left unset, which is answered with data. Status 206 is
  // HTTP's answer to a request for a range, here of 512 bytes.
  const std::pair<Fault, QString> cases[] = {
      {{.body = " <!DOCTYPE html>"}, "html http200"},
      {{.status = 403, .body = "{}"}, "json http403"},
      {{.body = ""}, "empty http200"},
      {{}, "data http206 512B"},
  };
  for (const auto& [fault, verdict] : cases) {
    peers.setFault("/movie/", fault);
    EXPECT_EQ(wait(sniff(peers.filmUrl(), {})), verdict);
  }
  EXPECT_EQ(wait(sniff(u"http://127.0.0.1:1/"_qs, {})), "net unreachable");

  peers.clearRequests();
  // With a single line allowed, the probe gives up before it sends anything, so the request count
  // stays 0.
  ProviderLines::get().noteLimit({}, 1);
  EXPECT_EQ(wait(sniff(peers.filmUrl(), {})), "no line") << "the next viewer needs it";
  EXPECT_EQ(peers.count(), 0);
}

TEST(FailureTexts, TheFirstCauseCounts) {
  I18n::setLang(AppLang::en);
  // Several causes hold at once. The test then takes them away from the top, and each time the
  // next one in rank gives the text.
  FailureSigns signs{AccountConnections{2, 2}, true, true, false, "403", true};
  EXPECT_TRUE(failureTextFor(signs).detail.contains("allows 2 screens"));
  signs.connFull.reset();
  EXPECT_EQ(failureTextFor(signs).title, "Picture unavailable");
  signs.pictureDead = signs.cutShort = false;
  EXPECT_EQ(failureTextFor(signs).title, "Your provider refused access");
}

TEST(BehindLive, AStreamThatBrokeBringsThePictureNearerOnceItGetsThere) {
  Clock::freeze();
  BehindLive behind;
  behind.positionChanged(10);
  behind.pause();
  Clock::advance(300s);
  behind.resume();
  behind.takenUp(70); // all that fitted into the cache
  behind.positionChanged(69);
  EXPECT_EQ(behind.span(), 300s);
  Clock::advance(60s);
  // Position 71 lies past the 70 that the old stream had filled, so the lag is now the 60 s since
  // takenUp, no longer the 300 s of the pause.
  behind.positionChanged(71);
  EXPECT_EQ(behind.span(), 60s);
}

TEST(ResumePoint, ChoosesWhereAnOpenStarts) {
  struct Case {
    double duration;
    bool live, applied;
    double resume;
    int start;
    std::optional<double> opensAt;
  };
  // A start of 5 s is too little to count, 6 s is enough. Once applied, the start is ignored and
  // the resume point alone decides. With a known duration of 100, a resume point of 92 is pulled
  // back to 90; with duration 0 it stays 92. A live stream has no start point.
  const Case cases[] = {
      {0, false, false, 0, 5, {}},  {0, false, false, 0, 6, 6},    {0, false, true, 0, 60, {}},
      {0, false, true, 92, 60, 92}, {100, false, true, 90, 0, 90}, {100, false, false, 92, 60, 90},
      {0, true, false, 30, 60, {}},
  };
  for (const Case& it : cases)
    EXPECT_EQ(ResumePoint::openStartFor(it.duration, it.live, it.applied, it.resume, it.start),
              it.opensAt)
        << &it - cases;
}

TEST(WatchProgress, ToleratesAGapAtTheEndThatGrowsWithTheTitle) {
  // The gaps are 20, 12 and 5 s. They are not proportional: 12 s is 4 % of 300, but 20 s is far
  // less than that share of 7200, and 5 s is more than that of 100.
  for (const auto [duration, earliest] : {std::pair{7200, 7180}, {300, 288}, {100, 95}}) {
    EXPECT_TRUE(WatchProgress::isTrueEnd(earliest, duration));
    EXPECT_FALSE(WatchProgress::isTrueEnd(earliest - 1, duration));
  }
}

TEST(Decoder, IsDemotedOnlyAfterACleanOpenWithoutDirect3d) {
  // Starts from an outcome that does demote, so each case below shows that its one change is
  // enough to prevent it.
  const auto demotes = [](const std::function<void(DecodeOutcome&)>& change) {
    DecodeOutcome outcome{.version = "1", .hwdec = "dxva2-copy", .opened = true};
    change(outcome);
    return shouldDemoteDecoder(outcome);
  };
  EXPECT_TRUE(demotes([](auto&) {}));
  EXPECT_FALSE(demotes([](auto& it) { it.hwdec = "d3d11va-copy"; }));
  EXPECT_FALSE(demotes([](auto& it) { it.error = "FAILED to open"; }));
  EXPECT_FALSE(demotes([](auto& it) { it.software = true; }));
  EXPECT_FALSE(demotes([](auto& it) { it.broken = true; }));
}

TEST(VideoHealthMonitor, NeedsTwoBadSamplesInARowOfARunningPicture) {
  using enum VideoHealth;
  VideoHealthMonitor monitor;
  Millis now{};
  const auto sample = [&](double fps, int drops, bool active = true) {
    return monitor.sample(
        {.active = active, .drops = drops, .now = now += 8s, .vfFps = fps, .containerFps = 25});
  };
  // Braces evaluate from left to right, which the running clock needs. The inactive sample breaks
  // the first run. At 25 fps, 8 s hold 200 pictures: 100 drops pass, 120 do not, and the
  // standstill after them completes a run of two.
  EXPECT_THAT((std::array{sample(0, 0), sample(0, 0, false), sample(0, 0), sample(25, 100),
                          sample(25, 220), sample(0, 220)}),
              ElementsAre(Suspect, Unknown, Suspect, Healthy, Suspect, Failed));
}

TEST(VideoHealthMonitor, HoldsOnlyDroppedPicturesAgainstAChannel) {
  using enum VideoHealth;
  VideoHealthMonitor monitor;
  Millis now{};
  const auto sample = [&](int drops) {
    return monitor.sample({.drops = drops,
                           .now = now += 8s,
                           .vfFps = 0.1,
                           .containerFps = 25,
                           .mayStandStill = true});
  };
  // A rate of 0.1 fps is no fault for a picture that may stand still, but 120 new drops in each of
  // two samples are.
  EXPECT_THAT((std::array{sample(0), sample(0), sample(0), sample(120), sample(240)}),
              ElementsAre(Healthy, Healthy, Healthy, Suspect, Failed));
}

TEST(AudioErrorBurst, IsTenErrorsInThreeSecondsOrAFatalOne) {
  AudioErrorBurst burst;
  // At 400 ms apart, three seconds hold at most eight errors, so the ten are never reached.
  for (int error = 0; error < 20; ++error) EXPECT_FALSE(burst.note(error * 400ms, false));
  for (int error = 0; error < 9; ++error) EXPECT_FALSE(burst.note(20s, false));
  EXPECT_TRUE(burst.note(21s, false));
  // A report is followed by a rest: two seconds after the one at 21 s even a fatal error is kept
  // quiet, after three it counts.
  EXPECT_FALSE(burst.note(23s, true));
  EXPECT_TRUE(burst.note(24s, true));
}

TEST(FrameDrops, ReportsOneSampleAndThenOnlyBadWindows) {
  FrameDrops frames;
  Millis now{};
  int drops = 500;
  const auto reports = [&](int dropped) {
    const auto window = frames.note({drops += dropped, 0, 0}, 25, now += 25s);
    return QString(window.reportSmoothness ? "s" : "") + (window.reportDrops ? "d" : "");
  };
  // The first call just takes the 500 earlier drops as its base. A window holds 25 s of 25 fps, or
  // 625 pictures: 20 drops are 3 %, 150 are 24 % and 160 nearly 26 %, which alone reports the
  // drops too.
  EXPECT_THAT(
      (std::array<QString, 5>{reports(0), reports(0), reports(20), reports(150), reports(160)}),
      ElementsAre("", "s", "", "s", "sd"));
  // After nine more such windows the reports have run out, however bad the next one is.
  for (int window = 0; window < 9; ++window) reports(160);
  EXPECT_EQ(reports(160), "");
}

TEST(PlaybackStats, FormatsLeadsAndRates) {
  // A lead is cut to whole seconds, not rounded. The rate comes in bytes, so 1.2 million make 9,6
  // Mb/s, while the bitrate already comes in bits.
  const std::pair<QString, QString> cases[] = {
      {PlaybackStats::lead(45.9), "45 s"},
      {PlaybackStats::lead(120), "2 min"},
      {PlaybackStats::lead(125), "2 min 5 s"},
      {PlaybackStats::lead(3900), "1 h 05 min"},
      {PlaybackStats::lead(-1), "—"},
      {PlaybackStats::rate(1.2e6), "9,6 Mb/s"},
      {PlaybackStats::bitrate(12e6), "12 Mb/s"},
      {PlaybackStats::bitrate({}), "—"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

} // namespace
