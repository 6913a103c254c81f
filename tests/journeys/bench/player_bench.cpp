// Opens the player in the running program and measures the way to its first picture beside a bare
// libmpv core, the longest stretch of work on the interface thread, and what a hundred opens leave
// behind. Linux only: it reads /proc.

#include "base/files.h"
#include "journeys/harness/journey.h"
#include "playback/engine/safe_player.h"
#include "player/testing/watching.h"

#include <QAbstractEventDispatcher>
#include <QByteArrayList>
#include <QDir>
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QTemporaryDir>
#include <mpv/client.h>

#include <clocale>
#include <cstdio>
#include <ctime>

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {

constexpr int rounds = 9;

double millisecondsOf(const QElapsedTimer& timer) { return double(timer.nsecsElapsed()) / 1e6; }

double median(std::vector<double> times) {
  std::ranges::sort(times);
  return times[times.size() / 2];
}

void require(bool condition, const char* what) {
  if (!condition) qFatal("%s", what);
}

void idle(Millis span) {
  (void)waitUntil([] { return false; }, span);
}

/// The floor: a core that already runs, has no window and draws nothing.
class BareCore {
public:
  BareCore() {
    for (const auto& [name, value] : {std::pair{"vo", "null"}, {"ao", "null"}, {"ytdl", "no"}})
      mpv_set_option_string(_core, name, value);
    require(mpv_initialize(_core) >= 0, "the bare core did not start");
  }
  ~BareCore() { mpv_terminate_destroy(_core); }
  Q_DISABLE_COPY_MOVE(BareCore)

  double timeToPicture(const QString& url) {
    QElapsedTimer timer;
    timer.start();
    run({"loadfile", url.toUtf8().constData(), nullptr}, MPV_EVENT_PLAYBACK_RESTART);
    const double time = millisecondsOf(timer);
    run({"stop", nullptr}, MPV_EVENT_END_FILE);
    return time;
  }

private:
  void run(std::vector<const char*> command, mpv_event_id until) {
    mpv_command(_core, command.data());
    for (auto event = MPV_EVENT_NONE; event != until;) {
      event = mpv_wait_event(_core, 30)->event_id;
      require(event != MPV_EVENT_NONE, "the bare core did not play");
    }
  }

  mpv_handle* _core = mpv_create();
};

/// The processor time that the interface thread uses between two turns of its event loop. Waiting
/// for the drawing thread costs none.
class StretchWatch {
public:
  StretchWatch() {
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::awake,
                     &_context, [this] {
                       const double now = threadTime();
                       _longest = std::max(_longest, now - std::exchange(_last, now));
                     });
  }
  double longest() const { return _longest; }

private:
  static double threadTime() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
  }

  double _last = threadTime();
  double _longest = 0;
  QObject _context;
};

struct Holdings {
  QByteArrayList threads; ///< their names
  qsizetype sockets = 0;
  double megabytes = 0; ///< resident
  double heapMegabytes = 0;

  static Holdings now() {
    double heap = 0;
#ifdef __GLIBC__
    malloc_trim(0);
    heap = double(mallinfo2().uordblks + mallinfo2().hblkhd);
#endif
    const auto open = QDir("/proc/self/fd").entryInfoList(QDir::System | QDir::Files);
    const auto residentPages = files::read("/proc/self/statm").valueOr({}).split(' ').value(1);
    QByteArrayList threads;
    for (const auto& id : QDir("/proc/self/task").entryList(QDir::Dirs | QDir::NoDotAndDotDot))
      threads << files::read("/proc/self/task/" + id + "/comm").valueOr({}).trimmed();
    return {threads,
            std::ranges::count_if(
                open, [](const QFileInfo& it) { return it.symLinkTarget().contains("socket:"); }),
            residentPages.toDouble() * 4096 / 1e6, heap / 1e6};
  }
};

/// Milliseconds from the key press.
struct Opening {
  double rolling = 0; ///< the engine plays, and the curtain is taken away
  double shown = 0;   ///< the window has drawn that
};

class Viewer {
public:
  explicit Viewer(Journey& tv) : _tv(tv) {}

