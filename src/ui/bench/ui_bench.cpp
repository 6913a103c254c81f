// What the interface thread pays for the focus, for a list that changes, and for a wall of posters
// under a held key. The wall needs a display.

#include <QBuffer>
#include <QPainter>
#include <QSemaphore>
#include <QTest>
#include <QThread>
#include <cstdio>
#include <random>

#include "base/http_server.h"
#include "support/measuring.h"
#include "ui/testing/showroom/showroom.h"

namespace {

double timed(const auto& work) {
  const double start = threadMs();
  work();
  return threadMs() - start;
}

void moveAmongTiles() {
  TestWindow window({1920, 1080});
  window.openQml(R"(Page { Grid { columns: 25; spacing: 8; Repeater { model: 500
    TFocus { width: 68; height: 44; focusScale: 1.06
      Rectangle { anchors.fill: parent; color: C.card } TText { text: index } } } } })");
  std::mt19937 random(1);
  const QStringList arrows{"Down", "Right", "Up", "Left"};
  window.press("Down*10 Right*12");
  std::vector<double> times;
  for (int press = 0; press < 2000; ++press) {
    const QString& arrow = arrows[qsizetype(random() % 4)];
    times.push_back(timed([&] {
      window.keyDown(arrow);
      window.keyUp(arrow);
    }));
    if (press % 20 == 0) window.frame();
  }
  reportSpread("focus move, 500 tiles on the page", times, "ms", 1);
}

void changeLongList() {
  Showroom room(Showroom::List);
  auto rows = numberedSamples("Channel", 20000);
  room.channels.show(rows);
  room.window.press("Down*6");
  std::mt19937 random(1);
  std::vector<double> times;
  for (int round = 0; round < 20; ++round) {
    if (round % 2)
      std::ranges::shuffle(rows, random);
    else
      for (int swap = 0; swap < 50; ++swap)
        std::swap(rows[random() % 20000], rows[random() % 20000]);
    auto next = rows;
    times.push_back(timed([&] { room.channels.show(std::move(next)); }));
    room.window.frame();
  }
  reportSpread("20,000 rows shown in another order", times, "ms", 16);
}

QByteArray paintedPoster() {
  QImage image(500, 750, QImage::Format_RGB32);
  image.fill(Qt::darkCyan);
  QPainter painter(&image);
  std::mt19937 random(1);
  for (int patch = 0; patch < 400; ++patch)
    painter.fillRect(int(random() % 500), int(random() % 750), 60, 40, QColor::fromRgb(random()));
  QBuffer file;
  image.save(&file, "JPEG");
  return file.data();
}

QCoro::Task<ServedReply> servePoster(HttpCall& call) {
  static const QByteArray poster = paintedPoster();
  co_await call.wait(20ms);
  co_return ServedReply::of("image/jpeg", poster);
}

/// Serves the posters on a thread of its own, so that its work isn't counted.
class PosterServer : public QThread {
public:
  PosterServer() {
    start();
    _ready.acquire();
  }
  ~PosterServer() override {
    quit();
    wait();
  }

  QString address;

private:
  void run() override {
    HttpServer server(servePoster);
    if (!server.listen()) qFatal("The poster server can't listen.");
    address = server.address();
    _ready.release();
    exec();
  }

  QSemaphore _ready;
};

void scrollWall() {
  const PosterServer server;
  Showroom room(Showroom::Wall, {1920, 1080});
  auto titles = room.titles.rows();
  for (Sample& title : titles) title.cover = u"%1/%2.jpg"_qs.arg(server.address).arg(title.number);
  room.titles.show(titles);
  room.window.press("Down");
  QTest::qWait(1000);

  // With the renderer on this thread, its share (from the end of the sync to the swap) is left out.
  std::vector<double> frames;
  double start = threadMs();
  const QObject listener;
  auto* window = &room.window.window();
  QObject::connect(window, &QQuickWindow::afterSynchronizing, &listener,
                   [&] { frames.push_back(threadMs() - start); });
  QObject::connect(window, &QQuickWindow::frameSwapped, &listener, [&] { start = threadMs(); });

  // One repeat a frame: a slow renderer must not pile the work of several keys into one.
  room.window.keyDown("Down");
  for (int repeat = 0; repeat < 300; ++repeat) {
    room.window.keyRepeat("Down");
    room.window.frame();
  }
  reportSpread("wall of 5,000 posters, a row every frame", frames, "ms", 16);
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "basic");
  Benchmark benchmark(argc, argv);
  moveAmongTiles();
  changeLongList();
  scrollWall();
  benchmark.finish();
}
