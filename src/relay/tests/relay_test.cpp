/*
 * Runs the whole relay against local peers that play the provider. Tests store ranges of a 12 MiB
 * film, read it back through the local address, and compare the pieces, the files on the disk and
 * the ranges that the provider was asked for. The fixture makes the store and the relay ready
 * before each test, which also empties the piece folder, so files can be counted. Faults set on a
 * peer stand for a provider that refuses, stalls or cuts.
 */
#include "base/http.h"
#include "peers/peers.h"
#include "relay/testing/relay_ready.h"
#include "store/store.h"
#include "support/testing.h"

#include <QDir>
#include <QRandomGenerator>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The fixed seed gives the same film in each run. The size must be a multiple of 4, as only whole
// words are filled.
QByteArray noise(qint64 size) {
  QByteArray bytes(size, Qt::Uninitialized);
  QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(bytes.data()), size / 4);
  return bytes;
}

struct RelayTest : testing::Test {
  RelayTest() {
    wait(Store::get().init());
    makeRelayReady();
  }

  static Result<HttpResponse> read(const QString& address, const QByteArray& range = {}) {
    HttpRequest request{.url = address};
    if (!range.isEmpty()) request.headers = {{"Range", range}};
    return wait(Http::send(request));
  }
  QByteArrayList rangesAsked() const {
    QByteArrayList ranges;
    for (const auto& request : peers.requests("/film")) ranges << request.header("Range");
    return ranges;
  }
  static QStringList pieceFiles() { return QDir(ReadAhead::pieceFolder()).entryList(QDir::Files); }

  Peers peers;
  // `url` is initialised from `peers` and `film`, so it has to be declared after both.
  const QByteArray film = noise(12 * MiB);
  const QString url = peers.serve("/film.mkv", film, "video/x-matroska");
  Relay& relay = Relay::get();
};

TEST_F(RelayTest, AJobBeginsAtTheFirstMissingByteAndEndsAtTheNextPiece) {
  storeInRelay(url, 0, MiB);
  storeInRelay(url, 3 * MiB, MiB);
  // Byte 512 KiB is stored already, so this begins at 1 MiB and ends at the piece that starts at 3
  // MiB.
  storeInRelay(url, MiB / 2, 9 * MiB);
  // One byte less than the smallest download, so the provider isn't asked.
  storeInRelay(url, 4 * MiB, 64 * 1024 - 1);
  // Runs past the film's end at 12 MiB, which is no cut. The repeat finds its first missing byte
  // at the end and asks for nothing: six calls make four requests.
  EXPECT_FALSE(storeInRelay(url, 11 * MiB, 9 * MiB));
  storeInRelay(url, 11 * MiB, 9 * MiB);

  EXPECT_THAT(relay.stored(url).pieces,
              ElementsAre(ByteSpan{0, MiB}, ByteSpan{MiB, 3 * MiB}, ByteSpan{3 * MiB, 4 * MiB},
                          ByteSpan{11 * MiB, 12 * MiB}));
  EXPECT_THAT(rangesAsked(),
              ElementsAre("", "bytes=3145728-", "bytes=1048576-", "bytes=11534336-"));
  EXPECT_EQ(relay.stored(url).coveredFrom(100), 4 * MiB - 100);
  EXPECT_EQ(relay.stored(url).coveredFrom(5 * MiB), 0);
}

// Each case asks for 2 MiB. `small` is one byte short of the least length of a film, and
// `no-ranges` begins at 0 where 1 MiB was wanted. Only `cut` ends after some of its bytes, so it
// alone answers true.
TEST_F(RelayTest, OnlyWhatIsSurelyTheFilmIsStored) {
  const struct {
    const char* name;
    Fault fault;
    qint64 from, stored;
    bool cut = false;
  } cases[]{{"gone", {.status = 404}, 0, 0},
            {"page", {.body = film}, 0, 0},
            {"json", {.body = film, .type = "application/JSON"}, 0, 0},
            {"small", {.body = film.first(4 * MiB - 1), .type = "video/mp4"}, 0, 0},
            {"no-ranges", {.ignoreRange = true}, MiB, 0},
            {"six-hops", {.redirects = 6}, MiB, 0},
            {"five-hops", {.redirects = 5}, MiB, 2 * MiB},
            {"cut", {.cutAfter = MiB}, 0, MiB, true}};
  for (const auto& [name, fault, from, stored, cut] : cases) {
    SCOPED_TRACE(name);
    const QString address = peers.serve(u'/' + QString(name), film);
    peers.setFault(name, fault);
    EXPECT_EQ(storeInRelay(address, from, 2 * MiB), cut);
    EXPECT_EQ(relay.stored(address).bytes(), stored);
  }
  // Only `five-hops` and `cut` have stored something; the refused ones leave no file behind.
  EXPECT_EQ(pieceFiles().size(), 2);
}

