/*
 * Runs the download queue against test servers that are told how to misbehave, and compares the
 * files with the bytes that were served. A test sets a fault for the addresses that contain a
 * given text, starts or resumes titles, and waits for a status, an error or a number of bytes.
 * Many then clear the fault and expect the title to be completed from what was there. As retries
 * take minutes, the clock is frozen, moved by hand or run fast.
 */
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "downloads/offline.h"
#include "downloads/tests/fixture.h"
#include "downloads/transfer/file_fetch.h"
#include "downloads/views/download_list.h"
#include "downloads/views/download_offer.h"
#include "peers/habits.h"
#include "sources/lines/provider_lines.h"
#include "store/playback_presence.h"
#include "support/secret_search.h"
#include "ui/testing/test_window.h"

#include <QDir>
#include <csignal>
#ifdef Q_OS_LINUX
#include <sys/resource.h>
#endif

using enum DlStatus;
using testing::HasSubstr;

namespace {

// Starts the queue on a store that is ready but holds no downloads. Tests that put records into
// the store first use QueueTest and call init themselves.
struct Queue : QueueTest {
  Queue() { queue.init(); }
  /// Leaves the download paused with its first 100,000 bytes.
  void begin(const QString& id, const QString& url) {
    // The server falls silent after exactly this many bytes, so the pause comes at a known place
    // and not somewhere in a running transfer.
    peers.setFault("/files/", {.stallAfter = 100'000});
    start(id, url);
    ASSERT_TRUE(holds(id, 100'000));
    queue.pause(id);
    // Waits for the line too: the old transfer has let go of it only some time after the pause,
    // and must not mix with what the test does next.
    ASSERT_TRUE(waitUntil([&] { return record(id).received == 100'000 && isLineFree(url); }));
    peers.clearFaults();
  }
  static bool isLineFree(const QString& url) {
    return ProviderLines::get().holders(LineAccount::ofAddress(url)).isEmpty();
  }
};

// Each case leaves 100,000 bytes, lets the resumed title fail, and then starts it again. The
// failure may neither shorten nor lengthen the file, and the second start has to ask for the rest
// only.
TEST_F(Queue, ARefusalFailsAfterAMinuteOfTriesAndKeepsTheBytes) {
  const std::pair<Fault, const char*> cases[] = {
      {{.status = 404}, "File not found at the provider"},
      {{.status = 403}, "HTTP 403"},
      {{.cutAfter = 0}, "Transfer interrupted"}, // the film is shorter than its server says
      {{.body = "#EXTM3U\n"}, "can be watched, but not saved"},
  };
  const FastClock clock(1s);
  for (int number = 0; const auto& [fault, sentence] : cases) {
    const QString id = QString::number(++number);
    begin(id, peers.serve("/files/" + id + ".mkv", film));
    peers.setFault("/files/" + id, fault);
    const Millis began = Clock::steady();
    queue.resume(id);
    ASSERT_TRUE(ends(id));
    EXPECT_THAT(DownloadRow::of(record(id)).line.toStdString(), HasSubstr(sentence));
    EXPECT_EQ(contentOf(id).size(), 100'000) << sentence;
    // A refusal may just mean that the line is in use, so it is tried again for at least a minute.
    // The case with a body is a playlist in place of a file, where waiting would not help, and
    // fails sooner.
    EXPECT_EQ(Clock::steady() - began >= 1min, !fault.body) << "the line may be taken";
    EXPECT_LT(Clock::steady() - began, 3min);

    peers.clearFaults();
    // The second argument is no address at all: the title can only be completed if the record
    // keeps the one it has.
    start(id, "as the title's page asks again");
    ASSERT_TRUE(becomes(id, done));
    EXPECT_TRUE(contentOf(id) == film) << sentence;
    EXPECT_EQ(peers.requests("/files/").last().header("Range"), "bytes=100000-");
  }
}

TEST_F(Queue, ASlowServerIsAskedForTheRestForAsLongAsItTakes) {
  begin("a", peers.serve("/files/a", film));
  // The server accepts the request but sends not a single byte.
  peers.setFault("/files/", {.stallAfter = 0});
  const FastClock clock;
  queue.resume("a");
  const Millis began = Clock::steady();
  ASSERT_TRUE(waitUntil([&] {
    FileFetch::worker().post([] { Clock::advance(500ms); }); // which has timers of its own
    // The refusals in the test above end within three minutes; silence has to be borne for more
    // than six.
    return Clock::steady() - began > 6min;
  }));
  peers.clearFaults();
  EXPECT_TRUE(becomes("a", done)) << record("a").error;
}

TEST_F(Queue, ARefusedTitleMayBeRemovedWhileItsAccountIsAskedFor) {
  const Source source = add(peers.panel());
  peers.setFault("/movie/", {.status = 403});
  // The panel does not answer, so the question about the account stays open while the title is
  // removed.
  peers.setFault("player_api.php", {.silent = true});
  const QString id = QString::number(peers.household().films[0].id);
  queue.start({.item = {.id = id, .ext = "mp4"}, .sourceId = source.id});
  {
    // The clock runs fast in this block only, to get past the retries; afterwards the open
    // question must not run into its timeout before the removal.
    const FastClock clock;
    ASSERT_TRUE(waitUntil([&] { return peers.count("/movie/") > 0; }));
  }
  ASSERT_TRUE(waitUntil([&] { return peers.requests().last().path().endsWith("player_api.php"); }));
  queue.remove(record(id).key());
  settle();
  // There is nothing to compare here: a late end of the question that still touched the removed
  // record could show as a crash.
  Clock::advance(5s); // nobody answers
  settle();
}

TEST_F(Queue, ATitleThatIsRefusedForLongLetsTheOthersPass) {
  const FastClock clock(1s);
  peers.setFault("/files/a", {.status = 503});
  QList<DownloadWish> wishes;
  for (const QString id : {"a", "b", "c"})
    wishes << DownloadWish{.item = {.id = id}, .url = peers.serve("/files/" + id, film)};
  queue.startMany(wishes);
  ASSERT_TRUE(becomes("c", done));
  // The wishes run in order, so b is done before c, while a has been passed over without failing.
  EXPECT_TRUE(record("b").status == done && record("a").isUnderWay());
  peers.clearFaults();
  EXPECT_TRUE(becomes("a", done));
}

TEST_F(Queue, AServerMayCutAsOftenAsItLikesWhileBytesCome) {
  const FastClock clock;
  const QByteArray large = noise(3'000'000);
  // 3,000,000 bytes in pieces of 300,000 take at least ten connections. Each brings new bytes, so
  // the cuts never add up to a failure.
  peers.setFault("/files/", {.cutAfter = 300'000});
  start("a", peers.serve("/files/a.mkv", large));
  ASSERT_TRUE(becomes("a", done));
  EXPECT_TRUE(contentOf("a") == large);

  // Without ranges every connection begins at byte 0 again and brings the same 300,000 bytes, so
  // the title has to fail instead of going round for ever. What has arrived is kept.
  peers.setFault("/files/", {.cutAfter = 300'000, .ignoreRange = true});
  const FastClock faster(2s);
  start("b", peers.serve("/files/b.mkv", large));
  EXPECT_TRUE(becomes("b", failed)) << "bytes that come again are no progress";
  EXPECT_EQ(contentOf("b").size(), 300'000);
}

TEST_F(Queue, LeavesTheLineToAnotherScreenThatTakesItBack) {
  Clock::freeze();
  const QString url = peers.serve("/files/film.mkv", film);
  // The last one to four characters of the address, "v" to ".mkv", make four separate faults that
  // each work once. The film is thus cut at a different size each time, as when another screen
  // keeps taking the line.
  for (int cut = 1; cut <= 4; ++cut)
    peers.setFault(url.right(cut), {.cutAfter = 40'000 + 1000 * cut, .times = 1});
  start("film", url);
  ASSERT_TRUE(waitUntil([&] {
    // Time moves only between connections, so to the queue no time passes while one is open.
    if (isLineFree(url)) Clock::advance(100ms); // each connection is cut at once
    return record("film").error.startsWith("Another screen");
  }));
  const int asked = peers.count("/files/");
  Clock::advance(1min);
  settle();
  // For a whole minute the title stays in the queue and no request is sent, which leaves the line
  // to the other screen.
  EXPECT_EQ(std::pair(record("film").status, peers.count("/files/")), std::pair(queued, asked));
  const FastClock clock(1min);
  ASSERT_TRUE(becomes("film", done));
  EXPECT_TRUE(contentOf("film") == film);
}

TEST_F(Queue, APauseHoldsWhileThePanelIsStillAskedWhyTheStreamHasEnded) {
  Clock::freeze();
  const Source source = add(peers.panel());
  const QString url = peers.serve("/files/film.mkv", film);
  for (int cut = 1; cut <= 3; ++cut)
    peers.setFault(url.right(cut), {.cutAfter = 40'000 + 1000 * cut, .times = 1});
  // The first question is answered, and the second, asked after the stream was cut, stays open.
  peers.setFault("player_api", {.silent = true, .after = 1}); // the start asks for a line
  queue.start({.item = {.id = "film"}, .sourceId = source.id, .url = url});
  ASSERT_TRUE(waitUntil([&] {
    if (isLineFree(url)) Clock::advance(100ms);
    // The second question is now on its way, and the pause falls into the middle of it.
    return peers.count("player_api") == 2;
  }));
  queue.pause(record("film").key());
  for (int question = 0; question < 2; ++question) { // to the panel, then to its server
    Clock::advance(5s);
    settle();
  }
  // The two questions have run out after the pause. Their outcome may neither put the title back
  // into the queue nor leave an error on it.
  EXPECT_EQ(std::pair(record("film").status, record("film").error), std::pair(paused, QString()));
}

/// What a provider answers in place of the file that it has begun to send.
TEST_F(Queue, NoByteIsLostForAnAnswerThatIsNotTheSameFile) {
  QFile clipFile(QString(clipsFolder) + "/refusal.ts");
  ASSERT_TRUE(clipFile.open(QFile::ReadOnly));
  const QByteArray clip = clipFile.readAll();
  // Serving other bytes under the same path replaces what was there, as a provider does that sends
  // a clip in place of the film.
  const auto serve = [&](const QByteArray& bytes) { return peers.serve("/files/a.mkv", bytes); };
  const std::pair<const char*, std::function<void()>> answers[] = {
      {"a clip", [&] { serve(clip); }},
      {"a clip that knows no ranges",
       [&] {
         serve(clip);
         peers.setFault("/files/", {.ignoreRange = true});
       }},
      {"a clip without a length",
       [&] {
         serve(clip);
         peers.setFault("/files/", {.ignoreRange = true, .noLength = true});
       }},
      {"a few words",
       [&] { peers.setFault("/files/", {.body = "Too many users", .type = "video/mp4"}); }},
      {"a page", [&] { peers.setFault("/files/", {.body = "<html>" + QByteArray(70'000, ' ')}); }},
  };
  const FastClock clock;
  for (int number = 0; const auto& [name, answer] : answers) {
    const QString id = QString::number(++number);
    begin(id, serve(film));
    // The connection ends with this object, so each answer is watched only during its own round.
    const QObject watch;
    QObject::connect(&queue, &Downloads::changed, &watch, [&] {
      EXPECT_EQ(record(id).total, film.size()) << name; // of which the viewer is shown a part
    });
    answer();
    queue.resume(id);
    EXPECT_TRUE(waitUntil([&] { return !record(id).error.isEmpty(); })) << name;
    EXPECT_EQ(record(id).status, queued) << name;
    // The file still has exactly the 100,000 bytes from before, all of them the film's: nothing of
    // the answer was added and nothing was cut away.
    EXPECT_TRUE(film.startsWith(contentOf(id)) && contentOf(id).size() == 100'000) << name;
    peers.clearFaults();
    serve(film);
    EXPECT_TRUE(becomes(id, done)) << name;
    EXPECT_TRUE(contentOf(id) == film) << name;
  }
}

TEST_F(Queue, AClipAsLongAsAShortTitleIsKnownWhereTheFilmLastsLonger) {
  const FastClock clock;
  const QString url = peers.serve(
      "/files/a.ts", Files::read(QString(clipsFolder) + "/fields.ts").valueOr({}), "video/mp2t");
  // The film is said to last 90 minutes, and so little data cannot be that much; the queue takes
  // it for a refusal and waits.
  queue.start({.item = {.id = "long"}, .url = url, .minutes = 90});
  ASSERT_TRUE(waitUntil([&] { return !record("long").error.isEmpty(); }));
  for (const QString id : {"short", "another"}) { // which may be the same film
    // These two have no length to compare with, so the same bytes count as the whole title.
    start(id, url);
    ASSERT_TRUE(becomes(id, done));
  }
  peers.serve("/files/a.ts", film);
  EXPECT_TRUE(becomes("long", done));
  EXPECT_TRUE(contentOf("long") == film);
  // The size is checked as well, since two empty files would be equal too.
  EXPECT_TRUE(contentOf("short") == contentOf("another") && contentOf("short").size() > 100'000);
}

TEST_F(Queue, AFileThatTheProviderHasReplacedTakesThePlaceOnceItIsWhole) {
  // With ranges the new file can go on after each cut; without them every try begins at its first
  // byte.
  for (const bool hasRanges : {true, false}) {
    const QString id = hasRanges ? "a" : "b";
    begin(id, peers.serve("/files/a.mkv", film));
    const QByteArray other = noise(900'000, 2);
    peers.serve("/files/a.mkv", other);
    // Two cuts at 500,000 of the 900,000 bytes leave the new file incomplete for a while, which is
    // the state that is looked at below.
    peers.setFault("/files/", {.cutAfter = 500'000, .ignoreRange = !hasRanges, .times = 2});
    const FastClock clock;
    queue.resume(id);
    ASSERT_TRUE(waitUntil([&] { return fileOf(id).size() >= 500'000; }));
    // fileOf finds the part that was written last. Nothing may stand under the final name before
    // the new file is whole.
    EXPECT_FALSE(QFile::exists(record(id).filePath));
    ASSERT_TRUE(becomes(id, done));
    EXPECT_TRUE(contentOf(id) == other);
    EXPECT_EQ(QDir(downloadsFolder()).entryList({"*.part"}), QStringList());
  }
}

TEST_F(Queue, AProviderThatIsAwayOrBusyForAMinuteFailsNothing) {
  // Too many requests, a bad gateway, an empty answer and a short message: each tells something
  // about the provider and nothing about the title.
  const Fault cases[] = {
      {.status = 429}, {.status = 502}, {.body = ""}, {.body = R"({"error":"busy"})"}};
  Clock::freeze();
  for (int number = 0; const Fault& fault : cases) {
    const QString id = QString::number(++number), other = id + "b";
    Clock::advance(2 * Downloads::calm);
    peers.setFault("/files/", fault);
    start(id, peers.serve("/files/" + id, film));
    start(other, peers.serve("/files/" + other, film));
    ASSERT_TRUE(waitUntil([&] { return !record(id).error.isEmpty(); }));
    EXPECT_EQ(std::pair(record(id).status, record(other).status), std::pair(queued, queued));
    // The second title is not even asked for, because the trouble lies with the provider both
    // share. The clock is frozen, so this is the state right after the first answer.
    EXPECT_EQ(peers.count("/files/" + other), 0);
    peers.clearFaults();
    const FastClock clock;
    EXPECT_TRUE(becomes(id, done) && becomes(other, done)) << number;
  }
}

TEST_F(Queue, ATitleWithoutALinkFailsOnlyWhereItsSourceIsThereAndNotBusy) {
  const QString away = "network error", busy = FetchEnd{FetchEnd::NoLink}.textWhileWaiting();
  // The source, the request that goes wrong, how it does, and the reason that the viewer is shown
  // while the queue waits.
  const std::tuple<Peers::Source, const char*, Fault, QString> cases[] = {
      {peers.playlist(), "get.php", {.hangUp = true}, away},
      {peers.playlist(), "get.php", routersPage(), away},
      {peers.portal(), "create_link", busyAnswer(), busy}};
  const FastClock clock(2s);
  for (int number = 0; const auto& [typed, match, fault, reason] : cases) {
    const Source source = add(typed);
    // The running number picks another film in each round, so no round meets the record of an
    // earlier one.
    const MediaItem film = wait(Catalog(source).catalogGroups(MediaKind::vod))->at(number++).item;
    // Without this the link would come from the playlist in memory, and the fault would not be
    // met.
    if (source.type == SourceType::m3u) Catalog::forget(source.id); // as when the program starts
    peers.setFault(match, fault);
    queue.start({.item = film, .sourceId = source.id});
    const Millis began = Clock::steady();
    ASSERT_TRUE(waitUntil([&] { return Clock::steady() - began > 2min; }));
    EXPECT_TRUE(record(film.id).isUnderWay());
    EXPECT_TRUE(waitUntil([&] { return record(film.id).error == reason; })) << "between two tries";
    peers.clearFaults();
    EXPECT_TRUE(becomes(film.id, done)) << record(film.id).error;
  }
  // This source answers and simply does not have the title. Waiting cannot change that, so it
  // fails.
  queue.start({.item = {.id = "gone"}, .sourceId = "m3u"});
  ASSERT_TRUE(becomes("gone", failed));
  EXPECT_EQ(record("gone").error, "The source gives no link for this title.");
}

TEST_F(Queue, APauseHoldsUpNobodyWhileASourceSaysNothing) {
  const Source source = add(peers.portal());
  const auto films = *wait(Catalog(source).catalogGroups(MediaKind::vod));
  const auto hasLine = [&] {
    return !ProviderLines::get().holders(LineAccount::of(source)).isEmpty();
  };
  peers.setFault("load.php", {.silent = true});
  Clock::freeze();
  // The first round pauses while the link is awaited and the line is held, the second after the
  // queue has given up the line and only asks whether the source is there.
  for (const bool isLinkAwaited : {true, false}) { // else whether the source is there at all
    Clock::advance(2 * Downloads::calm);
    peers.clearRequests();
    // A bool as index: film 1 in the first round, film 0 in the second.
    const QString id = films[isLinkAwaited].item.id;
    queue.start({.item = films[isLinkAwaited].item, .sourceId = source.id});
    ASSERT_TRUE(waitUntil([&] { return peers.count("create_link") > 0; }));
    ASSERT_TRUE(waitUntil([&] {
      // In the first round the clock stands still, so the link is still awaited. In the second it
      // moves until the line is let go.
      if (!isLinkAwaited) Clock::advance(500ms);
      return hasLine() == isLinkAwaited;
    }));
    queue.pause(record(id).key());
    start("after " + id, peers.serve("/files/a", film));
    // The next title has to run although the paused one's question was never answered; the frozen
    // clock brings no timeout that could help.
    EXPECT_TRUE(becomes("after " + id, done)) << isLinkAwaited;
  }
}

TEST_F(Queue, AnotherContainerIsAskedForWhereNothingHasArrivedAndIsRemembered) {
  const QString url = peers.serve("/files/a.avi", film);
  // Only the avi exists. The queue finds it after the mkv is missing, and the record then holds
  // the address that worked, with its query.
  start("a", peers.address() + "/files/a.mkv?x=1");
  ASSERT_TRUE(becomes("a", done));
  EXPECT_TRUE(contentOf("a") == film);
  EXPECT_EQ(record("a").url, url + "?x=1");

  begin("b", peers.serve("/files/b.mkv", film));
  peers.setFault("/files/b.mkv", {.status = 404});
  queue.resume("b");
  ASSERT_TRUE(waitUntil([&] { return !record("b").error.isEmpty(); }));
  // 100,000 bytes of the mkv are there already. The avi would be another file and could not go on
  // from them, so it is not asked for.
  EXPECT_EQ(peers.count("/files/b.avi"), 0);
}

TEST_F(Queue, APartialFileThatIsCompleteIsDoneAndOneThatIsTooLongIsFetchedAnew) {
  // A file of the full length needs no request at all. One that is four bytes longer than the film
  // cannot be continued, and a single request fetches it anew.
  for (const auto& [id, content] : {std::pair("whole", film), {"long", film + "more"}}) {
    begin(id, peers.serve("/files/a.mkv", film));
    ASSERT_TRUE(Files::writeAtomic(record(id).filePath, content));
    peers.clearRequests();
    queue.resume(id);
    ASSERT_TRUE(becomes(id, done));
    EXPECT_TRUE(contentOf(id) == film);
    EXPECT_EQ(peers.count("/files/"), content == film ? 0 : 1);
  }
}

TEST_F(Queue, ATitleIsDoneAlsoWhereMoreWasAnnouncedThanThereIs) {
  // The server announces 400,500 bytes and has only 400,000, so the missing ones never come,
  // however often they are asked for.
  peers.setFault("/files/", {.excess = 500});
  start("a", peers.serve("/files/a.mkv", film));
  const FastClock clock;
  ASSERT_TRUE(becomes("a", done));
  EXPECT_TRUE(contentOf("a") == film);
  EXPECT_EQ(QDir(downloadsFolder()).entryList({"*.part"}), QStringList());
}

#ifdef Q_OS_LINUX
TEST_F(Queue, AFullDiskAndAVanishedFolderAreToldAndCanBeRetried) {
  // A limit for every file of the process: what passes it is cut short, as on a full disk.
  std::signal(SIGXFSZ, SIG_IGN);
  // By default SIGXFSZ ends the process; with the signal ignored, a write past the limit fails
  // instead. Only the soft limit is lowered, so that it can be raised again to what room holds.
  rlimit room{};
  getrlimit(RLIMIT_FSIZE, &room);
  const rlimit little{100'000, room.rlim_max};
  setrlimit(RLIMIT_FSIZE, &little);
  queue.startMany({{.item = {.id = "a"}, .url = peers.serve("/files/a.mkv", film)},
                   {.item = {.id = "next"}, .url = peers.serve("/files/next.mkv", film)}});
  ASSERT_TRUE(becomes("a", failed));
  Clock::advance(50s);
  // A full disk would fail the next title as well, so it is held back: still waiting after 50
  // seconds, tried again once a minute has passed.
  EXPECT_EQ(record("next").status, queued);
  setrlimit(RLIMIT_FSIZE, &room);
  Clock::advance(10s);
  EXPECT_TRUE(becomes("next", done)) << "there is room again";
  EXPECT_TRUE(record("a").error.startsWith("The disk is full")) << record("a").error;
  EXPECT_EQ(contentOf("a").size(), 100'000);

  peers.setFault("/files/", {.stallAfter = 1000});
  queue.resume("a");
  // The 100,000 bytes that fitted are kept, and the resumed transfer adds 1000 before it stalls.
  ASSERT_TRUE(holds("a", 101'000));
  // On Linux a file can still be written after it was deleted, so the queue has to notice by
  // itself that the folder is gone.
  QDir(downloadsFolder()).removeRecursively();
  peers.clearFaults();
  ASSERT_TRUE(becomes("a", failed));
  EXPECT_TRUE(record("a").error.contains("folder is gone")) << record("a").error;

  queue.resume("a");
  ASSERT_TRUE(becomes("a", done));
  EXPECT_TRUE(contentOf("a") == film);
  QFile::remove(record("a").filePath);
  // Asking to play the title is what discovers the missing file; the record then turns from done
  // to failed.
  EXPECT_FALSE(offlineRequest("a", {}));
  EXPECT_EQ(record("a").status, failed);
}
#endif

TEST_F(Queue, NamesStayInTheFolderAndApart) {
  queue.startMany({{.item = {.id = "1:12", .ext = "x/../../y"}, .sourceId = "s-1"},
                   {.item = {.id = "11:2", .ext = "xy"}, .sourceId = "s-1"},
                   {.item = {.id = "7", .ext = "/."}}});
  // Signs other than letters and digits are dropped: "s-1" becomes s1, and "1:12" and "11:2" both
  // become 112. The second of them gets "_2", or the two would share a file. An ending of which
  // nothing is left becomes mp4.
  EXPECT_EQ(record("1:12").filePath, downloadsFolder() + "/tavlo_s1_112.xy");
  EXPECT_EQ(record("11:2").filePath, downloadsFolder() + "/tavlo_s1_112_2.xy");
  EXPECT_EQ(record("7").filePath, downloadsFolder() + "/tavlo_7.mp4");
}

TEST_F(Queue, OneRunsAtATimeInOrderAndARemovedOneLeavesNoFile) {
  peers.setFault("/files/", {.stallAfter = 1000});
  for (const QString id : {"a", "b", "c"}) start(id, peers.serve("/files/" + id, film));
  ASSERT_TRUE(holds("a", 1000));
  // 99 lies past the end of the three, so a goes last. When it is removed, b is first in line and
  // c has to wait.
  queue.moveItem(0, 99);
  // Kept here, as the record is gone after the removal.
  const QString path = record("a").filePath;
  queue.remove("a");
  ASSERT_TRUE(holds("b", 1000));
  EXPECT_FALSE(QFile::exists(path));
  EXPECT_EQ(record("c").status, queued);
  peers.clearFaults();
  EXPECT_TRUE(becomes("c", done));
}

TEST_F(Queue, OnceWatchedAFileGoesWithItsPlayerButNotForWhatWasSeenBeforeIt) {
  const auto watchToItsEnd = [](const QString& id, qint64 when) {
    // 95 of 100 seconds count as watched to the end.
    Store::get().history().saveProgress(
        {.id = id, .positionSeconds = 95, .durationSeconds = 100, .updatedAt = when});
    Store::get().notifyListeners(Topic::History);
    settle();
  };
  add(peers.panel());
  queue.setAutoDeleteWatched(true);
  start("a", peers.serve("/files/a", film));
  ASSERT_TRUE(becomes("a", done));
  // Seen about 17 minutes ago, before this file was there, so the file must stay.
  watchToItsEnd("a", Clock::nowMs() - 1'000'000);
  EXPECT_TRUE(queue.forId("a"));

  // While a player is open the watched file may still be in use. It is deleted only after the
  // player has closed.
  PlaybackPresence::get().opened();
  watchToItsEnd("a", Clock::nowMs() + 1000);
  EXPECT_TRUE(queue.forId("a"));
  settle();
  PlaybackPresence::get().closed(); // by a viewer who leaves just after the next episode has begun
  EXPECT_TRUE(waitUntil([this] { return !queue.forId("a"); }));
}

TEST_F(Queue, ADownloadGoesOnWhereItWasLeftAlsoWhereItsSourceIsNotTheCurrentOne) {
  const QString first = add(peers.panel()).id;
  queue.start({.item = {.id = "a"}, .sourceId = first, .url = peers.serve("/files/a", film)});
  ASSERT_TRUE(becomes("a", done));
  // Another source becomes the current one. The place must still be found under the source the
  // download came from, and the request must name that one.
  store.sources().select(add(peers.playlist()).id);
  store.history().saveProgress(
      {.id = "a", .positionSeconds = 40, .durationSeconds = 100, .sourceId = first});
  const auto request = offlineRequest("a", first);
  ASSERT_TRUE(request);
  EXPECT_EQ(std::pair(request->startSeconds, request->sourceId), std::pair(40, first));
}

TEST_F(Queue, ItGivesWayToAViewerAndToAMobileNetworkAndGoesOnAfterwards) {
  const QString url = peers.serve("/files/a.mkv", film);
  // Two connections stall after 1000 bytes each, so 1000 and then 2000 bytes show that the second
  // went on where the first had stopped.
  peers.setFault("/files/", {.stallAfter = 1000, .times = 2});
  start("a", url);
  ASSERT_TRUE(holds("a", 1000));
  // Stands for a player that wants the same line. The download has to give it up and stay in the
  // queue for as long as the lease is held.
  LineLease viewer = ProviderLines::get().request({LineAccount::ofAddress(url)}, {});
  ASSERT_TRUE(waitUntil([&] { return viewer.isHeld(); }));
  Clock::advance(2 * Downloads::calm);
  EXPECT_EQ(record("a").status, queued);
  viewer.reset();
  const FastClock clock;
  ASSERT_TRUE(holds("a", 2000));

  queue.noteNetwork(false);
  // Losing the unmetered network stops nothing as long as the viewer has not asked for Wi-Fi only.
  EXPECT_EQ(record("a").status, downloading);
  store.preferences().setFlag("tavlo_dl_wifi_only", true); // without asking the real network
  // Moves nothing; it only makes the queue look at the flag again, which was set without its
  // knowledge.
  queue.moveItem(0, 0);
  EXPECT_TRUE(queue.blockedByWifi());
  queue.setWifiOnly(false);
  ASSERT_TRUE(becomes("a", done));
  EXPECT_TRUE(contentOf("a") == film);
}

TEST_F(Queue, TheProviderMayCountTheQuestionForTheSizeAsAStream) {
  peers.setLineHabits(Account::OneConnection, {.freedAfter = 2s, .countsConnections = true});
  add(peers.panel(Account::OneConnection));
  const QString url = peers.filmUrl(0, "mkv", Account::OneConnection);
  DownloadEstimate estimate;
  estimate.setUrl(url);
  // The question for the size was a connection too, and the provider counts it for two more
  // seconds. The download that starts now may be refused because of it.
  ASSERT_TRUE(waitUntil([&] { return estimate.sizeText() == u"6 MB"; }));
  start("a", url);
  const FastClock clock;
  ASSERT_TRUE(becomes("a", done));
  // A missing file would make the queue ask for another container, so a request for mp4 shows that
  // the refusal was misread.
  EXPECT_EQ(peers.count(".mp4"), 0) << "it took the refusal for a missing file";
}

TEST_F(Queue, EveryKindOfSourceIsDownloadedWithoutALoginOnTheDisk) {
  const FastClock clock;
  peers.setPlaylistHabits({.freshTokens = true});
  QStringList secrets{Login::of(Account::Playlist).password};
  for (const auto& typed : {peers.panel(), peers.portal(), peers.playlist()}) {
    const Catalog catalog(add(typed));
    const auto cards = *wait(catalog.catalogGroups(MediaKind::vod));
    QList<DownloadWish> wishes;
    for (const VariantGroup& card : cards.first(2))
      wishes << DownloadWish{card.item, typed.type, wait(catalog.playUrl(card.item))};
    // The playlist is fetched once more outside the queue, so that its tokens may have changed by
    // the time the queue uses the addresses.
    if (typed.type == u"m3u") EXPECT_TRUE(wait(Http::fetch({.url = typed.url}))) << "elsewhere";
    ASSERT_EQ(queue.startMany(wishes), 2);
    secrets << typed.password << typed.mac;
    for (const DownloadWish& wish : wishes) {
      const Download* download = queue.forId(wish.item.id, typed.type);
      ASSERT_TRUE(waitUntil([&] { return !download->isUnderWay(); }));
      EXPECT_EQ(download->status, done) << typed.type << download->error;
    }
  }
  store.sources().remove("xtream");
  // The move makes the queue store itself once more after the source was removed; the flush then
  // puts that on the disk, where the search looks.
  queue.moveItem(0, 1);
  ASSERT_TRUE(wait(store.flush()));
  // An empty entry would match every file name below.
  secrets.removeAll(QString());
  EXPECT_EQ(findSecrets(secrets), QStringList());
  for (const QString& secret : secrets)
    EXPECT_EQ(QDir(downloadsFolder()).entryList().filter(secret), QStringList());
}

TEST_F(Queue, WhatOnlyAPlaylistHasAtANewAddressIsAskedForAtItsOwnAsSeldomAsEver) {
  const Catalog playlist(add(peers.playlist()));
  const MediaItem film = wait(playlist.streams(MediaKind::vod, Audience::unrestricted()))->first();
  const QString url = wait(playlist.playUrl(film));
  peers.setPlaylistHabits({.freshTokens = true});
  peers.setFault("/movie/", {.status = 403});
  const Source panel = add(peers.panel(Account::Playlist));
  const FastClock clock(1s);
  // The wish names the panel but carries an address that came from the playlist.
  queue.start({.item = {.id = "a"}, .sourceId = panel.id, .url = url});
  ASSERT_TRUE(ends("a"));
  // Every request for the film is refused, so the title ends without a file. The bound keeps the
  // different ways to retry from multiplying each other.
  EXPECT_LT(peers.count("/movie/"), 50);
}

TEST_F(QueueTest, TheStoredQueueCatchesUpWithItsFiles) {
  const auto stored = [](const QString& id, const char* status, const QByteArray& content) {
    const QString path = downloadsFolder() + "/tavlo_" + id;
    EXPECT_TRUE(content.isEmpty() || Files::writeAtomic(path, content));
    return Json{{"id", id}, {"filePath", path}, {"status", status}, {"total", 10}};
  };
  // Written before init, which reads it. Two of the five survive: the paused half with 5 of 10
  // bytes, and rec_1, which cannot be continued and is done with the 3 bytes it has. Records
  // without a file and the one with a foreign path are dropped.
  store.preferences().setJson(
      "tavlo_downloads_v2", {stored("gone", "done", ""),
                             stored("half", "paused", "12345"),
                             stored("rec_1", "queued", "123"),
                             stored("rec_2", "queued", ""),
                             {{"id", "foreign"}, {"filePath", Paths::data()}, {"status", "done"}}});
  queue.init();
  ASSERT_EQ(queue.items().size(), 2);
  EXPECT_EQ(record("half").progress(), 0.5);
  EXPECT_EQ(std::pair(record("rec_1").status, record("rec_1").total), std::pair(done, qint64(3)));
}

TEST_F(Queue, AChildIsNeitherShownNorSweepsAwayWhatIsNotForIt) {
  const Source source = add(peers.panel());
  const QList<Category> shelves{{.id = "1", .name = "Cartoons"}, {.id = "2", .name = "Horror"}};
  Cards cards;
  for (const auto& [name, shelf] : {std::pair{"Octopus", "1"}, {"The Cellar", "2"}}) {
    const MediaItem listed{.id = name, .name = name, .categoryId = shelf};
    cards.append({listed, {listed}});
  }
  ASSERT_TRUE(wait(CatalogDb::replaceAll(source.id, MediaKind::vod, shelves, cards)).ok());
  const auto take = [&](const QString& id, bool byChild) {
    queue.start({.item = {.id = id, .name = id},
                 .sourceId = source.id,
                 .url = peers.serve("/files/a", film),
                 .askedBy = byChild ? AgeGroup::Child : AgeGroup::Adult});
    ASSERT_TRUE(ends(id));
  };
  // For a child, the category decides where the title is still listed, even against the child's
  // own download. For a title that is no longer listed, it counts who asked for it. So "Octopus"
  // and "Removed, but mine" are shown, the other two are not.
  take("Octopus", false);
  take("The Cellar", true);
  take("Removed", false);
  take("Removed, but mine", true);
  ASSERT_TRUE(wait(store.profiles().add({.id = "tim", .name = "Tim", .kids = true})));
  store.profiles().select("tim");
  DownloadList list;
  list.setShown(true);
  EXPECT_TRUE(waitUntil([&] { return list.rows()->count() == 2; }));
  list.clearFinished();
  // Clearing the list as a child removes only the two rows that were shown; the hidden downloads
  // stay.
  EXPECT_EQ(queue.items().size(), 2);
  EXPECT_TRUE(queue.forId("The Cellar") && queue.forId("Removed"));
}

TEST_F(QueueTest, AMinorIsShownWhatCanBeTold) {
  const Source source = add(peers.panel());
  const auto& channels = peers.household().channels;
  const auto categoryOf = [&](DemoHousehold::Theme theme) {
    return std::ranges::find(channels, theme, &DemoHousehold::Channel::theme)->categoryId;
  };
  const int news = categoryOf(DemoHousehold::Theme::News);
  const int adult = categoryOf(DemoHousehold::Theme::Adult);
  Json records = Json::array();
  // Stores a finished record whose stream has an id that the source does not know, so that only
  // the category, the note and who asked can decide. Without a note the record has no forAdults at
  // all, which is different from false.
  const auto keep = [&](const QString& title, const QString& sourceId, int category,
                        std::optional<bool> note, bool byMinor = false) {
    const bool isRecording = title.startsWith(u"rec_");
    const QString path = downloadsFolder() + "/tavlo_" + title;
    ASSERT_TRUE(Files::writeAtomic(path, "film"));
    const MediaItem stream{.kind = isRecording ? MediaKind::live : MediaKind::vod,
                           .id = "gone " + title,
                           .name = title,
                           .categoryId = QString::number(category)};
    records.push_back({{"id", title},
                       {"src", sourceId},
                       {"title", title},
                       {"filePath", path},
                       {"status", "done"},
                       {"stream", stream.toStored()},
                       {"byMinor", byMinor}});
    if (note) records.back()["forAdults"] = *note;
  };
  keep("rec_news", source.id, news, {});
  keep("rec_late", source.id, adult, {});
  // No channel category is looked up for this number, so nothing can be told about the recording.
  keep("rec_lost", source.id, 999, {});
  keep("rec_old", "removed", news, {});
  keep("rec_fit", "removed", adult, false);
  keep("rec_unfit", source.id, news, true);
  keep("rec_own", "removed", adult, {}, true);
  keep("film_old", "removed", news, {});
  keep("film_fit", "removed", news, false);
  keep("film_own", "removed", news, {}, true);
  store.preferences().setJson("tavlo_downloads_v2", records);
  queue.init();
  for (const QString id : {"anna", "lea"}) ASSERT_TRUE(wait(store.profiles().add({.id = id})));
  store.parental().setAgeLimit("lea", 12);

  DownloadList list;
  list.setShown(true);
  const auto shown = [&] {
    QStringList titles;
    const auto* rows = static_cast<const RowsModel<DownloadRow, &DownloadRow::key>*>(list.rows());
    for (const DownloadRow& row : rows->rows()) titles << row.title;
    return titles.join(u' ');
  };
  // rec_news passes by its category. A note goes before the category: rec_fit is shown in spite of
  // an adult one, and rec_unfit is hidden in spite of the news. What a minor asked for is shown.
  // The others cannot be told and stay hidden.
  const QString told = "rec_news rec_fit rec_own film_fit film_own";
  for (const bool isAway : {false, true}) {
    // In the second round the panel fails, and the minor must see the same rows.
    if (isAway) peers.setFault("player_api.php", {.status = 500});
    store.profiles().select("anna");
    // The first profile sees all ten. Waiting for them makes sure that the rows checked next were
    // made for the second one.
    ASSERT_TRUE(waitUntil([&] { return list.rows()->count() == 10; }));
    store.profiles().select("lea");
    EXPECT_TRUE(waitUntil([&] { return shown() == told; })) << isAway << shown();
  }
}

TEST_F(Queue, WhatOthersHaveDownloadedIsBehindTheAgeGate) {
  // Downloaded before the profile with the limit is chosen. The certification goes with the
  // record, and 16 is above the limit of 12, so play has to ask instead of starting.
  queue.start({.item = {.id = "a", .name = "Night Shift"},
               .url = peers.serve("/files/a", film),
               .certification = "16"});
  ASSERT_TRUE(ends("a"));
  ASSERT_TRUE(wait(store.profiles().add({.id = "lea", .name = "Lea"})));
  store.profiles().select("lea");
  store.parental().setAgeLimit("lea", 12);
  const TestWindow window;
  DownloadList list;
  list.play("a");
  EXPECT_TRUE(window.waitFor("above this profile's age limit"));
}

TEST_F(Queue, SizesAndWarnings) {
  // 1,047,552 is 1023 times 1024, the last whole step before the text changes to MB. 1,513,000,000
  // divided by 1024 three times is 1.409, shown as 1.41.
  const std::pair<qint64, const char*> sizes[] = {
      {0, "0 MB"}, {1'047'552, "1023 KB"}, {1'048'576, "1.0 MB"}, {1'513'000'000, "1.41 GB"}};
  for (const auto& [bytes, text] : sizes) EXPECT_EQ(fmtBytes(bytes), text);
  DownloadEstimate estimate;
  for (const qint64 free : {100, 600, 800}) {
    // The title takes 200 MB. Of 600 free ones 400 would remain, which is almost full; of 800
    // there remain 600, which is enough.
    estimate.show(200 << 20, SystemInfo::DiskSpace{free << 20, 1 << 30});
    EXPECT_EQ(estimate.isAlmostFull(), free < 700);
  }
  estimate.setUrl(peers.serve("/files/a", film));
  // 400,000 bytes divided by 1024 are 390.6, rounded to 391.
  EXPECT_TRUE(waitUntil([&] { return estimate.sizeText() == u"391 KB"; }));
}

} // namespace
