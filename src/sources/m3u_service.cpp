#include "sources/m3u_service.h"

#include "base/http.h"
#include "base/worker.h"
#include "sources/m3u_catchup.h"
#include "sources/provider_wire.h"

QCoro::Task<Result<M3uService::Playlist>> M3uService::load() {
  if (_playlist) co_return Playlist(_playlist);
  co_return co_await _loading.run([this] { return download(); });
}

QCoro::Task<Result<M3uService::Playlist>> M3uService::download() {
  const auto self = shared_from_this();
  // A long list takes minutes on a slow line; a live stream in its place would never end.
  auto response = co_await Http::fetch({.url = source().url,
                                        .timeout = 0ms,
                                        .headTimeout = 60s,
                                        .gapTimeout = 60s,
                                        .mostBytes = largestList,
                                        .onlyText = true,
                                        .toProvider = true});
  if (!response) co_return response.failure();
  const Playlist playlist = co_await inBackground([whole = std::move(*response)]() mutable {
    return std::make_shared<const M3uCatalog>(M3uCatalog::parse(std::exchange(whole, {}).text()));
  });
  if (!playlist->isPlaylist) co_return Failure(Failure::Unreadable, u"not a playlist"_qs);
  // An empty one is asked for again: providers send it while they renew a subscription.
  if (!playlist->entries.isEmpty()) _playlist = playlist;
  co_return playlist;
}

Connection M3uService::standingOfLink(const Failure& failure) {
  return failure.status == 401 ? Connection::Refused : connectionOf(failure);
}

QCoro::Task<Connection> M3uService::signIn() {
  const auto playlist = co_await load();
  co_return playlist ? Connection::Works : standingOfLink(playlist.failure());
}

QCoro::Task<Connection> M3uService::testConnection() {
  const auto playlist = co_await load();
  if (!playlist) co_return standingOfLink(playlist.failure());
  co_return (*playlist)->entries.isEmpty() ? Connection::Empty : Connection::Works;
}

/// A long list takes minutes to come: its first bytes tell enough.
QCoro::Task<Connection> M3uService::standing() {
  const auto hangUp = [](const QByteArray&) -> Result<> { return Failure(Failure::Cancelled); };
  const auto answer =
      co_await Http::stream({.url = source().url, .timeout = 12s, .toProvider = true}, hangUp);
  const bool works = answer || answer.failure().kind == Failure::Cancelled;
  co_return works ? Connection::Works : standingOfLink(answer.failure());
}

QCoro::Task<Result<QList<Category>>> M3uService::categories(MediaKind kind) {
  const auto playlist = co_await load();
  if (!playlist) co_return playlist.failure();
  co_return (*playlist)->of(kind).categories;
}

QCoro::Task<Result<QList<MediaItem>>> M3uService::streams(MediaKind kind, QString categoryId) {
  const auto playlist = co_await load();
  if (!playlist) co_return playlist.failure();
  const QList<MediaItem> all = (*playlist)->of(kind).items;
  if (categoryId.isEmpty()) co_return all;
  co_return co_await inBackground([all, categoryId] {
    QList<MediaItem> items;
    std::ranges::copy_if(all, std::back_inserter(items),
                         [&](const MediaItem& item) { return item.categoryId == categoryId; });
    return items;
  });
}

QCoro::Task<Result<int>> M3uService::streamCount(std::function<bool()> /*wanted*/) {
  const auto playlist = co_await load();
  if (!playlist) co_return playlist.failure();
  co_return int((*playlist)->of(MediaKind::live).items.size());
}

QCoro::Task<Result<SeriesBundle>> M3uService::seriesBundle(QString seriesId) {
  const auto playlist = co_await load();
  if (!playlist) co_return playlist.failure();
  co_return SeriesBundle{.episodes = (*playlist)->episodes.value(seriesId)};
}

QCoro::Task<QString> M3uService::episodePlayUrl(Episode episode) {
  return playUrl({.id = episode.cmd});
}

M3uCatalog::Entry M3uService::entryOf(const MediaItem& item) const {
  return _playlist ? _playlist->entries.value(item.id) : M3uCatalog::Entry();
}

QString M3uService::knownUrl(const MediaItem& item) const { return entryOf(item).url; }

QCoro::Task<QString> M3uService::playUrl(MediaItem item) {
  const auto self = shared_from_this();
  co_return co_await load() ? knownUrl(item) : QString();
}

std::optional<QString> M3uService::timeshiftUrl(const MediaItem& channel,
                                                const EpgProgram& program) const {
  // The playlist's own fields: a favourite or a recent channel was stored without them.
  const auto entry = entryOf(channel);
  if (!channel.hasArchive || entry.url.isEmpty()) return std::nullopt;
  if (!program.start.isValid() || !program.end.isValid()) return std::nullopt;
  return M3uCatchup::urlFor(entry.url, entry.raw.toJson(), program.start, program.end);
}

QCoro::Task<std::optional<QString>> M3uService::timeshiftPlayUrl(MediaItem channel,
                                                                 EpgProgram program) {
  const auto self = shared_from_this();
  co_return co_await load() ? timeshiftUrl(channel, program) : std::nullopt;
}

QCoro::Task<Result<QString>> M3uService::guideUrl() {
  const auto playlist = co_await load();
  if (!playlist) co_return playlist.failure();
  co_return (*playlist)->guideUrl;
}
