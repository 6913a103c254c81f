/*
 * Drives the real engine against the fixture's test servers and checks both what it reports and
 * what the servers were asked. A test sets up faults or limits first, opens streams through Heard,
 * which records the engine's signals from its construction on, and waits for a condition before it
 * compares the records. Where a rule depends on time, the clock is frozen or advanced by hand. The
 * cases cover signal order, refusals, headers, shared connections, local files, playlists and
 * teardown.
 */
#include "playback/engine/engine_player.h"

#include "base/http.h"
#include "base/program_name.h"
#include "playback/engine/media_boot.h"
#include "playback/engine/mpv_instance.h"
#include "playback/opening/inner_guard.h"
#include "playback/tests/fixture.h"

#include <QDir>
#include <QTemporaryFile>

namespace {

QCoro::Task<std::optional<Millis>> atOnce(StreamReport) { co_return 0ms; }

/// An engine, and all that it has told.
struct Heard {
  Heard() {
    // One recorder serves the three on/off signals, so their changes land in a single list in the
    // order of arrival, such as "+playing" before "+buffering".
    const auto note = [this](auto signal, const char* name) {
      QObject::connect(engine.get(), signal, &context,
                       [this, name](bool on) { states << QString(on ? "+" : "-") + name; });
    };
    note(&EnginePlayer::playingChanged, "playing");
    note(&EnginePlayer::bufferingChanged, "buffering");
    note(&EnginePlayer::completedChanged, "completed");
    QObject::connect(engine.get(), &EnginePlayer::positionChanged, &context,
                     [this](double position) { positions << position; });
    QObject::connect(engine.get(), &EnginePlayer::durationChanged, &context,
                     [this](double duration) { durations << qRound(duration); });
    QObject::connect(engine.get(), &EnginePlayer::errorReported, &context,
                     [this](const QString& text) { errors << text; });
    QObject::connect(engine.get(), &EnginePlayer::loadFailed, &context, [this] { ++failures; });
  }
  ~Heard() { SafePlayer::dispose(engine); }

  // False when the wait runs out. On a second open this relies on the engine no longer showing the
  // position of the stream before.
  bool plays(const EngineStream& stream) {
    engine->open(stream);
    return waitUntil([this] { return engine->position() > 0 && !engine->isBuffering(); });
  }