TEST_F(RelayTest, ServesThePiecesAndFillsTheHolesFromTheProvider) {
  storeInRelay(url, 0, 2 * MiB);
  storeInRelay(url, 5 * MiB, MiB);
  // 3 MiB are stored here, less than the 4 MiB worth playing from; the next piece makes up the
  // rest.
  EXPECT_FALSE(relay.has(url));
  storeInRelay(url, 11 * MiB, MiB);
  const QString local = relay.localUrlFor(url);
  peers.clearRequests();

  EXPECT_EQ(read(local + '0')->status, 404);
  EXPECT_EQ(read(local, "bytes=12582912-")->header("Content-Range"), "bytes */12582912");
  // The range's end is not followed: the reply runs to the last byte, 12582911. All of it lies in
  // the piece from 11 MiB on, so the provider isn't asked.
  const auto tail = read(local, "bytes=12000000-12000099");
  EXPECT_EQ(tail->header("Content-Range"), "bytes 12000000-12582911/12582912");
  EXPECT_TRUE(tail->body == film.mid(12'000'000));
  EXPECT_THAT(rangesAsked(), IsEmpty());

  EXPECT_TRUE(read(local)->body == film);
  // One request for each hole, at 2 MiB and at 6 MiB.
  EXPECT_THAT(rangesAsked(), ElementsAre("bytes=2097152-", "bytes=6291456-"));
  // The provider now answers from byte 0, and the reply must still begin at 7'000'000, inside the
  // second hole.
  peers.setFault("/film", {.ignoreRange = true});
  EXPECT_TRUE(read(local, "bytes=7000000-")->body == film.mid(7'000'000));

  HttpStream asksForTheHead({.url = local, .method = "HEAD"});
  EXPECT_EQ(wait(asksForTheHead.head())->header("Content-Type"), "video/x-matroska");
}

TEST_F(RelayTest, APieceThatLostBytesEndsOneReplyAndIsThenAHole) {
  storeInRelay(url, 0, 6 * MiB);
  const QString local = relay.localUrlFor(url);
  // More than the sockets hold between them: Qt asks again by itself for a reply that has ended
  // before it has read the head.
  const qint64 left = 5 * MiB;
  ASSERT_TRUE(QFile::resize(QDir(ReadAhead::pieceFolder()).filePath(pieceFiles().first()), left));
  // The missing sixth MiB shows only when the reader gets there, after the length was promised, so
  // the reply breaks off. The second read takes it from the provider.
  EXPECT_FALSE(read(local));
  EXPECT_TRUE(read(local)->body == film);
  EXPECT_EQ(relay.stored(url).bytes(), left);
}

TEST_F(RelayTest, ATitleWhoseRestIsRefusedIsLeftToTheProvider) {
  storeInRelay(url, 0, 4 * MiB);
  const QString local = relay.localUrlFor(url);
  peers.setFault("/film", {.status = 403});
  EXPECT_FALSE(read(local));
  // The refusal reaches the interface thread by a post, hence the wait.
  EXPECT_TRUE(waitUntil([&] { return !relay.has(url); }));
  // Byte 5'000'000 lies beyond the 4 MiB stored. This is refused at once and adds nothing to the
  // count below.
  EXPECT_EQ(read(local, "bytes=5000000-")->status, 502);
  EXPECT_EQ(peers.count("/film"), 1 + 4);
}

