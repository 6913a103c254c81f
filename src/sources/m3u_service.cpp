#include "sources/m3u_service.h"

#include "base/address.h"
#include "base/app_log.h"
#include "base/files.h"
#include "base/http.h"
#include "base/worker.h"
#include "sources/m3u_addresses.h"
#include "sources/m3u_catchup.h"
#include "sources/provider_wire.h"
#include "sources/source_input.h"
#include "sources/xtream_service.h"
#include "store/personal/keys.h"
#include "store/personal/seen_marks.h"
#include "store/store.h"

namespace {

/// So often at most is the list fetched anew because of a refused address.
constexpr Millis renewalPause = 10min;
/// For whoever waits for that. A long list may take longer, and comes all the same.
constexpr Millis longestRenewal = 10s;

/// The titles and channels of a stored list, and of the lists in it. Earlier versions kept no more
/// of a channel's group than its number, which tells nothing: it is another group's tomorrow.
void addKept(QList<MediaItem>& kept, const Json& stored) {
  for (const Json& each : json::array(stored)) {
    const auto textOf = [&](const char* name, const char* other) {
      return json::text(json::at(each, name), json::text(json::at(each, other)));
    };
    MediaItem item{.kind = kindFromName(textOf("kind", "")),
                   .id = textOf("itemId", "id"),
                   .name = textOf("title", "name")};
    if (item.kind == MediaKind::live) item.raw.setText("_group", textOf("group", ""));
    kept << item;
    for (const char* const list : {"channels", "items"}) addKept(kept, json::at(each, list));
  }
}

/// What anybody in the household keeps, as it is stored: it may be long.
struct Kept {
  QStringList hiddenChannels{}; ///< their ids
  QStringList lists{};          ///< some may be of another source
  QStringList seenMarks{};

  static Kept of(const Source& source) {
    Store& store = Store::get();
    Kept kept{.hiddenChannels = store.arrangements().channelPrefs(&source).hidden().ids()};
    const auto stored = [&](const QString& key) {
      return store.preferences().text(key).value_or(QString());
    };
    QStringList profiles{store.profiles().currentId()}; // also where there is none yet
    for (const Profile& profile : store.profiles().all()) profiles << profile.id;
    profiles.removeDuplicates();
    kept.lists << stored(Keys::downloads()) << stored(Keys::sharedList());
    for (const QString& profile : std::as_const(profiles)) {
      for (const auto subject :
           {Keys::history, Keys::upNext, Keys::favorites, Keys::recentChannels, Keys::liveGroups})
        kept.lists << stored(Keys::of(subject, source.id, profile));
      kept.lists << stored(Keys::of(Keys::lists, profile));
      kept.seenMarks << stored(Keys::of(Keys::seen, source.id, profile));
    }
    return kept;
  }

  /// Blocks.
  QList<MediaItem> read() const {
    QList<MediaItem> titles;
    // Only by their ids: a channel that is hidden must hide no namesake.
    for (const QString& id : hiddenChannels) titles += {.kind = MediaKind::live, .id = id};
    for (const QString& text : lists) addKept(titles, json::parse(text).value_or(Json()));
    for (const QString& text : seenMarks) {
      const SeenMarks seen(json::parse(text).value_or(Json()));
      for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
        for (const QString& id : seen.ids(kind)) titles += {.kind = kind, .id = id};
    }
    return titles;
  }
};

/// What a playlist's answer holds, where `before` is the list that it replaces, if any. Blocks.
M3uService::Playlist playlistIn(HttpResponse response, const QString& idsFile,
                                const QList<MediaItem>& kept, const M3uService::Playlist& before) {
  const QString address = response.url;
  auto playlist =
      std::make_shared<M3uCatalog>(M3uCatalog::parse(std::exchange(response, {}).text(), address));
  if (playlist->entries.isEmpty()) return playlist;
  M3uIds ids = M3uIds::read(idsFile);
  playlist->keepIds(ids, kept);
  if (before) {
    // While a subscription has lapsed, some providers send a notice as the only entry.
    const auto wasThere = [&](const QString& id) { return before->entries.contains(id); };
    if (std::none_of(playlist->entries.keyBegin(), playlist->entries.keyEnd(), wasThere))
      return before;
    playlist->keepCategories(*before);
  }
  if (!ids.write(idsFile)) AppLog::add("source", "playlist: the ids can't be written");
  return playlist;
}

} // namespace