  std::shared_ptr<EnginePlayer> engine = EnginePlayer::create();
  QStringList states;
  QList<double> positions;
  QList<int> durations;
  QStringList errors;
  int failures = 0;
  // Declared last and so destroyed first: the connections bound to it end before the lists that
  // their lambdas fill are gone.
  QObject context;
};

using EnginePlayerTest = EngineTest;

TEST_F(EnginePlayerTest, BuffersPlaysAndCompletes) {
  Heard heard;
  // A start this close to the end lets the film run out by itself within the wait.
  ASSERT_TRUE(heard.plays({.url = peers.filmUrl(), .start = 178}));
  EXPECT_TRUE(heard.engine->hasPicture());
  ASSERT_TRUE(waitUntil([&] { return !heard.engine->isPlaying(); }));

  // The match is exact in order and number, so a repeated signal fails too. The wait above ends on
  // the playing state because that is the last to change.
  EXPECT_THAT(heard.states, ElementsAre("+playing", "+buffering", "-completed", "-buffering",
                                        "+completed", "-playing"));
  EXPECT_NEAR(heard.positions.first(), 178, 1);
  EXPECT_THAT(heard.errors, IsEmpty());
}

TEST_F(EnginePlayerTest, TellsANewStreamsValuesAnewAndNoneOfTheOld) {
  Heard heard;
  ASSERT_TRUE(heard.plays({.url = peers.filmUrl(0), .start = 20}));
  // Only the positions are cleared. A late report from the first film, at about 20, would break
  // the check for 99, while the durations must show exactly one entry for each of the two opens.
  heard.positions.clear();
  ASSERT_TRUE(heard.plays({.url = peers.filmUrl(1), .start = 100}));
  EXPECT_THAT(heard.positions, testing::Each(testing::Ge(99)));
  EXPECT_THAT(heard.durations, ElementsAre(Peers::filmSeconds, Peers::filmSeconds));

  ASSERT_TRUE(heard.plays({.url = peers.filmUrl(0)}));
  EXPECT_LT(heard.engine->position(), 10) << "the start of an earlier open has stuck";
}

TEST_F(EnginePlayerTest, HearsOfRefusalsAlsoWhereAnotherInstanceCameFirst) {
  ensureMediaEngine();
  // FFmpeg has one log callback for the whole process, so an instance initialised earlier could
  // draw off the lines that the tested engine needs. This one lives until the test ends.
  const MpvInstance measuring = createMpv();
  ASSERT_EQ(mpv_initialize(measuring.get()), 0);
  peers.setFault("/movie/", {.status = 404});
  Heard heard;
  QStringList lines;
  QObject::connect(heard.engine.get(), &EnginePlayer::logged, &heard.context,
                   [&](const EngineLogLine& line) { lines << line.text; });
  heard.engine->open({.url = peers.filmUrl()});
  ASSERT_TRUE(waitUntil([&] { return heard.failures > 0; }));
  EXPECT_TRUE(lines.join(u' ').contains("HTTP error 404"));
}

TEST_F(EnginePlayerTest, IntroducesItselfAnewToAProviderThatRefusesStrangers) {
  peers.setFault("/movie/", refusalOfStrangers());
  Heard heard;
  ASSERT_TRUE(heard.plays({.url = peers.filmUrl(0)}));
  EXPECT_THAT(heard.errors, IsEmpty());
  ASSERT_TRUE(heard.plays({.url = peers.filmUrl(1)}));
  // Even the first request for the second film must carry the accepted name: what the first film's
  // refusal taught is kept, not learned again.
  for (const auto& request : peers.requests(QUrl(peers.filmUrl(1)).path()))
    EXPECT_EQ(request.header("User-Agent"), ProgramName::wellKnown);
}

TEST_F(EnginePlayerTest, ListsTracksAndGivesSubtitlesAsText) {
  Heard heard;
  ASSERT_TRUE(heard.plays({.url = peers.filmUrl()}));
  const auto audio = heard.engine->tracks().of(EngineTrack::Type::Audio);
  ASSERT_EQ(audio.size(), 2);
  EXPECT_EQ(audio[1].language, "eng");

  heard.engine->selectTrack(EngineTrack::Type::Audio, audio[1].id);
  heard.engine->selectTrack(EngineTrack::Type::Subtitle, "2");
  // Selecting a track takes effect later, and a subtitle shows only once its line is due, so both
  // are waited for together.
  EXPECT_TRUE(waitUntil([&] {
    return heard.engine->tracks().selectedId(EngineTrack::Type::Audio) == audio[1].id &&
           heard.engine->subtitleText().startsWith("The pass");
  }));
  EXPECT_EQ(wait(heard.engine->read("no-such-property")), "");
}

TEST_F(EnginePlayerTest, DrawsSubtitlesItselfOnlyWhenTheyArePictures) {
  const auto emptyBluRaySegment = QByteArray::fromHex("5047 00000000 00000000 80 0000");
  Heard heard;
  ASSERT_TRUE(heard.plays({.url = peers.filmUrl()}));
  // mpv selects a track added this way unless told otherwise, so the first check needs no
  // selectTrack(). Going back to track 1 must then switch mpv's own drawing off again.
  heard.engine->command({"sub-add", peers.serve("/fre.sup", emptyBluRaySegment.repeated(8))});
  EXPECT_TRUE(waitUntil([&] { return wait(heard.engine->read("sub-visibility")) == "yes"; }));
  heard.engine->selectTrack(EngineTrack::Type::Subtitle, "1");
  EXPECT_TRUE(waitUntil([&] { return wait(heard.engine->read("sub-visibility")) == "no"; }));
}

TEST_F(EnginePlayerTest, IsLedToNoServerOfThisMachineFromOutside) {
  // This guard objects to no address. That the film plays through it shows that proxy and redirect
  // work, so the failure further down comes from the rules of the regular guard.
  InnerGuard open([](const QHostAddress&) { return false; });
  Heard heard;
  heard.engine->set("http-proxy", open.address());
  EXPECT_TRUE(heard.plays({.url = peers.filmUrl(), .start = 100})); // behind a redirect

  peers.clearRequests();
  heard.engine->set("http-proxy", InnerGuard::get().address());
  heard.engine->open({.url = peers.filmUrl(1)});
  EXPECT_TRUE(waitUntil([&] { return heard.failures > 0; }));
  // A failed load alone would not do: the request must not even have reached the server, which is
  // why the earlier ones were cleared.
  EXPECT_EQ(peers.count(), 0);
}

TEST_F(EnginePlayerTest, SendsTheHeadersOfAnAddressWithAllItsRequestsAndNoOthers) {
  // The agent holds spaces, brackets and a comma, and must arrive whole instead of being split at
  // one of them.
  const QString headers = "|User-Agent=Hearth/2.1 (TV, 4K)&Referer=http://watch.test/tv";
  Heard heard;
  ASSERT_TRUE(heard.plays({.url = peers.liveUrl() + "?guarded=1" + headers, .takeUp = atOnce}));
  ASSERT_TRUE(heard.plays({.url = peers.liveUrl(0, "m3u8") + headers}));
  EXPECT_EQ(peers.requests("mpegts").last().header("User-Agent"), "Hearth/2.1 (TV, 4K)");
  // An address without headers follows on the same engine, to show that the Referer of the last
  // one does not stick.
  ASSERT_TRUE(heard.plays({.url = peers.liveUrl(1)}));
  EXPECT_EQ(peers.requests().last().header("Referer"), "");
}

TEST_F(EnginePlayerTest, ReportsTheErrorOfALoadBeforeItsFailure) {
  peers.setFault("/movie/", {.status = 404});
  for (const QString& url : {peers.filmUrl(), u"file:///etc/hostname"_qs, u"av://lavfi:sine"_qs}) {
    Heard heard;
    heard.engine->open({.url = url});
    // The error is counted at the moment the failure shows, so one that came later would be
    // missing here. The three addresses fail in different ways: by a server's answer, as a local
    // file and as a generated source.
    ASSERT_TRUE(waitUntil([&] { return heard.failures == 1; })) << url;
    EXPECT_EQ(heard.errors.size(), 1) << heard.errors.join('\n');
    EXPECT_FALSE(heard.engine->isBuffering());
    EXPECT_THAT(heard.positions, IsEmpty());
  }
  EXPECT_EQ(peers.count("/movie/"), 1) << "a helper program has asked too";
}

TEST_F(EnginePlayerTest, AStopEndsEvenAnOpenThatGetsNoAnswer) {
  peers.setFault("/live/", {.silent = true});
  Heard heard;
  heard.engine->open({.url = peers.liveUrl()});
  // The stop must meet an open that is already waiting for its answer, not one that has yet to
  // send its request.
  ASSERT_TRUE(waitUntil([&] { return peers.count("/live/") == 1; }));
  wait(asTask(heard.engine->stop()), 10s);
  // A load that was stopped does not count as one that failed.
  EXPECT_EQ(heard.failures, 0);
}

TEST_F(EnginePlayerTest, ASingleConnectionIsHandedOverWithoutARefusal) {
  constexpr auto account = Account::OneConnection;
  // The limit is made known beforehand, so the engines can arrange the handover among themselves
  // without a refusal to learn it from.
  ProviderLines::get().noteLimit(LineAccount::ofAddress(peers.address()), 1);
  Heard preview;
  Heard player;
  ASSERT_TRUE(preview.plays({.url = peers.liveUrl(0, "ts", account)}));
  ASSERT_TRUE(player.plays({.url = peers.liveUrl(1, "ts", account)}));
  EXPECT_FALSE(preview.engine->isPlaying());
  EXPECT_EQ(peers.openStreams(account), 1);
  EXPECT_EQ(peers.refusedStreams(), 0);

  // With the clock standing still, a pause timed by it would never end, so playing at all proves
  // that there was none.
  Clock::freeze(); // the same stream again waits for nothing
  EXPECT_TRUE(preview.plays({.url = peers.liveUrl(1, "ts", account)}));
}

TEST_F(EnginePlayerTest, TwoPlayOnTwoLinesAndAThirdGetsItsTurnByPrecedence) {
  const LineAccount account{"two lines"};
  // The server enforces the same limit of two. A third stream sent too early would therefore show
  // in the count of refusals at the end.
  peers.setConnectionLimit(Account::Good, 2);
  ProviderLines::get().noteLimit(account, 2);
  const auto stream = [&](int channel, LineUse use) {
    return EngineStream{.url = peers.liveUrl(channel),
                        .line = {{account, use, peers.liveUrl(channel)}}};
  };
  Heard preview, cell, secondCell, thirdCell;
  ASSERT_TRUE(preview.plays(stream(0, LineUse::Preview)));
  ASSERT_TRUE(cell.plays(stream(1, LineUse::Cell)));
  EXPECT_EQ(peers.openStreams(), 2);

  // Both lines are taken, and the preview has to give way to the new cell while the first cell
  // goes on.
  ASSERT_TRUE(secondCell.plays(stream(2, LineUse::Cell)));
  EXPECT_FALSE(preview.engine->isPlaying());

  // Now two cells hold the lines, and a third of equal rank may not push either out. It fails, and
  // names both as its blockers.
  thirdCell.engine->open(stream(3, LineUse::Cell));
  ASSERT_TRUE(waitUntil([&] { return thirdCell.failures == 1; }));
  EXPECT_EQ(thirdCell.engine->blockers().size(), 2);
  EXPECT_TRUE(cell.engine->isPlaying() && secondCell.engine->isPlaying());
  EXPECT_EQ(peers.refusedStreams(Account::Good), 0);
}

TEST_F(EnginePlayerTest, PlaysALocalFileOnlyWhenItIsOurs) {
  // A space, '#' and '%' would be misread if the path were parsed as a web address without
  // escaping.
  QTemporaryFile file(QDir::temp().filePath("a film #1 100% XXXXXX.mkv"));
  ASSERT_TRUE(file.open());
  file.write(wait(Http::send({.url = peers.episodeUrl()}))->body);
  file.close();
  Heard heard;
  EXPECT_TRUE(heard.plays({.localFile = file.fileName()}));

  // The list names the very file that has just played. What makes it fail is that a served list
  // points to it, not the file itself.
  const QByteArray list =
      "#EXTM3U\n#EXT-X-TARGETDURATION:24\n#EXTINF:24,\nfile:" + file.fileName().toUtf8() +
      "\n#EXT-X-ENDLIST\n";
  heard.engine->open({.url = peers.serve("/prying.m3u8", list)});
  EXPECT_TRUE(waitUntil([&] { return heard.failures == 1; }));
}

TEST_F(EnginePlayerTest, AnUnknownLimitCostsRefusalsThatNobodySeesWhateverTheirShape) {
  for (const auto refusal :
       {Refusal::Forbidden, Refusal::NotFound, Refusal::Nothing, Refusal::Clip}) {
    SCOPED_TRACE(int(refusal));
    peers.setLineHabits(Account::OneConnection, {.refusal = refusal});
    // Each round has an account name of its own, so a limit learned in one round cannot spare the
    // next its refusals.
    const LineAccount account{QString::number(int(refusal))};
    ASSERT_TRUE(waitUntil([&] { return peers.openStreams(Account::OneConnection) == 0; }));
    Clock::advance(1s); // that one is forgotten
    // The server keeps counting through the rounds, so only the difference belongs to this one.
    const int refusedBefore = peers.refusedStreams();
    Heard heard;
    int links = 0;
    for (int channel = 0; channel < 3; ++channel) {
      const QString url = peers.liveUrl(channel, "ts", Account::OneConnection);
      const LinkMaker renew = [&links, url]() -> QCoro::Task<QString> {
        ++links;
        // The address goes in as a parameter because a coroutine copies those into its frame. A
        // capture would live in the lambda object, which may be gone when the coroutine resumes.
        return [](QString link) -> QCoro::Task<QString> { co_return link; }(url);
      };
      heard.engine->open(
          {.url = {url, renew}, .line = {{account, LineUse::Viewer, url}}, .takeUp = atOnce});
      // A refusal may come as a clip that plays like a channel. Its picture height gives it away,
      // so it is not taken for success.
      ASSERT_TRUE(waitUntil([&] {
        return heard.engine->position() > 0 && !heard.engine->isBuffering() &&
               heard.engine->videoSize().height() != Peers::refusalHeight;
      }));
    }
    const int refused = peers.refusedStreams() - refusedBefore;
    EXPECT_LE(refused, refusal == Refusal::Clip ? 1 : 4);
    EXPECT_EQ(links, refused) << "a new link for each new try";
    EXPECT_THAT(heard.errors, IsEmpty());
    EXPECT_FALSE(heard.states.contains("+completed"));
    EXPECT_EQ(heard.failures, 0);
  }
}

TEST_F(EnginePlayerTest, FindsWhatAListNamesByItsPlaceBesideTheList) {
  const auto film = wait(Http::fetch({.url = peers.filmUrl()}));
  ASSERT_TRUE(film);
  // The film lies in the same folder as the lists, which name it by file name alone. It is found
  // only if that name is resolved against the list's address.
  peers.serve("/own/film.mkv", film->body);
  const char* const radio = "#EXTM3U\n#EXTINF:-1,Radio\nfilm.mkv\n";
  const char* const dash =
      R"(<?xml version="1.0"?><MPD xmlns="urn:mpeg:dash:schema:mpd:2011" type="static"
           profiles="urn:mpeg:dash:profile:isoff-on-demand:2011" minBufferTime="PT2S"
           mediaPresentationDuration="PT180S"><Period><AdaptationSet mimeType="video/x-matroska"
           ><Representation id="1" bandwidth="500000"><BaseURL>film.mkv</BaseURL></Representation
           ></AdaptationSet></Period></MPD>)";
  // Each kind of list is served once under a telling file ending and once without, where the
  // address gives no hint of what it is.
  const struct {
    const char *path, *type, *list;
  } cases[]{{"/own/radio.m3u", "audio/x-mpegurl", radio},
            {"/own/listen", "audio/x-mpegurl", radio},
            {"/own/channel.mpd", "application/dash+xml", dash},
            {"/own/live", "application/dash+xml", dash}};
  for (const auto& [path, type, list] : cases) {
    SCOPED_TRACE(path);
    Heard heard;
    EXPECT_TRUE(heard.plays({.url = peers.serve(path, list, type), .takeUp = atOnce}));
    EXPECT_LE(peers.count(path), 4);
  }
}

