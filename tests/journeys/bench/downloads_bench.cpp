// Downloads 2 GB while the downloads screen is shown: the speed beside curl's from the same peer,
// the memory that it takes, and the work of the interface thread. Both end with the file on the
// disk. An argument gives another size, in MB.

#include "base/http.h"
#include "base/worker.h"
#include "downloads/downloads.h"
#include "journeys/harness/journey.h"
#include "support/measuring.h"

#include <QProcess>

namespace {

// Makes its bytes as they are asked for, so the peer never holds the whole film in memory.
struct LongFilm : ServedBody {
  explicit LongFilm(qint64 size) : left(size) {}

  QCoro::Task<QByteArray> next(HttpCall&) override {
    static const QByteArray block(megabytes(1), 'G');
    // A length of two and a half blocks gives two full pieces, then a half, then empty ones.
    const QByteArray piece = left < block.size() ? block.first(left) : block;
    left -= piece.size();
    co_return piece;
  }

  qint64 left;
};

QCoro::Task<ServedReply> longFilm(HttpCall& call, qint64 size) {
  // The offset is ignored because every byte is the same; only the length of the range matters.
  co_return ServedReply::ranged(call.request(), "video/mp4", size, [](qint64, qint64 length) {
    return std::make_shared<LongFilm>(length);
  });
}

double timeOfCurl(const QString& url, qint64 size) {
  QFile file(Paths::data("curl"));
  const double time = millisecondsOf([&] {
    // This blocks the calling thread until curl exits, so the server has to answer from elsewhere,
    // here the peer worker.
    require(QProcess::execute("curl", {"-sf", "--noproxy", "*", "-o", file.fileName(), url}) == 0,
            "curl failed");
    // Append keeps what curl wrote, where plain writing would truncate it. The flush counts into
    // curl's time, as the disk does for the download.
    require(file.open(QFile::Append) && Files::flushToDisk(file).ok(), "the disk failed");
  });
  require(file.size() == size, "curl's file is short");
  file.remove();
  return time;
}

void download(const QString& url, qint64 size) {
  Downloads& queue = Downloads::get();
  queue.start({.item = {.id = "long", .name = "A long film"}, .url = url});
  // The download needs this thread's events to go on; waiting for them avoids a busy loop that
  // would count as work.
  while (queue.forId("long")->isUnderWay())
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  require(queue.isDownloaded("long", {}) && queue.forId("long")->total == size,
          "the download failed");
}

} // namespace

int main(int argc, char** argv) {
  Benchmark benchmark(argc, argv);
  const qint64 size = megabytes(argc > 1 ? std::atoi(argv[1]) : 2048);
  Worker peer(u"peer"_qs);

  Journey tv;
  const QString address = wait(peer.run([size] {
    auto* server = new HttpServer([size](HttpCall& call) { return longFilm(call, size); });
    require(server->listen(), "no port");
    return server->address();
  }));
  const QString url = address + "/long.mp4";
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}, .settings = {{"start_screen", "home"}}});
  tv.start();
  require(tv.waitForPage("shell"), "no shell");
  Pages::get().push("downloads");
  idle(8s); // what the start has put off

  const double curl = timeOfCurl(url, size);
  // Begins only after curl, whose run blocks this thread and would otherwise be the longest
  // stretch.
  const StretchWatch stretches;
  double ours = 0;
  const double growth = peakGrowthOf([&] { ours = millisecondsOf([&] { download(url, size); }); });
  // The shift turns bytes into MB and the 1000 turns milliseconds into seconds: 2048 MB in 4000 ms
  // is 512 MB/s.
  report("curl", double(size >> 20) * 1000 / curl, "MB/s");
  report("the download", double(size >> 20) * 1000 / ours, "MB/s");
  report("its time, in percent of curl's", 100 * ours / curl, "%", 125);
  report("more memory", growth, "MB", 20);
  report("longest work of the interface thread", stretches.longest(), "ms", 16);
  benchmark.finish();
}
