// A download in a process of its own, which is killed again and again while its server cuts it off.

#include "downloads/tests/fixture.h"
#include "downloads/transfer/title_file.h"

#include <QCoreApplication>
#include <QProcess>

namespace {

// What the server does with a Range header: it follows it, drops it, or sometimes begins earlier
// than it was asked to.
enum class Ranges { Honoured, Ignored, Misreported };

/// Sends a little at a time, and breaks off at `cutAt`.
struct CutBody : ServedBody {
  CutBody(QByteArray bytes, qsizetype cutAt) : bytes(std::move(bytes)), cutAt(cutAt) {}

  QCoro::Task<QByteArray> next(HttpCall& call) override {
    co_await call.wait(1ms);
    // A cutAt of 0 breaks off before the first byte. One beyond the length of bytes is not
    // reached: the body then ends with an empty piece.
    if (sent == cutAt) call.cut();
    const QByteArray piece = bytes.mid(sent, std::min<qsizetype>(9973, cutAt - sent));
    sent += piece.size();
    co_return piece;
  }

  QByteArray bytes;
  qsizetype cutAt;
  qsizetype sent = 0;
};

struct Killed : testing::TestWithParam<Ranges> {
  QCoro::Task<ServedReply> answer(HttpCall& call) {
    ServedRequest asked = call.request();
    // "bytes=5000-" gives 5000; a request without the header gives 0 and does not count as
    // resumed.
    const qint64 wanted = asked.header("Range").mid(6).split('-').first().toLongLong();
    resumed += wanted > 0;
    if (GetParam() == Ranges::Ignored) asked.headers.clear();
    // About every second resumed request is answered from half its offset: one for 5000 begins at
    // 2500. The client must go by what the reply says, not by what it asked for.
    if (GetParam() == Ranges::Misreported && wanted > 0 && dice.bounded(2))
      asked.headers = {{"Range", "bytes=" + QByteArray::number(wanted / 2) + '-'}};
    co_return ServedReply::ranged(
        asked, "video/mp4", film.size(), [this](qint64 from, qint64 size) {
          const qsizetype cutAt =
              isUnkind ? dice.bounded(int(std::min<qint64>(size, 150'000))) : size + 1;
          return std::make_shared<CutBody>(film.mid(from, size), cutAt);
        });
  }

  const QByteArray film = noise(3'000'000);
  // The seed depends only on the parameter, so the dice give the same row of numbers in every run.
  QRandomGenerator dice{quint32(GetParam()) + 1};
  bool isUnkind = true;
  int resumed = 0;
};
INSTANTIATE_TEST_SUITE_P(Download, Killed,
                         testing::Values(Ranges::Honoured, Ranges::Ignored, Ranges::Misreported));

TEST_P(Killed, EndsIdenticalToTheOriginal) {
  HttpServer server([this](HttpCall& call) { return answer(call); });
  ASSERT_TRUE(server.listen());
  // The child inherits the environment as it is when it starts, so all of this is set before the
  // first launch.
  qputenv("KILLED_DATA", Paths::data().toUtf8());
  qputenv("KILLED_URL", server.address().toUtf8() + "/film");
  qputenv("TMPDIR", Paths::cache().toUtf8()); // a killed process tidies nothing
  const QString path = downloadsFolder() + "/tavlo_film.mp4";
  const auto arrived = [&] { return TitleFile::arrived(path).received; };
  QProcess process;
  const auto launch = [&] {
    process.start(QCoreApplication::applicationFilePath(),
                  {"--gtest_also_run_disabled_tests", "--gtest_filter=*TheProcessThatDownloads"});
  };
  const auto hasEnded = [&] { return process.state() == QProcess::NotRunning; };

  for (int life = 0; life < 8; ++life) {
    // Each life lasts for at least one more resumed request and until some bytes have arrived, so
    // that the kill falls at varying places of a transfer that had been taken up again.
    const int enough = resumed + 1 + dice.bounded(3);
    const qint64 place = dice.bounded(100'000);
    launch();
    ASSERT_TRUE(waitUntil([&] { return resumed >= enough && arrived() >= place; }, 90s));
    process.kill();
    ASSERT_TRUE(waitUntil(hasEnded));
  }
  // The last life is not cut any more and has to end by itself, on top of whatever the eight
  // killed ones have left.
  isUnkind = false;
  launch();
  ASSERT_TRUE(waitUntil(hasEnded, 90s));
  EXPECT_EQ(process.exitCode(), 0) << process.readAll().toStdString();
  EXPECT_TRUE(Files::read(path).valueOr({}) == film);
}

// Skipped in a plain run, since it needs the two variables that the test above sets before it
// starts this one in a process of its own.
TEST(KilledDownload, DISABLED_TheProcessThatDownloads) {
  Paths::redirect(qEnvironmentVariable("KILLED_DATA"));
  wait(Store::get().init());
  Downloads& queue = Downloads::get();
  queue.init();
  queue.start({.item = {.id = "film"}, .url = qEnvironmentVariable("KILLED_URL")});
  // Paused until the store has been written out, so that a kill soon afterwards finds the record
  // on the disk.
  queue.pause("film");
  ASSERT_TRUE(wait(Store::get().flush()));
  const FastClock clock;
  EXPECT_TRUE(waitUntil(
      [&] {
        queue.resume("film"); // as a patient user would, after every failure
        return queue.isDownloaded("film", {});
      },
      90s));
}

} // namespace
