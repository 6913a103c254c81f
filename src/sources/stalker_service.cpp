#include "sources/stalker_service.h"

#include "base/worker.h"
#include "media/html_entities.h"
#include "sources/stalker_rows.h"

namespace {

constexpr int mostChannelPages = 20;
constexpr int usualTitlePages = 6;
constexpr int mostSeasonPages = 4;
constexpr int pagesAtOnce = 3;

QString portalType(MediaKind kind) { return kind == MediaKind::live ? u"itv"_qs : kindName(kind); }

bool meansAll(const QString& categoryId) { return categoryId.isEmpty() || categoryId == u"*"; }

const Json& rowsOf(const Json& js) {
  if (js.is_array()) return js;
  const Json& data = json::at(js, "data");
  return data.is_array() ? data : json::array(json::at(js, "channels"));
}

qint64 totalOf(const Json& js) { return json::integer(json::at(js, "total_items")).value_or(0); }

struct ChannelList {
  QList<MediaItem> channels;
  QHash<QString, QString> commands; ///< also of the channels of other categories
};

ChannelList readChannels(const Json& js, const QString& categoryId) {
  ChannelList list;
  for (const Json& row : rowsOf(js)) {
    if (!row.is_object()) continue;
    MediaItem channel = StalkerRows::toChannel(row);
    list.commands.insert(channel.id, StalkerRows::commandOf(row));
    if (meansAll(categoryId) || channel.categoryId == categoryId)
      list.channels += std::move(channel);
  }
  return list;
}

template <class T>
QCoro::Task<T> holding(std::shared_ptr<Provider> /*client*/, QCoro::Task<T> task) {
  co_return co_await std::move(task);
}

} // namespace

QCoro::Task<Connection> StalkerService::signIn() {
  const auto self = shared_from_this();
  const auto opened = co_await _session.connect();
  co_return opened ? Connection::Works : connectionOf(opened.failure());
}

QCoro::Task<Connection> StalkerService::testConnection() {
  // Enough for one round over the five addresses of a silent server.
  const auto found = co_await withTimeout(holding(shared_from_this(), lookForContent()), 45s);
  co_return found.value_or(Connection::NoAnswer);
}

QCoro::Task<Connection> StalkerService::standing() {
  const auto genres = co_await categories(MediaKind::live);
  co_return genres ? Connection::Works : connectionOf(genres.failure());
}

/// Most portals hand a token to anybody: only a list tells whether the device is known.
QCoro::Task<Connection> StalkerService::lookForContent() {
  const auto genres = co_await categories(MediaKind::live);
  if (!genres) co_return connectionOf(genres.failure());
  const auto listed = co_await channels({});
  if (!listed || !listed->isEmpty()) co_return Connection::Works;
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series}) {
    const auto newest = co_await readTitles(kind, {}, 1);
    if (!newest || !newest->items.isEmpty()) co_return Connection::Works;
  }
  co_return Connection::Empty;
}

QCoro::Task<Result<QList<Category>>> StalkerService::categories(MediaKind kind) {
  const auto self = shared_from_this();
  const bool isLive = kind == MediaKind::live;
  const auto js = co_await _session.get(
      {{"type", portalType(kind)}, {"action", isLive ? "get_genres" : "get_categories"}});
  if (!js) co_return js.failure();
  QList<Category> categories;
  for (const Json& row : json::array(*js)) {
    if (!row.is_object()) continue;
    const Json& name = isLive ? json::first(row, {"title", "name"}) : json::at(row, "title");
    const Category category = Category::of(json::at(row, "id"), name);
    // The portal's own "all" knows nothing of what the household has hidden.
    if (!isLive || !meansAll(category.id)) categories += category;
  }
  co_return categories;
}

QCoro::Task<Result<QList<MediaItem>>> StalkerService::streams(MediaKind kind, QString categoryId) {
  const auto self = shared_from_this();
  if (kind == MediaKind::live) co_return co_await channels(categoryId);
  auto newest = co_await readTitles(kind, categoryId, usualTitlePages);
  if (!newest) co_return newest.failure();
  co_return std::move(newest->items);
}

