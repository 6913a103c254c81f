#include "catalog/source_doctor.h"

#include "base/http.h"
#include "catalog/catalog.h"
#include "media/quality.h"

namespace {

/// Less than this is a line that the provider has closed or throttled.
constexpr double trickleMbps = 0.15;

struct Probe {
  double mbps = -1;    ///< from the head on; -1 without an answer
  bool lasted = false; ///< the stream ran for the whole window
};

QCoro::Task<Probe> throughput(QString url, Millis window, std::function<bool()> wanted) {
  HttpStream stream({.url = url, .timeout = 0ms, .headTimeout = 10s});
  const auto head = co_await stream.head();
  if (!head || head->status >= 400) co_return Probe();

  const Millis start = Clock::steady();
  Timer stalled;
  stalled.once(window + 6s, [&stream] { stream.abort(); });
  qint64 bytes = 0;
  while (Clock::steady() - start < window && wanted()) {
    const auto piece = co_await stream.read();
    if (!piece || piece->isEmpty()) break;
    bytes += piece->size();
  }
  const Millis took = Clock::steady() - start;
  if (took <= 0ms) co_return Probe();
  co_return Probe{double(bytes) * 8 / 1000 / double(took.count()), took >= window};
}

QCoro::Task<QList<MediaItem>> someChannels(Catalog catalog, QList<Category> categories) {
  if (!categories.isEmpty()) {
    const auto first = co_await within(12s, catalog.streams(MediaKind::live, categories[0].id));
    if (!first || !first->isEmpty()) co_return first.valueOr({});
  }
  co_return (co_await within(15s, catalog.streams(MediaKind::live))).valueOr({});
}

} // namespace

QCoro::Task<SourceDiagnosis> SourceDoctor::run(Source source, std::function<bool()> wanted) {
  SourceDiagnosis found;
  const Catalog catalog(source);
  const Millis start = Clock::steady();
  const auto categories = co_await within(12s, catalog.categories(MediaKind::live));
  if (!categories) co_return found;
  found.apiMs = int((Clock::steady() - start).count());

  const auto channels = co_await someChannels(catalog, *categories);
  if (channels.isEmpty()) co_return found;
  found.title = channels.first().name;
  const auto url = co_await withTimeout(catalog.playUrl(channels.first()), 12s);
  if (!url || url->isEmpty() || !wanted()) co_return found;

  found.title = Quality::cleanTitle(found.title);
  found.mbps = (co_await throughput(*url, 5s, wanted)).mbps;
  if (found.mbps <= 0 || !wanted()) co_return found;

  auto firstRuns = throughput(*url, 2500ms, wanted);
  const Probe second = co_await throughput(*url, 2500ms, wanted);
  const Probe first = co_await std::move(firstRuns);
  // A provider with one line refuses one of the two, or cuts one off for the other.
  found.singleConnection =
      std::min(first.mbps, second.mbps) < trickleMbps || first.lasted != second.lasted;
  co_return found;
}
