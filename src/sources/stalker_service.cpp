#include "sources/stalker_service.h"

#include "base/worker.h"
#include "media/html_entities.h"
#include "sources/stalker_catchup.h"

#include <QUrlQuery>

namespace {

constexpr int mostChannelPages = 2000;
constexpr int usualTitlePages = 6;
constexpr int mostSeasonPages = 4;
constexpr int mostPagesBelow = 100;
constexpr int pagesAtOnce = 3;

QString portalType(MediaKind kind) { return kind == MediaKind::live ? u"itv"_qs : kindName(kind); }

bool meansAll(const QString& categoryId) { return categoryId.isEmpty() || categoryId == u"*"; }

const Json& listIn(const Json& js) {
  if (js.is_array()) return js;
  const Json& data = json::at(js, "data");
  return data.is_array() ? data : json::at(js, "channels");
}

const Json& rowsOf(const Json& js) { return json::array(listIn(js)); }

qint64 totalOf(const Json& js) { return json::integer(json::at(js, "total_items")).value_or(0); }

Address::Query titleList(MediaKind kind, const QString& categoryId) {
  return {{"type", kind == MediaKind::series ? "series" : "vod"},
          {"action", "get_ordered_list"},
          {"category", meansAll(categoryId) ? u"*"_qs : categoryId},
          {"p", "1"},
          {"sortby", "added"}};
}

struct ChannelList {
  QList<MediaItem> all; ///< also those of other categories
  QList<MediaItem> channels;
  QHash<QString, StalkerRows::Stream> streams;
};

ChannelList readChannels(const Json& js, const QString& categoryId, const QString& portal) {
  ChannelList list;
  for (const Json& row : rowsOf(js)) {
    if (!row.is_object()) continue;
    list.all += StalkerRows::toChannel(row, portal);
    list.streams.insert(list.all.last().id, StalkerRows::streamOf(row, MediaKind::live));
  }
  list.channels = list.all;
  if (!meansAll(categoryId))
    list.channels.removeIf(
        [&](const MediaItem& channel) { return channel.categoryId != categoryId; });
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
  // The original portals have no series but those among their films.
  if (!js && kind == MediaKind::series && js.failure().kind == Failure::NotFound)
    co_return QList<Category>();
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
  return holding(shared_from_this(), readTitles(kind, categoryId, maxPages, Asker::Program));
}

QCoro::Task<Result<QList<MediaItem>>> StalkerService::channels(QString categoryId) {
  if (const auto opened = co_await _session.connect(); !opened) co_return opened.failure();
  Result<Json> js = Json();
  if (!_listsChannelsByPage)
    js = co_await _session.get({{"type", "itv"}, {"action", "get_all_channels"}});
  const bool isWhole = js && !rowsOf(*js).empty();
  if (!isWhole) {
    const bool hasNoSuchList = js || js.failure().kind == Failure::NotFound;
    js = co_await pagedChannelRows(categoryId);
    _listsChannelsByPage = hasNoSuchList && js && !js->empty();
  }
  if (!js) co_return js.failure();

  auto list =
      co_await inBackground([rows = std::move(*js), categoryId, portal = _address]() mutable {
        return readChannels(std::exchange(rows, {}), categoryId, portal);
      });
  auto& streams = _streams[size_t(MediaKind::live)];
  if (isWhole)
    streams = std::move(list.streams);
  else
    streams.insert(list.streams);
  const bool areAll = isWhole || meansAll(categoryId);
  _knowsAllChannels |= areAll;
  if (areAll) co_await _takeAllChannels(std::move(list.all));
  co_return list.channels;
}

QCoro::Task<Result<Json>> StalkerService::pagedChannelRows(QString categoryId) {
  Json all = Json::array();
  const auto gap = co_await readPages({{"type", "itv"},
                                       {"action", "get_ordered_list"},
                                       {"genre", meansAll(categoryId) ? u"*"_qs : categoryId},
                                       {"p", "1"}},
                                      mostChannelPages, [&all](const Json& rows) {
                                        all.insert(all.end(), rows.begin(), rows.end());
                                      });
  if (gap && all.empty()) co_return *gap;
  co_return all;
}

QCoro::Task<std::optional<Failure>> StalkerService::readPages(Address::Query query, int maxPages,
                                                              TakeRows take, Asker asker) {
  const auto page = [&](int number) {
    for (auto& [name, value] : query)
      if (name == u"p") value = QString::number(number);
    return _session.get(query, {3, 25s}, asker);
  };
  const auto first = co_await page(1);
  if (!first) co_return first.failure();
  const Json& newest = rowsOf(*first);
  const qint64 total = totalOf(*first);
  std::optional<Failure> gap;
  // Says whether the page brought something new.
  const auto takePage = [&](const Result<Json>& js) {
    if (!js || !listIn(*js).is_array()) gap = js ? Failure(Failure::Unreadable) : js.failure();
    const Json& rows = js ? rowsOf(*js) : json::array({});
    if (rows.empty() || (&rows != &newest && rows == newest)) return false;
    take(rows);
    return true;
  };
  if (!takePage(first)) co_return gap;
  const qint64 pages =
      total > 0 ? std::min<qint64>((total - 1) / qint64(newest.size()) + 1, maxPages) : maxPages;
  for (int next = 2; next <= pages;) {
    std::vector<QCoro::Task<Result<Json>>> batch;
    while (next <= pages && batch.size() < pagesAtOnce) batch.push_back(page(next++));
    bool allHadRows = true;
    for (auto& reply : batch) allHadRows &= takePage(co_await std::move(reply));
    if (total <= 0 && !allHadRows) break;
  }
  co_return gap;
}

QCoro::Task<Result<PortalTitles>> StalkerService::readTitles(MediaKind kind, QString categoryId,
                                                             int maxPages, Asker asker) {
  PortalTitles titles;
  const auto take = [&](const Json& rows) {
    for (const Json& row : rows) {
      if (!row.is_object()) continue;
      titles.items += StalkerRows::mapPortalItem(row, categoryId, kind, _address);
      const MediaItem& title = titles.items.last();
      _streams[size_t(title.kind)].insert(title.id, StalkerRows::streamOf(row, kind));
    }
  };
  titles.gap = co_await readPages(titleList(kind, categoryId), maxPages, take, asker);
  if (titles.gap && titles.items.isEmpty()) co_return *titles.gap;
  co_return titles;
}

QCoro::Task<PortalFirstPage> StalkerService::firstPage(MediaKind kind, QString categoryId) {
  const auto self = shared_from_this();
  const Json js =
      (co_await _session.get(titleList(kind, categoryId), {3, 25s}, Asker::Program)).valueOr({});
  const Json& rows = json::at(js, "data");
  PortalFirstPage page;
  for (const Json& row : json::array(rows))
    if (row.is_object()) page.newest += StalkerRows::mapPortalItem(row, categoryId, kind, _address);
  const qint64 total = json::integer(json::at(js, "total_items")).value_or(-1);
  if (total >= 0)
    page.total = int(std::min<qint64>(total, INT_MAX));
  else if (rows.is_array())
    page.total = int(rows.size());
  co_return page;
}

QCoro::Task<Result<SeriesBundle>> StalkerService::seriesBundle(QString seriesId) {
  const auto self = shared_from_this();
  const QString id = StalkerRows::portalId(seriesId);
  SeriesBundle series;
  const auto take = [&](const Json& rows) {
    for (const Json& season : rows)
      series.episodes += StalkerRows::episodesOf(season, id, _address);
  };
  const auto gap = co_await readPages({{"type", "series"},
                                       {"action", "get_ordered_list"},
                                       {"category", "*"},
                                       {"movie_id", id},
                                       {"season_id", "0"},
                                       {"episode_id", "0"},
                                       {"p", "1"}},
                                      mostSeasonPages, take);
  if (gap && series.episodes.isEmpty()) co_return *gap;
  co_return series;
}

QCoro::Task<Result<SeriesBundle>> StalkerService::listedSeries(MediaItem series) {
  const auto self = shared_from_this();
  if (const QString place = (co_await streamOf(series)).command; StalkerRows::hasFiles(place))
    co_return co_await seriesWithFiles(StalkerRows::portalId(series.id), place);
  if (!StalkerRows::isAmongFilms(series)) co_return co_await seriesBundle(series.id);
  // An episode more changes no total, by which the stored list is kept up to date.
  const auto take = [&](const Json& rows) {
    for (const Json& row : rows) {
      const MediaItem now = StalkerRows::mapPortalItem(row, {}, MediaKind::vod, _address);
      if (now.id == series.id && StalkerRows::isAmongFilms(now)) series = now;
    }
  };
  const Address::Query sameName{{"search", series.rawName()}};
  std::ignore = co_await readPages(titleList(MediaKind::vod, {}) + sameName, 1, take);
  co_return SeriesBundle{.episodes = StalkerRows::episodesOf(series)};
}

QCoro::Task<Result<Json>> StalkerService::partsOf(QString place, const char* part) {
  const auto self = shared_from_this();
  Json parts = Json::array();
  const auto take = [&](const Json& rows) {
    for (const Json& row : rows)
      if (StalkerCatchup::isYes(json::at(row, part))) parts += row;
  };
  const Address::Query list{{"type", "vod"}, {"action", "get_ordered_list"}};
  const Address::Query below = QUrlQuery(place).queryItems() + Address::Query{{"p", "1"}};
  if (const auto gap = co_await readPages(list + below, mostPagesBelow, take)) co_return *gap;
  co_return parts;
}

QCoro::Task<Result<SeriesBundle>> StalkerService::seriesWithFiles(QString seriesId, QString place) {
  const auto seasons = co_await partsOf(place, "is_season");
  if (!seasons) co_return seasons.failure();
  SeriesBundle series;
  for (size_t first = 0; first < seasons->size(); first += pagesAtOnce) {
    std::vector<std::pair<const Json&, QCoro::Task<Result<Json>>>> asked;
    for (size_t i = first; i < std::min(first + pagesAtOnce, seasons->size()); ++i) {
      const Json& season = (*seasons)[i];
      const QString id = json::text(json::at(season, "id"));
      asked.emplace_back(season, partsOf(StalkerRows::filesBelow(seriesId, id), "is_episode"));
    }
    for (auto& [season, answer] : asked) {
      const auto episodes = co_await answer;
      if (!episodes) co_return episodes.failure();
      for (const Json& row : *episodes)
        series.episodes += StalkerRows::episodeOf(row, season, seriesId, _address);
    }
  }
  co_return series;
}

QCoro::Task<Result<QList<MediaItem>>> StalkerService::filesOf(MediaItem film) {
  const auto self = shared_from_this();
  const QString place = (co_await streamOf(film)).command;
  if (!StalkerRows::hasFiles(place)) co_return QList<MediaItem>{film};
  const auto files = co_await partsOf(place, "is_file");
  if (!files) co_return files.failure();
  QList<MediaItem> versions;
  for (const Json& file : *files) versions += StalkerRows::versionOf(film, file);
  co_return versions;
}

QCoro::Task<StalkerRows::Stream> StalkerService::streamOf(MediaItem item) {
  const auto& known = _streams[size_t(item.kind)];
  const auto isToLearn = [&] {
    return item.kind == MediaKind::live && !known.contains(item.id) && !_knowsAllChannels;
  };
  const auto learn = [this](const QString& place) {
    return _learningChannels.run([this, place] { return channels(place); });
  };
  // A favourite or a recent channel was stored without its command. Where channels come only by
  // pages, those of its category are few; but it may have moved.
  if (isToLearn() && co_await learn(item.categoryId) && isToLearn())
    std::ignore = co_await learn({});
  co_return known.value(item.id, {item.raw.text("_url"), item.raw.text("_stalker_cmd")});
}

QCoro::Task<> StalkerService::findChannel(MediaItem channel) {
  const auto self = shared_from_this();
  std::ignore = co_await streamOf(channel);
}

QCoro::Task<QString> StalkerService::playUrl(MediaItem item) {
  const auto self = shared_from_this();
  if (const QString address = item.raw.text("_url"); Address::isStream(address)) co_return address;
  auto [address, command] = co_await streamOf(item);
  if (StalkerRows::hasFiles(command)) {
    const auto files = (co_await filesOf(item)).valueOr({});
    const auto kept = std::ranges::find(files, item.id, &MediaItem::id);
    const MediaItem file = kept == files.end() ? files.value(0) : *kept;
    address = file.raw.text("_url");
    command = file.raw.text("_stalker_cmd");
  }
  if (!address.isEmpty() || command.isEmpty()) co_return address;
  const QString type = item.kind == MediaKind::live ? u"itv"_qs : u"vod"_qs;
  co_return co_await createLink(type, {{"cmd", command}});
}

QCoro::Task<QString> StalkerService::episodePlayUrl(Episode episode) {
  const auto self = shared_from_this();
  if (StalkerRows::hasFiles(episode.cmd))
    co_return co_await playUrl({.id = episode.id, .raw = Json{{"_stalker_cmd", episode.cmd}}});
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