TEST_F(EnginePlayerTest, TeardownStopsAtOnceAndDestroysInOrderAfterARest) {
  Heard first;
  Heard second;
  ASSERT_TRUE(second.plays({.url = peers.liveUrl()}));
  Clock::freeze();
  QList<int> order;
  const auto one = SafePlayer::dispose(first.engine);
  const auto two = SafePlayer::dispose(second.engine);
  // Disposing a second time must join the teardown under way. This callback is registered before
  // the other, yet has to run after it: the order of disposal counts.
  whenDone(asTask(SafePlayer::dispose(second.engine)), [&](auto) { order << 2; });
  whenDone(asTask(one), [&](auto) { order << 1; });

  ASSERT_TRUE(waitUntil([&] { return peers.openStreams() == 0; }));
  // The streams have ended while the clock stood still, but the core must outlast 349 ms of rest
  // before it is destroyed.
  Clock::advance(349ms);
  EXPECT_TRUE(first.engine->core());
  ASSERT_TRUE(hurryUntil([&] { return order.size() == 2; }));
  EXPECT_THAT(order, ElementsAre(1, 2));
  EXPECT_TRUE(wait(SafePlayer::awaitRelease(two)));
  // Reading from an engine without a core answers with an empty text and does not hang.
  EXPECT_EQ(wait(second.engine->read("pause")), "");
}

TEST_F(EnginePlayerTest, AParkedEngineWaitsFiveSecondsForItsItem) {
  const auto engine = EnginePlayer::create();
  playerCarry().give(engine, "7");
  // Asking for another item gives nothing and leaves the parked engine where it is, as the next
  // line shows.
  EXPECT_FALSE(playerCarry().take("8"));
  EXPECT_EQ(playerCarry().take("7"), engine);

  playerCarry().give(engine, "7");
  Clock::advance(5s);
  EXPECT_FALSE(playerCarry().take("7"));
  // An engine that nobody fetched in time is not just forgotten: its core is taken down as well.
  EXPECT_TRUE(hurryUntil([&] { return !engine->core(); }));
}

} // namespace