  /// Does what OK on a title does.
  Opening open(const QString& url, MediaKind kind) {
    QElapsedTimer timer;
    timer.start();
    detach(
        openPlayer({.title = "Title", .url = url, .channel = MediaItem{.kind = kind, .id = "1"}}));
    require(waitUntil([] { return onScreen().isOpened(); }), "no picture came");
    const double rolling = millisecondsOf(timer);

    // The next frame that takes the items' state in shows it.
    const auto shown = std::make_shared<std::atomic<double>>(0);
    const auto once = Qt::ConnectionType(Qt::DirectConnection | Qt::SingleShotConnection);
    QQuickWindow* const window = &_tv.window();
    const auto atSwap = [=] { *shown = millisecondsOf(timer); };
    QObject::connect(
        window, &QQuickWindow::afterSynchronizing, window,
        [=] { QObject::connect(window, &QQuickWindow::frameSwapped, window, atSwap, once); }, once);
    window->update();
    require(waitUntil([&] { return *shown > 0; }), "the window did not draw");
    return {rolling, *shown};
  }

  void close() {
    const QPointer page = Pages::get().top();
    page->close();
    require(waitUntil([&] { return !page && SafePlayer::drained().isResolved(); }),
            "the player was not torn down");
  }

private:
  Journey& _tv;
};

/// The player and the bare core take turns; the medians count.
void measureFirstPicture(Viewer& viewer, const QString& url, MediaKind kind) {
  BareCore core;
  std::vector<double> bareTimes, rolling, shown;
  for (int round = 0; round < rounds; ++round) {
    bareTimes.push_back(core.timeToPicture(url));
    const Opening opening = viewer.open(url, kind);
    rolling.push_back(opening.rolling);
    shown.push_back(opening.shown);
    viewer.close();
  }
  const bool live = kind == MediaKind::live;
  const double bare = median(bareTimes);
  std::printf("first picture of a %s   (at most %s)\n  bare core %7.1f ms\n",
              live ? "channel" : "film", live ? "1.15 times" : "+150 ms", bare);
  for (const auto& [name, time] : {std::pair{"playing", median(rolling)}, {"drawn", median(shown)}})
    std::printf("  %-9s %7.1f ms   %+.0f ms, %.2f times\n", name, time, time - bare, time / bare);
}

void measureStretches(Viewer& viewer, const QString& fullHdUrl) {
  viewer.open(fullHdUrl, MediaKind::vod);
  std::optional<StretchWatch> watch(std::in_place);
  idle(10s);
  std::printf("longest stretch, 1080p playing  %6.1f ms   (at most 16)\n", watch->longest());
  watch.emplace();
  viewer.close();
  std::printf("longest stretch, teardown       %6.1f ms   (at most 16)\n", watch->longest());
}

void measureLeftovers(Viewer& viewer, const QString& url) {
  const auto afterOpens = [&](int count) {
    for (int round = 0; round < count; ++round) {
      viewer.open(url, MediaKind::vod);
      viewer.close();
    }
    idle(1s);
    return Holdings::now();
  };
  const auto before = afterOpens(3);
  const auto after = afterOpens(100);
  std::printf("left by 100 opens: %+lld threads, %+lld sockets, %+.1f MB   (none, none, 10)\n",
              qint64(after.threads.size() - before.threads.size()),
              qint64(after.sockets - before.sockets), after.megabytes - before.megabytes);
  std::printf("  in use on the heap: %+.1f MB\n", after.heapMegabytes - before.heapMegabytes);
  auto newThreads = after.threads;
  for (const auto& name : before.threads) newThreads.removeOne(name);
  if (!newThreads.isEmpty()) std::printf("  new threads: %s\n", newThreads.join(", ").constData());
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  const QGuiApplication application(argc, argv);
  std::setlocale(LC_NUMERIC, "C");
  std::setvbuf(stdout, nullptr, _IONBF, 0);
  QTemporaryDir data;
  Paths::redirect(data.path());

  Journey tv({.liveHeadStart = 0});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  tv.start();
  Viewer viewer(tv);
  Clock::advance(2min); // what the program puts off after its start is not the player's
  idle(3s);

  const auto film = tv.peers.filmUrl();
  std::printf("first film of the run, drawn    %6.1f ms\n",
              viewer.open(film, MediaKind::vod).shown);
  viewer.close();
  measureFirstPicture(viewer, film, MediaKind::vod);
  measureFirstPicture(viewer, tv.peers.liveUrl(), MediaKind::live);
  measureStretches(viewer, tv.peers.fullHdLiveUrl());
  measureLeftovers(viewer, film);

  data.remove();
  std::_Exit(0);
}