TEST_F(RelayTest, TheNewestReaderEndsTheOneBefore) {
  storeInRelay(url, 8 * MiB, 4 * MiB);
  const QString local = relay.localUrlFor(url);
  peers.setFault("/film", {.stallAfter = 1000});
  HttpStream older({.url = local});
  ASSERT_TRUE(wait(older.read()));

  // The older reader hangs in the hole before 8 MiB. The new one needs only stored bytes, and its
  // arrival must end the other with an error or a closed stream, not leave it waiting.
  EXPECT_TRUE(read(local, "bytes=8388608-")->body == film.mid(8 * MiB));
  while (const auto piece = wait(older.read())) ASSERT_FALSE(piece->isEmpty());
}

TEST_F(RelayTest, AJobGivesWayToAViewerAndKeepsWhatItHas) {
  peers.setFault("/film", {.stallAfter = MiB});
  auto job = relay.fetch(url, 0, 8 * MiB, [] { return true; });
  ASSERT_TRUE(waitUntil([] { return !pieceFiles().isEmpty(); }));
  const QFileInfo piece(QDir(ReadAhead::pieceFolder()).filePath(pieceFiles().first()));
  // A new QFileInfo for each look, because one keeps the size that it has read.
  ASSERT_TRUE(waitUntil([&] { return QFileInfo(piece.filePath()).size() == MiB; }));

  const auto viewer = ProviderLines::get().request({LineAccount::ofAddress(url)}, [] {});
  EXPECT_TRUE(wait(asTask(viewer.granted())));
  // Ended from our side, so it doesn't count as cut by the provider.
  EXPECT_FALSE(wait(std::move(job)));
  EXPECT_EQ(relay.stored(url).bytes(), MiB);
}

TEST_F(RelayTest, RoomIsMadeFromWhatIsWantedLeast) {
  const QString second = peers.serve("/second", film);
  const QString third = peers.serve("/third", film);
  for (const QString& address : {url, second, third}) storeInRelay(address, 0, MiB);
  storeInRelay(third, 5 * MiB, MiB);

  // 4 MiB are stored. `url` is the least recently used but wanted, so `second` goes.
  wait(relay.trimTo(3 * MiB, {url}));
  EXPECT_EQ(relay.stored(second).bytes(), 0);
  // The span shares one byte with the piece at 5 MiB, which is kept whole. It only touches the end
  // of the piece before 1 MiB, which goes.
  wait(relay.dropPiecesOutside(third, {{MiB, 5 * MiB + 1}}));
  EXPECT_THAT(relay.stored(third).pieces, ElementsAre(ByteSpan{5 * MiB, 6 * MiB}));
  wait(relay.keepOnly({url}));
  EXPECT_EQ(relay.storedBytes(), MiB);
  EXPECT_EQ(pieceFiles().size(), 1);
}

TEST_F(RelayTest, AReplyThatDoesNotSwitchItOnSwitchesItOff) {
  storeInRelay(url, 0, 4 * MiB);
  // The text "true" is not the boolean, so it switches the relay off. What is stored is then not
  // offered, and the next fetch ends before it asks the provider.
  RelaySwitch::apply({{"relay", "true"}});
  EXPECT_EQ(relay.localUrlFor(url), "");
  storeInRelay(url, 4 * MiB, MiB);
  EXPECT_EQ(peers.count("/film"), 1);
}

#ifdef Q_OS_UNIX
TEST_F(RelayTest, TheFolderIsEmptiedAtTheStartWithoutFollowingLinks) {
  storeInRelay(url, 0, MiB);
  const QDir elsewhere(ReadAhead::folder() + "-neighbour");
  ASSERT_TRUE(elsewhere.mkpath("kept"));
  ASSERT_TRUE(QFile::link(elsewhere.path(), ReadAhead::folder() + "/link"));
  // The link itself has to go, while the folder that it points to keeps its content.
  wait(ReadAhead::init());
  EXPECT_TRUE(QDir(ReadAhead::folder()).isEmpty());
  EXPECT_TRUE(elsewhere.exists("kept"));
}
#endif

} // namespace