QCoro::Task<Result<PortalTitles>> StalkerService::titles(MediaKind kind, QString categoryId,
                                                         int maxPages) {
  return holding(shared_from_this(), readTitles(kind, categoryId, maxPages));
}

QCoro::Task<Result<QList<MediaItem>>> StalkerService::channels(QString categoryId) {
  if (const auto opened = co_await _session.connect(); !opened) co_return opened.failure();
  auto js = co_await _session.get({{"type", "itv"}, {"action", "get_all_channels"}});
  const bool isWhole = js && !rowsOf(*js).empty();
  if (!isWhole) js = co_await pagedChannelRows(categoryId);
  if (!js) co_return js.failure();

  auto list = co_await inBackground([rows = std::move(*js), categoryId]() mutable {
    return readChannels(std::exchange(rows, {}), categoryId);
  });
  auto& commands = _commands[size_t(MediaKind::live)];
  if (isWhole)
    commands = std::move(list.commands);
  else
    commands.insert(list.commands);
  _knowsAllChannels |= isWhole || meansAll(categoryId);
  co_return list.channels;
}

QCoro::Task<Result<Json>> StalkerService::pagedChannelRows(QString categoryId) {
  Json rows = Json::array();
  for (int page = 1; page <= mostChannelPages; ++page) {
    const auto js = co_await _session.get({{"type", "itv"},
                                           {"action", "get_ordered_list"},
                                           {"genre", meansAll(categoryId) ? u"*"_qs : categoryId},
                                           {"p", QString::number(page)}});
    if (!js && page == 1) co_return js.failure();
    if (!js || rowsOf(*js).empty()) break;
    rows.insert(rows.end(), rowsOf(*js).begin(), rowsOf(*js).end());
    if (totalOf(*js) > 0 && qint64(rows.size()) >= totalOf(*js)) break;
  }
  co_return rows;
}

QCoro::Task<Result<Json>> StalkerService::titlePage(MediaKind kind, QString categoryId, int page) {
  return _session.get({{"type", kind == MediaKind::series ? "series" : "vod"},
                       {"action", "get_ordered_list"},
                       {"category", meansAll(categoryId) ? u"*"_qs : categoryId},
                       {"p", QString::number(page)},
                       {"sortby", "added"}});
}

QCoro::Task<Result<PortalTitles>> StalkerService::readTitles(MediaKind kind, QString categoryId,
                                                             int maxPages) {
  PortalTitles titles;
  QList<MediaItem>& items = titles.items;
  // Says whether the page had any.
  const auto take = [&](const Result<Json>& js) {
    const qsizetype before = items.size();
    const Json& rows = js ? json::at(*js, "data") : Json();
    if (!rows.is_array()) titles.gap = js ? Failure(Failure::Unreadable) : js.failure();
    for (const Json& row : json::array(rows)) {
      if (!row.is_object()) continue;
      items += StalkerRows::mapPortalItem(row, categoryId, kind);
      if (const Json& command = json::at(row, "cmd"); !command.is_null())
        _commands[size_t(kind)].insert(items.last().id, json::text(command));
    }
    return items.size() > before;
  };

  const auto first = co_await titlePage(kind, categoryId, 1);
  if (!first) co_return first.failure();
  if (!take(first)) co_return titles;
  const qint64 total = totalOf(*first);
  const qint64 pages =
      total > 0 ? std::min<qint64>((total - 1) / items.size() + 1, maxPages) : maxPages;
  for (int page = 2; page <= pages;) {
    std::vector<QCoro::Task<Result<Json>>> batch;
    while (page <= pages && batch.size() < pagesAtOnce)
      batch.push_back(titlePage(kind, categoryId, page++));
    bool allHadRows = true;
    for (auto& reply : batch) allHadRows &= take(co_await std::move(reply));
    if (total <= 0 && !allHadRows) break;
  }
  co_return titles;
}