QString M3uService::idsFile(const QString& sourceId) {
  return Paths::data(u"playlist_%1.ids"_qs.arg(Files::safeName(sourceId)));
}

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
  _lastStanding = response ? Connection::Works : standingOfLink(response.failure());
  _standingToldAt = Clock::steady();
  if (!response) co_return response.failure();
  const Playlist playlist =
      co_await inBackground([whole = std::move(*response), file = idsFile(source().id),
                             kept = Kept::of(source()), before = _playlist]() mutable {
        return playlistIn(std::exchange(whole, {}), file, kept.read(), std::exchange(before, {}));
      });
  if (!playlist->isPlaylist) co_return Failure(Failure::Unreadable, u"not a playlist"_qs);
  // An empty one is asked for again: providers send it while they renew a subscription.
  if (!playlist->entries.isEmpty()) destroyInBackground(std::exchange(_playlist, playlist));
  _isRenewed = _renewedAt.has_value();
  co_await M3uAddresses::get().follow(source().id, playlist);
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

/// A long list takes minutes to come: its first bytes tell enough. But even these may end the
/// addresses of a list that has just been fetched.
QCoro::Task<Connection> M3uService::standing() {
  if (!isRenewalDue() && (_isRenewed || _loading.isRunning())) co_return Connection::Works;
  const auto hangUp = [](const QByteArray&) -> Result<> { return Failure(Failure::Cancelled); };
  const auto answer =
      co_await Http::stream({.url = source().url, .timeout = 12s, .toProvider = true}, hangUp);
  const bool works = answer || answer.failure().kind == Failure::Cancelled;
  co_return works ? Connection::Works : standingOfLink(answer.failure());
}

/// Most lists come from a panel, which can tell that the subscription has ended. Its other answers
/// prove nothing: some take logins only for their lists. And what was said of the list long ago may
/// no longer be so.
QCoro::Task<Connection> M3uService::lastStanding() {
  const auto self = shared_from_this();
  if (const auto link = SourceInput::splitXtream(source().url)) {
    const auto panel = std::make_shared<XtreamService>(Source{.id = source().id,
                                                              .type = SourceType::xtream,
                                                              .url = link->server,
                                                              .user = link->user,
                                                              .pass = link->pass});
    if (co_await panel->signIn() == Connection::Expired) co_return Connection::Expired;
  }
  const bool isOld = Clock::steady() - _standingToldAt > 1min;
  co_return isOld ? Connection::Works : Connection(_lastStanding);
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
  co_return co_await load() ? handOut(item, knownUrl(item)) : QString();
}

QString M3uService::handOut(const MediaItem& item, const QString& address) {
  if (!address.isEmpty()) _handedOut.insert(Address::bare(address), {item.id, knownUrl(item)});
  return address;
}

std::optional<bool> M3uService::hasNewAddress(const QString& refused) const {
  const auto origin = _handedOut.constFind(refused);
  if (origin == _handedOut.cend()) return false;
  const QString now = knownUrl({.id = origin->entryId});
  if (!now.isEmpty() && now != origin->url) return true;
  return _loading.isRunning() || isRenewalDue() ? std::nullopt : std::optional(false);
}

bool M3uService::isRenewalDue() const {
  return !_renewedAt || Clock::steady() - *_renewedAt >= renewalPause;
}

QCoro::Task<bool> M3uService::findNewAddress(QString refused) {
  const auto self = shared_from_this();
  if (const auto known = hasNewAddress(refused)) co_return *known;
  if (!_loading.isRunning()) {
    AppLog::add("source", "playlist: an address is refused, so the list is fetched anew");
    _renewedAt = Clock::steady();
    _isRenewed = false;
  }
  std::ignore = co_await withTimeout(_loading.run([this] { return download(); }), longestRenewal);
  co_return hasNewAddress(refused).value_or(false);
}

QCoro::Task<bool> M3uService::findLateAddress(QString refused) {
  const auto self = shared_from_this();
  if (!_loading.isRunning() || !_handedOut.contains(refused)) co_return false;
  std::ignore = co_await _loading.run([this] { return download(); });
  co_return hasNewAddress(refused).value_or(false);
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
  const auto address = co_await load() ? timeshiftUrl(channel, program) : std::nullopt;
  if (address) handOut(channel, *address);
  co_return address;
}

QCoro::Task<Result<QString>> M3uService::guideUrl() {
  const auto playlist = co_await load();
  if (!playlist) co_return playlist.failure();
  co_return (*playlist)->guideUrl;
}

std::optional<QString> M3uService::knownGuideUrl() const {
  return _playlist ? std::optional(_playlist->guideUrl) : std::nullopt;
}
