// Walks through the first run beside a provider of 100,000 films, and tells the longest that the
// interface thread was held in each stretch. Drawing counts too: each stretch stands beside the
// same screen with nothing to do. Usage: first_source_bench [m3u]   (else a panel)

#include "base/files.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "journeys/harness/journey.h"
#include "store/store.h"
#include "support/measuring.h"

#include <cstdio>

namespace {

void must(bool isDone) { require(isDone, "the first run went astray"); }

void measure(const char* stretch, const std::function<void()>& work) {
  const StretchWatch watch;
  double hold = 0;
  report(stretch, millisecondsOf([&] { hold = longestHoldOf(work); }), "ms");
  report("  longest hold, with the wait for drawing", hold, "ms");
  report("  longest work of its own", watch.longest(), "ms");
}

bool rootIs(const char* name) { return Pages::get().root() && Pages::get().root()->name() == name; }

void typeSource(Journey& tv, const Peers::Source& source) {
  must(tv.waitForFocus("Accept") && tv.choose("Decline") && tv.waitForFocus("Get started"));
  tv.press("OK");
  must(tv.waitForFocus("Create my account") && tv.choose("Later"));
  must(tv.waitForFocus("Your first name"));
  tv.fill("Anna");
  must(tv.choose("Continue") && tv.waitFor("Add your source"));
  if (source.type == u"m3u") must(tv.choose("M3U / M3U8"));
  if (source.type == u"m3u") tv.press("Down");
  for (const QString& text : {source.url, source.user, source.password}) {
    tv.fill(text);
    tv.press("Down");
    if (source.type == u"m3u") break;
  }
  must(tv.goTo("Enter Tavlo"));
}

void browseWhile(Journey& tv, const std::function<bool()>& goesOn) {
  while (goesOn()) {
    tv.press("Down Up");
    wait(delay(30ms));
  }
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);

  Journey tv({.size = {.filmRows = 100'000, .channels = 5000}});
  tv.start();
  typeSource(tv, QCoreApplication::arguments().contains("m3u") ? tv.peers.playlist()
                                                               : tv.peers.panel());

  measure("wizard at rest", [] { wait(delay(1s)); });
  measure("wizard, testing the source", [&] {
    tv.press("OK");
    must(waitUntil([] { return Store::get().sources().current(); }));
  });
  const QString id = Store::get().sources().currentId();
  measure("preparation", [&] {
    must(waitUntil([&] { return Store::get().preferences().contains("tavlo_prepped_" + id); }));
  });
  const auto imports = [&] { return CatalogImport::get().busy(id); };
  measure("import, until the shell is built",
          [&] { must(waitUntil([] { return rootIs("shell"); })); });

  // The first import may have ended by now; this one runs under the user's keys from its start.
  must(waitUntil([&] { return !imports(); }));
  wait(delay(2s));
  measure("shell, keys", [&] {
    const Millis end = Clock::steady() + 2s;
    browseWhile(tv, [&] { return Clock::steady() < end; });
  });
  if (Store::get().sources().current()->type == SourceType::xtream) {
    measure("shell, keys, during a whole import", [&] {
      CatalogImport::get().background(*Store::get().sources().current());
      browseWhile(tv, imports);
    });
  }
  must(wait(CatalogDb::hasCatalog(id, MediaKind::vod)));
  benchmark.finish();
}