QCoro::Task<int> StalkerService::categoryTotal(MediaKind kind, QString categoryId) {
  const auto self = shared_from_this();
  const Json js = (co_await titlePage(kind, categoryId, 1)).valueOr({});
  const qint64 total = json::integer(json::at(js, "total_items")).value_or(-1);
  if (total >= 0) co_return int(std::min<qint64>(total, INT_MAX));
  const Json& rows = json::at(js, "data");
  co_return rows.is_array() ? int(rows.size()) : -1;
}

QCoro::Task<Result<SeriesBundle>> StalkerService::seriesBundle(QString seriesId) {
  const auto self = shared_from_this();
  const QString id = StalkerRows::portalId(seriesId);
  SeriesBundle series;
  for (int page = 1; page <= mostSeasonPages; ++page) {
    const auto js = co_await _session.get({{"type", "series"},
                                           {"action", "get_ordered_list"},
                                           {"category", "*"},
                                           {"movie_id", id},
                                           {"season_id", "0"},
                                           {"episode_id", "0"},
                                           {"p", QString::number(page)}});
    if (!js && page == 1) co_return js.failure();
    if (!js) break;
    const Json& seasons = json::array(json::at(*js, "data"));
    for (const Json& season : seasons) series.episodes += StalkerRows::episodesOf(season, id);
    const qint64 total = totalOf(*js);
    if (seasons.empty() || (total > 0 && page * qint64(seasons.size()) >= total)) break;
  }
  co_return series;
}

QCoro::Task<QString> StalkerService::commandOf(MediaItem item) {
  const auto& commands = _commands[size_t(item.kind)];
  // A favourite or a recent channel was stored without its command.
  if (item.kind == MediaKind::live && !commands.contains(item.id) && !_knowsAllChannels)
    std::ignore = co_await _learningChannels.run([this] { return channels({}); });
  co_return commands.value(item.id, item.raw.text("_stalker_cmd"));
}

QCoro::Task<QString> StalkerService::playUrl(MediaItem item) {
  const auto self = shared_from_this();
  if (const QString direct = item.raw.text("_url"); Address::isHttp(direct)) co_return direct;
  const QString command = co_await commandOf(item);
  const bool isLive = item.kind == MediaKind::live;
  if (command.isEmpty() || (isLive && Address::isHttp(command))) co_return command;
  co_return co_await createLink(isLive ? u"itv"_qs : u"vod"_qs, {{"cmd", command}});
}

QCoro::Task<QString> StalkerService::episodePlayUrl(Episode episode) {
  const auto self = shared_from_this();
  if (episode.cmd.isEmpty()) co_return QString();
  co_return co_await createLink(
      u"vod"_qs, {{"cmd", episode.cmd}, {"series", QString::number(episode.episodeNum)}});
}

QCoro::Task<QString> StalkerService::createLink(QString type, Address::Query what) {
  const Address::Query action{{"type", type}, {"action", "create_link"}};
  const Address::Query options{{"forced_storage", "0"}, {"disable_ad", "0"}, {"download", "0"}};
  co_return StalkerRows::linkOf((co_await _session.get(action + what + options)).valueOr({}));
}

QCoro::Task<> StalkerService::archivePrograms(MediaItem channel, ProgramSink show) {
  return holding(shared_from_this(), _archive.archivePrograms(channel, show));
}

template <class T>
QCoro::Task<std::optional<T>> StalkerService::bounded(QCoro::Task<std::optional<T>> task) {
  const auto answer = co_await withTimeout(holding(shared_from_this(), std::move(task)), 30s);
  co_return answer.value_or(std::nullopt);
}

QCoro::Task<std::optional<EpgProgram>> StalkerService::archiveProgramAt(MediaItem channel,
                                                                        QDateTime time) {
  if (!channel.hasArchive) co_return std::nullopt;
  co_return co_await bounded(_archive.programAt(channel.id, time));
}

QCoro::Task<std::optional<QString>> StalkerService::timeshiftPlayUrl(MediaItem channel,
                                                                     EpgProgram program) {
  if (!channel.hasArchive) co_return std::nullopt;
  co_return co_await bounded(_archive.playUrl(channel.id, program));
}
