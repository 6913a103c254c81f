// The player's page on the real engine, without a picture.

#include "base/endpoints.h"
#include "base/files.h"
#include "catalog/catalog_import.h"
#include "downloads/downloads.h"
#include "downloads/offline.h"
#include "downloads/rec_scheduler.h"
#include "media/episode_item.h"
#include "peers/cast/cast_receiver.h"
#include "playback/tests/fixture.h"
#include "player/player_pages.h"
#include "player/testing/watching.h"
#include "store/playback_presence.h"
#include "ui/focus/focus_tile.h"
#include "ui/testing/test_window.h"
#include "ui/theme/perf.h"

#include <QFile>
#include <QProcess>
#include <QTest>

namespace {

struct InPlayer : EngineTest {
  InPlayer() {
    Perf::applyMode("low", false);
    const auto panel = peers.panel();
    store.sources().add(
        {.id = "panel", .url = panel.url, .user = panel.user, .pass = panel.password});
    addPlayerPages(Pages::get());
    tv.openQml("Page {}");
    Clock::freeze();
  }
  void TearDown() override {
    Pages::get().closeAbove();
    EngineTest::TearDown();
  }

  static bool play(const PlayRequest& request) {
    detach(openPlayer(request));
    return startsPlaying();
  }
  static PlayRequest film(int start = 0) {
    return requestToPlay(firstCategory(MediaKind::vod).first(), start);
  }
  static PlayRequest episode(int index, int start = 0) {
    const MediaItem series = firstCategory(MediaKind::series).first();
    const Episode chosen = wait(currentCatalog().seriesEpisodes(series.id))->at(index);
    const MediaItem item = EpisodeItem::itemFor(chosen, series);
    return {.title = item.name,
            .url = wait(currentCatalog().episodePlayUrl(chosen)),
            .item = item,
            .startSeconds = start};
  }
  /// The address of three minutes with a recap, an intro and credits.
  QString chapteredClip() {
    const QString chapters = Paths::data("chapters.txt");
    QByteArray list = ";FFMETADATA1\n";
    for (const char* chapter : {"0\nEND=40\ntitle=Previously on", "40\nEND=80\ntitle=Opening",
                                "80\nEND=150\ntitle=Chapter 3", "150\nEND=180\ntitle=End Credits"})
      list += "[CHAPTER]\nTIMEBASE=1/1\nSTART=" + QByteArray(chapter) + '\n';
    EXPECT_TRUE(Files::writeAtomic(chapters, list));
    const QString file = Paths::data("chaptered.mkv");
    QProcess remux;
    remux.start("ffmpeg", {"-v", "error", "-i", peers.filmUrl(), "-i", chapters, "-map_chapters",
                           "1", "-c", "copy", file});
    EXPECT_TRUE(waitUntil([&] { return remux.state() == QProcess::NotRunning; }, 60s));
    return peers.serve("/chaptered.mkv", Files::read(file).valueOr({}));
  }
  /// The film with its second audio track flagged as audio description.
  PlayRequest describedFilm() {
    PlayRequest request = film();
    request.renew = {};
    const QString file = Paths::data("described.ts");
    QProcess remux;
    remux.start("ffmpeg", {"-v", "error", "-i", request.url, "-map", "0:v", "-map", "0:a", "-c",
                           "copy", "-disposition:a:1", "visual_impaired", file});
    EXPECT_TRUE(waitUntil([&] { return remux.state() == QProcess::NotRunning; }, 60s));
    request.url = peers.serve("/described.ts", Files::read(file).valueOr({}));
    return request;
  }
  /// Of a broadcast that numbers picture and sound anew each time.
  QByteArray twoSeconds(int start) {
    const QString file = Paths::data("part.ts");
    const QString how = "-v error -y -i %1 -t 2 -map 0:v -map 0:a:0 -c copy "
                        "-mpegts_start_pid 0x%2 -tables_version %3 -output_ts_offset %3";
    QProcess remux;
    remux.start("ffmpeg",
                how.arg(peers.filmUrl()).arg(start + 1, 3, 10, QChar(u'1')).arg(start).split(u' ')
                    << file);
    EXPECT_TRUE(waitUntil([&] { return remux.state() == QProcess::NotRunning; }, 60s));
    return Files::read(file).valueOr({});
  }
  static bool reopens() {
    onScreen().retry();
    return startsPlaying();
  }
  void turnWheel(int angle) {
    QWheelEvent turn({600, 100}, {600, 100}, {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(&tv.window(), &turn);
  }
  /// Opens the settings and chooses these rows, one after the other.
  bool set(const QString& row, const QString& choice) {
    if (Pages::get().top()->name() == "player") {
      tv.press("Red");
      if (!tv.choose("Settings")) return false;
    }
    Clock::advance(1s); // the same row again would pass for a bouncing key
    return tv.choose(row) && tv.choose(choice);
  }

  Store& store = Store::get();
  TestWindow tv;
};

} // namespace

TEST_F(InPlayer, TheControlsStayWhileTheyAreUsedAndThenGiveWayToThePauseScreen) {
  ASSERT_TRUE(play(film(30)));
  EXPECT_EQ(tv.focused(), "");
  EXPECT_EQ(tv.press("OK"), "Play");
  EXPECT_FALSE(onScreen().wantsPlaying());
  Clock::advance(3900ms);
  EXPECT_EQ(tv.press("Right"), "Seek forward");
  tv.press("C");
  Clock::advance(1min);
  tv.press("Back");
  Clock::advance(3900ms);
  EXPECT_EQ(tv.focused(), "Seek forward");
  EXPECT_FALSE(tv.sees("PAUSED"));

  Clock::advance(100ms);
  EXPECT_TRUE(tv.waitFor("2 min left"));
  EXPECT_EQ(tv.press("Red"), "Play");
  EXPECT_FALSE(tv.sees("PAUSED"));
}

TEST_F(InPlayer, SettingsReachTheEngineAndShowInThePanel) {
  ASSERT_TRUE(play(film()));
  struct Case {
    QString row, choice, shown, property, value;
  };
  const Case cases[] = {
      {"Volume & audio", "175%  · boost", "175%", "volume", "175.000000"},
      {"Volume & audio", "Audio normalization: off", "175%", "af", "dynaudnorm=g=7:m=10"},
      {"Audio delay (sync)", "-0.50 s", "-0.5 s", "audio-delay", "-0.500000"},
      {"Playback speed", "1.25x", "1.25x", "speed", "1.250000"},
      {"Picture", "Stretch", "Stretch", "keepaspect", "no"},
  };
  for (const Case& each : cases) {
    ASSERT_TRUE(set(each.row, each.choice)) << each.choice;
    EXPECT_EQ(tv.focused(), each.row);
    EXPECT_TRUE(tv.waitFor(each.shown)) << each.shown;
    EXPECT_EQ(engineValue(each.property), each.value);
  }
}

TEST_F(InPlayer, AChannelRemembersItsVolumeButNotItsSilence) {
  const MediaItem channel = firstCategory(MediaKind::live).first();
  store.channels().setVolume(channel, 200);
  ASSERT_TRUE(play(requestToPlay(channel)));
  tv.press("=");
  EXPECT_EQ(onScreen().volume(), 200);
  tv.press("-*7 =*4 M");
  EXPECT_EQ(onScreen().volume(), 0);
  EXPECT_EQ(store.channels().volume(channel.id), 150);
  tv.press("M");
  EXPECT_EQ(onScreen().volume(), 150);
}

TEST_F(InPlayer, WhatWasChosenInASeriesBeatsThePreferredLanguages) {
  store.settings().set("pref_audio_lang", "en");
  store.settings().set("pref_sub_lang", "fr");
  ASSERT_TRUE(play(episode(0)));
  EXPECT_EQ(engineValue("aid") + engineValue("sid"), "21");
  tv.press("C Up OK S");
  ASSERT_TRUE(tv.choose("Off"));
  EXPECT_EQ(engineValue("aid") + engineValue("sid"), "1no");
  tv.press("Back");

  ASSERT_TRUE(play(episode(1)));
  EXPECT_EQ(engineValue("aid") + engineValue("sid"), "1no");
}

TEST_F(InPlayer, TracksChosenByHandOutlastAReconnect) {
  store.settings().set("pref_audio_lang", "en");
  store.settings().set("pref_sub_lang", "fr");
  ASSERT_TRUE(play(film()));
  tv.press("C Up OK S");
  ASSERT_TRUE(tv.choose("Off"));
  ASSERT_TRUE(reopens());
  EXPECT_EQ(engineValue("aid") + engineValue("sid"), "1no");
}

TEST_F(InPlayer, APreferredAudioDescriptionPlaysUntilItsButtonEndsIt) {
  store.settings().set("prefer_ad", true);
  store.settings().set("pref_audio_lang", "fr");
  ASSERT_TRUE(play(describedFilm()));
  ASSERT_TRUE(reopens());
  EXPECT_EQ(engineValue("aid"), "2");

  tv.press("C");
  EXPECT_EQ(tv.focused(), "English · Mono · Audio description");
  tv.press("Back Red");
  ASSERT_TRUE(tv.choose("Audio description: on"));
  EXPECT_EQ(tv.focused(), "Audio description");
  ASSERT_TRUE(reopens());
  EXPECT_EQ(engineValue("aid"), "1");
}

TEST_F(InPlayer, SoundThatJoinsARunningStreamIsHeard) {
  ASSERT_TRUE(play(film()));
  EnginePlayer& engine = *onScreen().engine();
  emit engine.tracksChanged({{{.type = EngineTrack::Type::Video, .id = "1"}}});
  engine.selectTrack(EngineTrack::Type::Audio, "no"); // as the engine lists what comes late
  EXPECT_TRUE(waitUntil([] { return engineValue("aid") == "1"; }));
}

TEST_F(InPlayer, AChannelPlaysOnWhereItsStreamsAreRenumbered) {
  PlayRequest channel = requestToPlay(firstCategory(MediaKind::live).first());
  channel.renew = {};
  channel.url = peers.serve("/renumbered.ts", twoSeconds(0) + twoSeconds(2));
  ASSERT_TRUE(play(channel));
  EXPECT_TRUE(runUntil([] { return onScreen().position() > 2.5; }));
}

TEST_F(InPlayer, TheClockTakesThePlaceOfTheControlsAndKeepsTime) {
  ASSERT_TRUE(play(film()));
  Clock::set({Clock::now().date(), {21, 4, 30}});
  ASSERT_TRUE(set("Show clock", "Yes (clock overlay)"));
  tv.press("Back");
  EXPECT_FALSE(tv.sees("21:04"));
  Clock::advance(4s);
  EXPECT_TRUE(tv.waitFor("21:04"));
  Clock::advance(50s);
  EXPECT_TRUE(tv.waitFor("21:05"));
}

#ifndef Q_OS_WIN
TEST_F(InPlayer, ThePlayKeyOfAKeyboardAlsoPauses) {
  ASSERT_TRUE(play(film()));
  QTest::keyClick(&tv.window(), Qt::Key_MediaPlay);
  EXPECT_FALSE(onScreen().wantsPlaying());
}

TEST_F(InPlayer, TheSettingsAndTheErrorScreenHandTheStreamToVlc) {
  const QString vlc = Paths::data("vlc");
  ASSERT_TRUE(Files::writeAtomic(vlc, "#!/bin/sh\necho started >> \"$0.log\"\n"));
  QFile::setPermissions(vlc, QFile::ReadOwner | QFile::ExeOwner);
  qputenv("PATH", Paths::data().toUtf8());
  const auto takesOver = [&](int times) {
    return waitUntil([&] {
      return Pages::get().names().size() == 1 && peers.openStreams() == 0 &&
             Files::read(vlc + ".log").valueOr({}).count('\n') == times;
    });
  };

  ASSERT_TRUE(play(film()));
  tv.press("Red");
  ASSERT_TRUE(tv.choose("Settings") && tv.choose("Open in another player"));
  ASSERT_TRUE(takesOver(1));

  peers.setFault("/movie/", {.status = 404});
  detach(openPlayer(film()));
  ASSERT_TRUE(runUntil([&] { return tv.focused() == "Try again"; }, 2));
  ASSERT_TRUE(tv.choose("Other player"));
  EXPECT_TRUE(takesOver(2));
}
#endif

TEST_F(InPlayer, AChildsCastEndsWithItsTurn) {
  CastReceiver receiver;
  Endpoints endpoints = Endpoints::get();
  endpoints.castSearch = receiver.searchAddress();
  Endpoints::set(endpoints);
  const PlayRequest request = film(); // no catalog is stored here that would show it to a child
  ASSERT_TRUE(wait(store.profiles().add({.id = "tim", .kids = true})));
  store.profiles().select("tim");
  ASSERT_TRUE(play(request));
  tv.press("Red");
  ASSERT_TRUE(tv.choose("Settings") && tv.choose("Chromecast"));
  ASSERT_TRUE(runUntil([&] { return tv.focused() == "Living room TV"; }, 2));
  tv.press("OK");
  ASSERT_TRUE(waitUntil([&] { return !receiver.loads.empty() && !onScreen().wantsPlaying(); }));
  store.profiles().resetSelection();
  EXPECT_TRUE(waitUntil([&] { return !receiver.runsApp(); }));
}

TEST_F(InPlayer, TheWheelZapsByWholeNotchesEvenFromADeadChannel) {
  const auto channels = firstCategory(MediaKind::live);
  PlayRequest request = requestToPlay(channels[0]);
  request.zapList = channels;
  peers.setFault('/' + channels[1].id + '.', {.status = 404});
  ASSERT_TRUE(play(request));
  turnWheel(-60);
  EXPECT_FALSE(tv.sees(channels[1].name));
  turnWheel(-60);
  ASSERT_TRUE(runUntil([&] { return tv.focused() == "Try again"; }, 2));
  turnWheel(-120);
  ASSERT_TRUE(startsPlaying(channels[2].name));
  EXPECT_EQ(tv.press("Red"), "Play");
}

TEST_F(InPlayer, WithoutAutoplayTheNextEpisodeWaitsAndStaysOnOffer) {
  store.settings().set(setting::autoplayNext, false);
  detach(openPlayer(episode(0, 10)));
  ASSERT_TRUE(runUntil([] { return onScreen().isOpened(); }));
  onScreen().seekTo(Peers::episodeSeconds - 2, true);
  ASSERT_TRUE(runUntil([&] { return tv.focused() == "Play now"; }));
  Clock::advance(15s);
  EXPECT_TRUE(tv.sees("Next episode") && !tv.sees("Next episode in"));
  EXPECT_EQ(tv.walk("Up Right Right Back"), "Play now > Cancel > Cancel > Play");
  tv.press("Back");
  ASSERT_TRUE(waitUntil([&] { return !store.history().upNextOffers().isEmpty(); }));
  EXPECT_EQ(store.history().upNextOffers().first().id, episode(1).item->id);
}

TEST_F(InPlayer, ChaptersOfferTheRecapAndTheIntroOnceAndTheCreditsLeadOn) {
  PlayRequest request = episode(0);
  request.url = chapteredClip();
  detach(openPlayer(request));
  ASSERT_TRUE(runUntil([&] { return tv.focused() == "Skip recap"; }));
  EXPECT_EQ(tv.press("OK"), "Play");
  ASSERT_TRUE(runUntil([&] { return tv.focused() == "Skip introduction"; }));
  EXPECT_GE(onScreen().second(), 40);

  onScreen().seekTo(5, true);
  ASSERT_TRUE(runUntil([&] { return onScreen().second() < 40; }));
  EXPECT_TRUE(tv.waitForFocus("")); // the button goes with the next frame
  EXPECT_FALSE(tv.sees("Skip"));

  onScreen().seekTo(155, true);
  ASSERT_TRUE(runUntil([&] { return tv.focused() == "Skip credits"; }));
  tv.press("OK");
  ASSERT_TRUE(startsPlaying(episode(1).title));
  EXPECT_EQ(onScreen().request().origin, "next");
  EXPECT_TRUE(store.history().resumeFor(request.item->id)->isFinished());
}

TEST_F(InPlayer, TheNextEpisodeKeepsTheEngineAndTheSleepTimer) {
  const PlayRequest next = episode(1);
  store.history().saveProgress({.id = next.item->id,
                                .kind = MediaKind::series,
                                .positionSeconds = 8,
                                .durationSeconds = Peers::episodeSeconds});
  ASSERT_TRUE(play(episode(0)));
  ASSERT_TRUE(set("Sleep timer", "15 min"));
  const EnginePlayer* engine = onScreen().engine();
  onScreen().seekTo(Peers::episodeSeconds - 2, true);

  ASSERT_TRUE(startsPlaying(next.title));
  EXPECT_EQ(onScreen().engine(), engine);
  EXPECT_EQ(onScreen().request().origin, "autonext");
  EXPECT_EQ(onScreen().request().startSeconds, 8);
  tv.press("K C");
  Clock::advance(15min);
  EXPECT_EQ(Pages::get().names().size(), 1);
}

TEST_F(InPlayer, ADownloadedEpisodeIsFollowedByThatOfItsOwnSource) {
  const PlayRequest first = episode(0), second = episode(1);
  MediaItem strange = *second.item; // has the same number elsewhere
  strange.name = "Stranger — S1E2";
  const auto other = peers.panel(Account::OneConnection);
  store.sources().add(
      {.id = "other", .url = other.url, .user = other.user, .pass = other.password});
  Downloads& queue = Downloads::get();
  queue.startMany({{.item = strange, .sourceId = "other", .url = second.url},
                   {.item = *first.item, .sourceId = "panel", .url = first.url},
                   {.item = *second.item, .sourceId = "panel", .url = second.url}});
  ASSERT_TRUE(runUntil([&] {
    return std::ranges::all_of(queue.items(),
                               [](auto* one) { return one->status == DlStatus::done; });
  }));
  const auto isFollowed = [&] {
    if (!play(*offlineRequest(first.item->id, "panel"))) return false;
    onScreen().seekTo(Peers::episodeSeconds - 2, true);
    return startsPlaying(second.title) && onScreen().request().sourceId == "panel";
  };

  ASSERT_TRUE(isFollowed());
  onScreen().seekTo(10, true);
  ASSERT_TRUE(runUntil([] { return onScreen().second() >= 10; }));
  openedPlayer()->leave();
  EXPECT_EQ(store.history().continueWatching("panel").value(0).id, second.item->id);
  EXPECT_TRUE(store.history().entries("other").isEmpty());

  store.sources().remove("panel");
  EXPECT_TRUE(isFollowed());
}

TEST_F(InPlayer, TheCountdownRestsWhileNobodySeesIt) {
  ASSERT_TRUE(play(episode(0)));
  onScreen().seekTo(Peers::episodeSeconds - 2, true);
  const EndCards& cards = *openedPlayer()->session()->cards();
  ASSERT_TRUE(runUntil([&] { return cards.countdown() == 8; }));
  onScreen().visibility().setSectionActive(false);
  Clock::advance(1min);
  EXPECT_EQ(cards.countdown(), 8);
  onScreen().visibility().setSectionActive(true);
  Clock::advance(8s);
  EXPECT_TRUE(startsPlaying(episode(1).title));
}

TEST_F(InPlayer, APressSeeksFromWhereTheLastOneWasAimed) {
  ASSERT_TRUE(play(film(60)));
  const int from = onScreen().second();
  for (int press = 0; press < 3; ++press) {
    tv.press("L"); // ten seconds
    Clock::advance(450ms);
  }
  EXPECT_TRUE(waitUntil([&] { return onScreen().second() >= from + 28; }));
}

TEST_F(InPlayer, LeavingSavesAndGivesEverythingBack) {
  store.settings().set("ui_mode", "light");
  const PlayRequest request = film(60);
  auto left = openPlayer(request);
  ASSERT_TRUE(startsPlaying());
  EXPECT_FALSE(store.display().look().light);
  const QRect bounds = tv.window().geometry();
  tv.press("Red");
  ASSERT_TRUE(tv.choose("Mini player"));
  EXPECT_EQ(tv.window().size(), QSize(480, 270));
  EXPECT_TRUE(tv.window().flags().testFlag(Qt::WindowStaysOnTopHint));

  openedPlayer()->leave();
  wait(std::move(left));
  EXPECT_EQ(tv.window().geometry(), bounds);
  EXPECT_FALSE(tv.window().flags().testFlag(Qt::WindowStaysOnTopHint));
  EXPECT_GE(store.history().resumeFor(request.item->id).value().positionSeconds, 55);
  EXPECT_EQ(PlaybackPresence::get().openPlayers(), 0);
  EXPECT_TRUE(waitUntil([&] { return store.display().look().light && peers.openStreams() == 0; }));
}

TEST_F(InPlayer, ZeroLeadsBackOnlyToWhatWasWatchedOnThisSource) {
  const auto channels = firstCategory(MediaKind::live);
  const auto typesZero = [&](int channel) {
    PlayRequest request = requestToPlay(channels[channel]);
    request.zapList = channels;
    if (!play(request)) return QString();
    tv.press("0");
    const QString name = openedPlayer()->session()->zapping()->numberName();
    openedPlayer()->leave();
    return name;
  };
  EXPECT_EQ(typesZero(0), "");
  EXPECT_EQ(typesZero(1), channels[0].name);
  const auto other = peers.panel(Account::OneConnection);
  store.sources().add(
      {.id = "other", .url = other.url, .user = other.user, .pass = other.password});
  EXPECT_EQ(typesZero(2), "");
  store.sources().select("panel");
  EXPECT_EQ(typesZero(2), channels[1].name);
}

TEST_F(InPlayer, ARecordingIsAnnouncedOverItsOwnChannelOnly) {
  const MediaItem channel = firstCategory(MediaKind::live).first();
  ASSERT_TRUE(play(requestToPlay(channel)));
  RecScheduler& scheduler = RecScheduler::instance();
  emit scheduler.finished("other", channel.id);
  EXPECT_FALSE(tv.sees("Recording finished"));
  emit scheduler.finished("panel", channel.id);
  EXPECT_TRUE(tv.waitFor("Recording finished"));
}

TEST_F(InPlayer, StepsWaitForTheChannelListWhichLeavesHiddenChannelsOut) {
  const auto channels = firstCategory(MediaKind::live);
  store.arrangements().hideChannel(channels[1]);
  store.arrangements().renameChannel(channels[3], "Mine");
  peers.setFault("get_live_streams", {.silent = true});
  ASSERT_TRUE(play(requestToPlay(channels[0])));
  tv.press("Down Down");
  EXPECT_TRUE(tv.waitFor("Loading channels…"));
  peers.clearFaults();
  EXPECT_TRUE(startsPlaying("Mine"));
}

TEST_F(InPlayer, WithoutAChannelListItSaysThatItCannotZap) {
  const PlayRequest request = requestToPlay(firstCategory(MediaKind::live).first());
  peers.setFault("get_live_streams", {.status = 404});
  ASSERT_TRUE(play(request));
  tv.press("Up");
  EXPECT_TRUE(runUntil([&] { return tv.sees("Can't zap here"); }));
  EXPECT_FALSE(tv.sees("Loading channels…"));
}

TEST_F(InPlayer, APausedChannelFallsBehindAndTheRemoteFindsTheWayBack) {
  Perf::applyMode("high", false);
  store.settings().set("live_timeshift", true);
  ASSERT_TRUE(play(requestToPlay(firstCategory(MediaKind::live).first())));
  tv.press("OK");
  ASSERT_TRUE(waitUntil([] { return !onScreen().engine()->isPlaying(); }));
  Clock::advance(125s);
  EXPECT_EQ(tv.press("Red Up"), "Back to live");
  EXPECT_TRUE(tv.waitFor("BEHIND −2min 5s"));
  EXPECT_EQ(tv.press("OK"), "Play");
  EXPECT_TRUE(tv.waitFor("LIVE"));
  EXPECT_TRUE(startsPlaying());
}

TEST_F(InPlayer, StartOverReplaysTheProgrammeOrSaysWhyNot) {
  const auto channels = firstCategory(MediaKind::live);
  const auto channel = std::ranges::find_if(channels, &MediaItem::hasArchive);
  ASSERT_TRUE(play(requestToPlay(*channel)));
  peers.setFault("get_short_epg", {.body = "{}", .times = 1});
  tv.press("Red");
  ASSERT_TRUE(tv.choose("Start over"));
  EXPECT_TRUE(tv.waitFor("The start of this show isn't available"));
  EXPECT_TRUE(onScreen().isAccepted());

  tv.press("OK");
  ASSERT_TRUE(runUntil([] { return !onScreen().isLive() && onScreen().isOpened(); }));
  EXPECT_TRUE(onScreen().request().title.startsWith("Replay · "));
  EXPECT_GT(peers.count("/timeshift/"), 0);
}

TEST_F(InPlayer, TheHouseholdsNumbersHoldWhereAReminderLeads) {
  const auto channels = firstCategory(MediaKind::live);
  for (const int favorite : {5, 3}) store.favorites().toggle(channels[favorite]);
  PlayRequest request = requestToPlay(channels[0]);
  request.zapsFavorites = true;
  ASSERT_TRUE(play(request));
  tv.press("2 OK");
  EXPECT_TRUE(startsPlaying(store.favorites().liveChannels()[1].name));
  EXPECT_EQ(onScreen().request().zapList.size(), 3) << "and the way back";
}

TEST_F(InPlayer, AReplayThatCatchesUpWithTheBroadcastGoesOnLive) {
  const auto channels = firstCategory(MediaKind::live);
  const auto channel = std::ranges::find_if(channels, &MediaItem::hasArchive);
  const qint64 now = Clock::nowMs() / 1000;
  const auto next = DemoHousehold::programmes(*peers.household().channel(channel->id.toInt()), now,
                                              now + 86'400)[1];
  Clock::set(QDateTime::fromSecsSinceEpoch(next.start + 60));
  PlayRequest request = requestToPlay(*channel);
  request.zapList = channels;
  ASSERT_TRUE(play(request));
  tv.press("Red");
  ASSERT_TRUE(tv.choose("Start over"));
  ASSERT_TRUE(runUntil([] { return !onScreen().isLive() && onScreen().isOpened(); }));
  ASSERT_TRUE(runUntil([] { return engineValue("demuxer-cache-time").toDouble() > 58; }));
  onScreen().seekTo(55);
  ASSERT_TRUE(runUntil([] { return onScreen().isLive() && onScreen().isOpened(); }));
  EXPECT_EQ(onScreen().request().zapList.size(), channels.size());
}

TEST_F(InPlayer, StartOverOfAPausedChannelTakesTheProgrammeOnTheScreen) {
  const auto channels = firstCategory(MediaKind::live);
  const auto channel = std::ranges::find_if(channels, &MediaItem::hasArchive);
  const qint64 now = Clock::nowMs() / 1000;
  const auto programmes =
      DemoHousehold::programmes(*peers.household().channel(channel->id.toInt()), now, now + 86'400);
  Clock::set(QDateTime::fromSecsSinceEpoch(programmes[0].stop - 30));
  ASSERT_TRUE(play(requestToPlay(*channel)));
  tv.press("OK");
  ASSERT_TRUE(waitUntil([] { return !onScreen().engine()->isPlaying(); }));
  Clock::advance(5min);
  tv.press("Red");
  ASSERT_TRUE(tv.choose("Start over"));
  ASSERT_TRUE(runUntil([] { return !onScreen().isLive() && onScreen().isOpened(); }));
  EXPECT_EQ(onScreen().request().title, "Replay · " + programmes[0].title);
}

TEST_F(InPlayer, TheErrorScreenLeadsToAnotherSourceThatHasTheFilm) {
  const auto other = peers.panel(Account::OneConnection);
  store.sources().add({.id = "other",
                       .name = "Other",
                       .url = other.url,
                       .user = other.user,
                       .pass = other.password});
  wait(CatalogImport::get().run(*store.sources().current(), MediaKind::vod));
  store.sources().select("panel");
  peers.setFault("/movie/" + Login::of(Account::Good).inPath(), {.status = 404});
  PlayRequest request = film(40);
  request.hasVersions = true;
  detach(openPlayer(request));

  ASSERT_TRUE(runUntil([&] { return tv.sees("Play on Other"); }, 2));
  EXPECT_EQ(tv.walk("K Right*3 Left*3 Right"),
            "Try again > Other versions > Try again > Play on Other");
  tv.press("OK");
  ASSERT_TRUE(runUntil([] { return onScreen().isOpened(); }));
  EXPECT_NEAR(onScreen().position(), 40, 5);
  EXPECT_EQ(tv.press("Red"), "Play");
}

TEST_F(InPlayer, TheControlsStayWhileTheMouseAimsAtThemAndTakeItWithThem) {
  ASSERT_TRUE(play(film()));
  QWindow* window = &tv.window();
  QTest::mouseClick(window, Qt::LeftButton, {}, {600, 300});
  EXPECT_EQ(tv.press("Up"), "Playback position");
  const QPoint bar = tv.focusedTile()->mapToScene({550, 10}).toPoint();
  for (int step = 0; step < 3; ++step) {
    QTest::mouseMove(window, bar + QPoint(20 * step, 0));
    tv.frame();
    Clock::advance(3s);
  }
  EXPECT_EQ(tv.focused(), "Playback position");
  EXPECT_EQ(window->cursor().shape(), Qt::PointingHandCursor);
  Clock::advance(2s);
  tv.frame();
  EXPECT_EQ(tv.focused(), "");
  EXPECT_EQ(window->cursor().shape(), Qt::BlankCursor);
}

TEST_F(InPlayer, ADragOnTheSeekBarSeeksWhenItEnds) {
  ASSERT_TRUE(play(film()));
  QWindow* window = &tv.window();
  QTest::mouseClick(window, Qt::LeftButton, {}, {600, 300});
  EXPECT_EQ(tv.press("Up"), "Playback position");
  const QPoint middle = tv.focusedTile()->mapToScene({550, 10}).toPoint();
  QTest::mousePress(window, Qt::LeftButton, {}, middle - QPoint(300, 0));
  QTest::mouseMove(window, middle);
  Clock::advance(10s);
  EXPECT_EQ(tv.focused(), "Playback position") << "the controls stay while it is held";
  EXPECT_LT(engineValue("time-pos").toDouble(), 40);
  QTest::mouseRelease(window, Qt::LeftButton, {}, middle);
  EXPECT_TRUE(waitUntil([] { return std::abs(onScreen().second() - 90) < 10; }));
  EXPECT_TRUE(onScreen().wantsPlaying());
}
