#include "catalog/source_doctor.h"

#include "base/http.h"
#include "catalog/catalog.h"
#include "media/quality.h"

namespace {

/// Less than this is a line that the provider has closed or throttled.
constexpr double trickleMbps = 0.15;

template <class T> QCoro::Task<Result<T>> within(Millis limit, QCoro::Task<Result<T>> task) {
  co_return (co_await withTimeout(std::move(task), limit)).value_or(Failure(Failure::Timeout));
}

/// Megabits per second while the window is open, counted from the head on; -1 without an answer.
QCoro::Task<double> throughput(QString url, Millis window, std::function<bool()> wanted) {
  HttpStream stream({.url = url, .timeout = 0ms, .headTimeout = 10s});
  const auto head = co_await stream.head();
  if (!head || head->status >= 400) co_return -1.0;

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
  co_return took > 0ms ? double(bytes) * 8 / 1000 / double(took.count()) : -1;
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
  found.mbps = co_await throughput(*url, 5s, wanted);
  if (found.mbps <= 0 || !wanted()) co_return found;

  auto one = throughput(*url, 2500ms, wanted);
  auto other = throughput(*url, 2500ms, wanted);
  // A provider with one line either refuses the second connection or cuts the first.
  const double oneMbps = co_await std::move(one);
  found.singleConnection = std::min(oneMbps, co_await std::move(other)) < trickleMbps;
  co_return found;
}
