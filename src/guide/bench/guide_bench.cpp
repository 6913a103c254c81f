// Builds the guide file of a 200 MB XMLTV document with 5,000 channels, beside xmllint, which only
// reads the document. Then it refreshes and loads that guide as the program does, watching memory
// and the interface thread, and runs through a grid of 20,000 channels. In the end it does the same
// with a hundred and one usual guides.

#include "base/http.h"
#include "guide/grid/epg_grid.h"
#include "guide/xmltv/guide_builder.h"
#include "guide/xmltv/guide_refresh.h"
#include "peers/peers.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/measuring.h"
#include "support/waits.h"
#include "ui/testing/test_window.h"

#include <QProcess>

namespace {

constexpr int rounds = 5;

void download(const QString& url, const QString& path) {
  QFile file(path);
  require(file.open(QIODevice::WriteOnly), "opening the document");
  answerOf(Http::stream({.url = url, .timeout = 0s}, [&](const QByteArray& piece) {
    require(file.write(piece) == piece.size(), "writing the document");
    return Result<>();
  }));
  require(Files::flushToDisk(file).ok(), "flushing the document");
}

void measureBuild(const GuideBuild& build) {
  Times floor, built, flushed, ratio;
  int matched = 0;
  QFile file(Paths::data("guide.json"));
  for (int round = 0; round < rounds; ++round) {
    floor.push_back(millisecondsOf([&] {
      require(QProcess::execute("xmllint", {"--stream", "--noout", build.document}) == 0,
              "xmllint");
    }));
    file.remove();
    built.push_back(millisecondsOf([&] {
      const auto guide = gatherGuide(build);
      require(guide && file.open(QIODevice::WriteOnly) && guide->write(file, build.at, {}),
              "the build");
      matched = int(guide->channels.size());
    }));
    flushed.push_back(millisecondsOf([&] { require(Files::flushToDisk(file).ok(), "the flush"); }));
    ratio.push_back(built.back() / floor.back());
  }
  report("document", double(QFile(build.document).size()) / 1e6, "MB");
  report("guide file", double(file.size()) / 1e6, "MB");
  report("channels covered", matched, "");
  report("floor: xmllint --stream --noout", median(floor), "ms");
  report("build: read, match, write", median(built), "ms");
  report("build / floor", median(ratio), "x", 1);
  report("last flush to disk", median(flushed), "ms");
}

/// The memory is that of the whole process, with the peers in it, and from the second round on with
/// the previous guide loaded.
void measureRefresh(const Source& source, const QString& channelId) {
  Times refreshed, loaded, holds, peaks;
  for (int round = 0; round < 3; ++round) {
    peakGrowthOf([&] {
      holds.push_back(longestHoldOf([&] {
        refreshed.push_back(
            millisecondsOf([&] { answerOf(GuideRefresh::run(source, {.force = true})); }));
        loaded.push_back(millisecondsOf([&] {
          const auto next = finished(XmltvGuide::instance().programsFor(source.id, channelId, 3));
          require(next.size() == 3, "the query");
        }));
      }));
    });
    peaks.push_back(memory("VmHWM:"));
  }
  report("refresh: download and build", median(refreshed), "ms");
  report("load and first answer", median(loaded), "ms");
  report("peak memory of the process, worst round", std::ranges::max(peaks), "MB", 200);
  reportSpread("longest hold of the interface thread meanwhile", holds, "ms", 16, 50);
}

/// A key's time is that of the controller and of the bindings and items that follow it.
void measureGrid(const Source& source) {
  const auto listed = answerOf(Catalog(source).streams(MediaKind::live, Audience::unrestricted()));
  const QList<MediaItem> channels = listed + listed + listed + listed;
  EpgGrid grid;
  TestWindow window({1920, 1080});
  window.openQml("import Tavlo.Guide\nPage { id: page; property EpgGrid grid\n"
                 "EpgGridView { anchors.fill: parent; grid: page.grid } }",
                 {{"grid", QVariant::fromValue(&grid)}});
  grid.open("bench");
  report("grid: 20,000 channels shown", millisecondsOf([&] { grid.setChannels(channels); }), "ms");

  Times keys;
  for (const auto& [key, count] :
       {std::pair{Qt::Key_Right, 8}, {Qt::Key_Down, 60}, {Qt::Key_Up, 60}})
    for (int press = 0; press < count; ++press) {
      wait(delay(press == 0 ? 1000ms : 30ms));
      keys.push_back(millisecondsOf([&, key = key] { grid.move(key); }));
    }
  report("grid: an arrow key", median(keys), "ms");
  report("  the slowest of them", std::ranges::max(keys), "ms", 16);
  report("grid: a jump to tomorrow night",
         millisecondsOf([&] { grid.jump(EpgGrid::TomorrowNight); }), "ms");
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  Benchmark benchmark(argc, argv);
  wait(Store::get().init());

  const Peers peers({.size = {.films = 1, .series = 1, .channels = 5000}});
  const Source source = sourceOf(peers.panel());
  const QString url = peers.guideUrl(GuideFile::Large);
  Store::get().sources().add(source);
  require(Store::get().guideAddresses().set(source.id, url).ok(), "setting the address");

  const QString document = Paths::data("document.xml");
  download(url, document);
  measureBuild({document, answerOf(Catalog(source).guideChannels()), Clock::now()});
  measureRefresh(source, QString::number(peers.household().channels.last().id));
  measureGrid(source);

  const Peers usual;
  const Source many = sourceOf(usual.panel(), "many");
  QStringList guides;
  for (int guide = 0; guide <= 100; ++guide) guides << usual.guideUrl() + u"?%1"_qs.arg(guide);
  Store::get().sources().add(many);
  require(Store::get().guideAddresses().set(many.id, guides.join(u',')).ok(), "the addresses");
  std::puts("One guide made of a hundred and one:");
  measureRefresh(many, QString::number(usual.household().channels.first().id));
  benchmark.finish();
}
