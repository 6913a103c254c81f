#include "catalog/source_doctor.h"

#include "base/http.h"
#include "catalog/catalog.h"
#include "media/quality.h"

#include <QUrl>

namespace {

/// Less than this is a line that the provider has closed or throttled.
constexpr double trickleMbps = 0.15;

constexpr Millis singleWindow = 5s;
constexpr Millis pairWindow = 2500ms;

/// What has come from one address.
struct Probe {
  /// -1 without an answer.
  double mbps() const { return took > 0ms ? double(bytes) * 8 / 1000 / double(took.count()) : -1; }

  qint64 bytes = 0;
  Millis took{};      ///< from the head on
  QStringList listed; ///< the addresses in it, when it was an HLS playlist
};

QStringList addressesIn(const QByteArray& playlist, const QUrl& base) {
  QStringList addresses;
  for (const QByteArray& line : playlist.split('\n'))
    if (const QString text = QString::fromUtf8(line.trimmed()); !text.isEmpty() && text[0] != u'#')
      addresses += base.resolved(QUrl(text)).toString(QUrl::FullyEncoded);
  return addresses;
}

QCoro::Task<Probe> receive(QString url, Millis window, std::function<bool()> wanted) {
  constexpr qsizetype longestPlaylist = 256 * 1024;
  HttpStream stream({.url = url, .timeout = 0ms, .headTimeout = 10s});
  const auto head = co_await stream.head();
  if (!head || head->status >= 400) co_return Probe();

  const Millis start = Clock::steady();
  Timer stalled;
  stalled.once(window + 6s, [&stream] { stream.abort(); });
  Probe probe;
  QByteArray beginning;
  while (Clock::steady() - start < window && wanted()) {
    const auto piece = co_await stream.read();
    if (!piece || piece->isEmpty()) break;
    probe.bytes += piece->size();
    if (beginning.size() < longestPlaylist) beginning += *piece;
  }
  probe.took = Clock::steady() - start;
  if (beginning.startsWith("#EXTM3U")) probe.listed = addressesIn(beginning, QUrl(stream.url()));
  co_return probe;
}

/// An HLS channel's own address gives a few lines of text: its speed is that of its newest
/// segments. Of several variants, the last one is followed.
QCoro::Task<double> segmentsMbps(QStringList listed, std::function<bool()> wanted) {
  constexpr int mostRequests = 4;
  const Millis start = Clock::steady();
  Probe all;
  for (int request = 0; request < mostRequests && !listed.isEmpty(); ++request) {
    if (all.took >= singleWindow || !wanted()) break;
    const Probe one = co_await receive(listed.takeLast(), singleWindow - all.took, wanted);
    if (one.listed.isEmpty())
      all.bytes += one.bytes;
    else
      listed = one.listed;
    all.took = std::max(Clock::steady() - start, Millis(1));
  }
  co_return all.bytes > 0 ? all.mbps() : -1;
}

/// A provider with one line refuses one of two connections, or cuts one off for the other.
QCoro::Task<bool> hasSingleLine(QString url, std::function<bool()> wanted) {
  auto firstRuns = receive(url, pairWindow, wanted);
  const Probe second = co_await receive(url, pairWindow, wanted);
  const Probe first = co_await std::move(firstRuns);
  co_return std::min(first.mbps(), second.mbps()) < trickleMbps ||
      (first.took >= pairWindow) != (second.took >= pairWindow);
}

QCoro::Task<QList<MediaItem>> someChannels(Catalog catalog, QList<Category> categories) {
  if (!categories.isEmpty()) {
    const auto first = co_await within(
        12s, catalog.streams(MediaKind::live, Audience::unrestricted(), categories[0].id));
    if (!first || !first->isEmpty()) co_return first.valueOr({});
  }
  co_return (co_await within(15s, catalog.streams(MediaKind::live, Audience::unrestricted())))
      .valueOr({});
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
  const Probe channel = co_await receive(*url, singleWindow, wanted);
  if (!channel.listed.isEmpty()) {
    // Short requests hold no line, so they tell nothing of how many there are.
    found.mbps = co_await segmentsMbps(channel.listed, wanted);
    co_return found;
  }
  found.mbps = channel.mbps();
  if (found.mbps > 0 && wanted()) found.singleConnection = co_await hasSingleLine(*url, wanted);
  co_return found;
}
