#include "catalog/source_doctor.h"

#include "base/address.h"
#include "base/http.h"
#include "catalog/catalog.h"
#include "media/channel_country.h"
#include "media/quality.h"
#include "sources/lines/provider_lines.h"

#include <QUrl>

namespace {

/// Less than this is a line that the provider has closed or throttled.
constexpr double trickleMbps = 0.15;

constexpr Millis singleWindow = 5s;
constexpr Millis pairWindow = 2500ms;
constexpr Millis glanceWindow = 200ms;

/// What has come from one address.
struct Probe {
  /// -1 without an answer.
  double mbps() const { return took > 0ms ? double(bytes) * 8 / 1000 / double(took.count()) : -1; }

  qint64 bytes = 0;
  int status = 0;     ///< 0 without an answer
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
  HttpStream stream({.url = url, .timeout = 0ms, .headTimeout = 10s, .toProvider = true});
  const auto head = co_await stream.head();
  if (!head || head->status >= 400) co_return Probe{.status = head ? head->status : 0};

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
  if (beginning.startsWith("#EXTM3U"))
    for (const QString& address : addressesIn(beginning, QUrl(stream.url())))
      probe.listed << Address::withHeaders(address, Address::headersOf(url));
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

/// A new one each time: a portal's link works once. Empty unless it can be received here.
QCoro::Task<QString> httpLinkOf(Catalog catalog, MediaItem channel) {
  const QString url = (co_await withTimeout(catalog.playUrl(channel), 12s)).value_or(QString());
  co_return Address::isHttp(url) ? url : QString();
}

/// On the account's line, once that is free. None when the channel has no address for it.
QCoro::Task<std::optional<Probe>> listenTo(Catalog catalog, MediaItem channel, Millis window,
                                           std::function<bool()> wanted) {
  const LineClaim claim{.account = LineAccount::of(catalog.source()), .use = LineUse::Preview};
  LineLease line = ProviderLines::get().request(claim, [&line] { line.reset(); });
  Probe probe;
  QString url;
  do {
    std::ignore = co_await withTimeout(line.granted(), 2 * LineEcho::longest);
    if (!line.isHeld()) break;
    url = co_await httpLinkOf(catalog, channel);
    if (url.isEmpty() || !wanted()) co_return std::nullopt;
    line.noteAsked();
    probe = co_await receive(url, window, [&] { return line.isHeld() && wanted(); });
    if (probe.bytes > 0)
      line.noteServed();
    else
      line.noteRefused();
  } while (line.tryAgain(probe.status) ||
           (probe.status >= 400 && co_await Catalog::findNewAddress(Address::bare(url))));
  co_return probe;
}

struct Heard {
  MediaItem channel;
  Probe probe;
};

/// Takes channels off the list until one plays, three at most. Else it gives the last one tried.
QCoro::Task<std::optional<Heard>> firstThatPlays(Catalog catalog, QList<MediaItem>* channels,
                                                 Millis window, std::function<bool()> wanted) {
  std::optional<Heard> heard;
  int tried = 0;
  for (int looked = 0; looked < 10 && tried < 3 && !channels->isEmpty(); ++looked) {
    const MediaItem channel = channels->takeFirst();
    const auto probe = co_await listenTo(catalog, channel, window, wanted);
    if (!wanted()) break;
    if (!probe) continue;
    ++tried;
    heard = Heard{channel, *probe};
    if (heard->probe.bytes > 0) break;
  }
  co_return heard;
}

/// A provider with one line refuses one of two channels, or cuts one off for the other. The second
/// must be known to play alone, and a closed stream to count no more. None without such a channel.
QCoro::Task<std::optional<bool>> hasSingleLine(Catalog catalog, MediaItem playing,
                                               QList<MediaItem> others,
                                               std::function<bool()> wanted) {
  const auto other = co_await firstThatPlays(catalog, &others, glanceWindow, wanted);
  if (!other || other->probe.bytes == 0 || !other->probe.listed.isEmpty()) co_return std::nullopt;
  co_await delay(LineEcho::longest); // its echo would pass for a second viewer
  const LineAccount account = LineAccount::of(catalog.source());
  if (!ProviderLines::get().holders(account).isEmpty()) co_return std::nullopt;
  LineLease line =
      ProviderLines::get().request({account, LineUse::Preview}, [&line] { line.reset(); });
  const QString firstUrl = co_await httpLinkOf(catalog, playing);
  const QString secondUrl = co_await httpLinkOf(catalog, other->channel);
  if (firstUrl.isEmpty() || secondUrl.isEmpty() || !wanted()) co_return std::nullopt;

  line.noteAsked();
  auto firstRuns = receive(firstUrl, pairWindow, wanted);
  const Probe second = co_await receive(secondUrl, pairWindow, wanted);
  const Probe first = co_await std::move(firstRuns);
  co_return std::min(first.mbps(), second.mbps()) < trickleMbps ||
      (first.took >= pairWindow) != (second.took >= pairWindow);
}

QList<MediaItem> realChannels(QList<MediaItem> rows) {
  rows.removeIf([](const MediaItem& row) { return ChannelCountry::isHeading(row.name); });
  return rows;
}

QCoro::Task<QList<MediaItem>> someChannels(Catalog catalog, QList<Category> categories) {
  if (!categories.isEmpty()) {
    const auto first = co_await within(
        12s, catalog.streams(MediaKind::live, Audience::unrestricted(), categories[0].id));
    const auto real = realChannels(first.valueOr({}));
    if (!first || real.size() > 1) co_return real;
  }
  const auto all = co_await within(15s, catalog.streams(MediaKind::live, Audience::unrestricted()));
  co_return realChannels(all.valueOr({}));
}

QCoro::Task<Result<QList<Category>>> liveCategories(Catalog catalog) {
  // A playlist in memory would answer for a dead server.
  const bool isInMemory = catalog.source().type == SourceType::m3u;
  if (isInMemory && co_await catalog.standing() != Connection::Works)
    co_return Failure(Failure::Unreachable);
  co_return co_await within(12s, catalog.categories(MediaKind::live));
}

/// Empty when the login holds, or nobody says that it doesn't.
QString refusalBy(const Connection& standing, SourceType type) {
  const bool saysSo = standing == Connection::Refused || standing == Connection::Expired ||
                      standing.outcome == Connection::Moved;
  return saysSo ? sentenceFor(standing, type) : QString();
}

QCoro::Task<SourceDiagnosis> examine(Catalog catalog, std::function<bool()> wanted) {
  SourceDiagnosis found;
  const Millis start = Clock::steady();
  const auto categories = co_await liveCategories(catalog);
  if (!categories) co_return found;
  found.apiMs = int((Clock::steady() - start).count());

  auto channels = co_await someChannels(catalog, *categories);
  if (channels.isEmpty()) co_return found;
  found.title = channels.first().name;
  const auto heard = co_await firstThatPlays(catalog, &channels, singleWindow, wanted);
  if (!heard) co_return found;

  found.title = Quality::cleanTitle(heard->channel.name);
  const Probe& channel = heard->probe;
  if (!channel.listed.isEmpty()) {
    // Short requests hold no line, so they tell nothing of how many there are.
    found.mbps = co_await segmentsMbps(channel.listed, wanted);
    co_return found;
  }
  found.mbps = channel.mbps();
  if (found.mbps > 0 && wanted())
    found.singleConnection = co_await hasSingleLine(catalog, heard->channel, channels, wanted);
  co_return found;
}

} // namespace

QCoro::Task<SourceDiagnosis> SourceDoctor::run(Source source, std::function<bool()> wanted) {
  const auto blockers = ProviderLines::get().blockers(LineAccount::of(source), LineUse::Preview);
  if (!blockers.isEmpty()) co_return SourceDiagnosis{.lineHolder = blockers.last().label};
  const Catalog catalog(source);
  SourceDiagnosis found = co_await examine(catalog, wanted);
  if (found.mbps >= 0 || !wanted()) co_return found;
  // Panels show an ended subscription in many ways: an error, empty lists, channels that don't
  // play.
  const Connection standing = co_await catalog.standing();
  found.refusal = refusalBy(standing, source.type);
  found.isLoginWrong = standing == Connection::Refused && source.type == SourceType::xtream;
  co_return found;
}
