#include "sources/xtream_service.h"

#include "base/app_log.h"
#include "base/json_array_elements.h"
#include "base/worker.h"
#include "media/catalog_keys.h"
#include "sources/category_lists.h"
#include "sources/json_array_counter.h"
#include "sources/patience.h"
#include "sources/provider_wire.h"
#include "store/store.h"

#include <QFile>

namespace {

constexpr Millis longestSilence = 90s;
/// For anything to watch, where a panel has many categories and no whole lists.
constexpr Millis longestLook = 10s;

QString listAction(MediaKind kind) {
  return kind == MediaKind::series ? u"get_series"_qs : u"get_%1_streams"_qs.arg(kindName(kind));
}

Connection standingOf(const Json& reply) {
  const Json& account = json::at(reply, "user_info");
  // Some panels answer a wrong login with nothing but "[]".
  if (!account.is_object()) return reply.empty() ? Connection::Refused : Connection::NotAProvider;
  return XtreamService::standingIn(account);
}

/// Many panels turn a login away with status 200, and its account in place of what was asked for.
bool turnsAway(const Json& reply) {
  return json::at(reply, "user_info").is_object() && standingOf(reply) != Connection::Works;
}

/// The one that the panel declares; else the one that its clock shows. Invalid when nothing tells.
QTimeZone zoneOf(const Json& server) {
  const QByteArray name = json::text(json::at(server, "timezone")).toUtf8();
  // Without a name Qt takes the system's.
  if (const QTimeZone declared(name); !name.isEmpty() && declared.isValid()) return declared;
  QString shown = json::text(json::at(server, "time_now")).trimmed();
  if (shown.size() > 10) shown[10] = u'T';
  QDateTime there = QDateTime::fromString(shown, Qt::ISODate);
  there.setTimeSpec(Qt::UTC);
  const qint64 now = json::text(json::at(server, "timestamp_now")).toLongLong();
  if (!there.isValid() || now <= 0) return {};
  constexpr double step = 900; // the two are not read at the same moment
  const int offset = int(qRound64(double(there.toSecsSinceEpoch() - now) / step) * step);
  // The household's own zone also knows when summer time begins.
  const QTimeZone own = QTimeZone::systemTimeZone();
  return own.offsetFromUtc(QDateTime::fromSecsSinceEpoch(now)) == offset ? own : QTimeZone(offset);
}

QCoro::Task<Result<Json>> ask(HttpRequest request) {
  auto response = co_await Http::send(std::move(request));
  if (!response) co_return response.failure();
  if (response->status != 200) co_return failureOf(*response);
  auto reply = co_await decodeBody(std::move(*response));
  if (reply && isExcuse(*reply)) co_return excused();
  co_return reply;
}

Failure notAList(const Json& reply) {
  if (turnsAway(reply)) return Failure::Refused;
  return isExcuse(reply) ? excused() : Failure::Unreadable;
}

/// For what a panel may lack: an error status gives null, unless it turns the login away.
QCoro::Task<Result<Json>> askIfThere(HttpRequest request) {
  auto reply = co_await ask(std::move(request));
  if (!reply && reply.failure().status != 0 && reply.failure().kind != Failure::Refused)
    co_return Json();
  if (reply && turnsAway(*reply)) co_return Failure(Failure::Refused);
  co_return reply;
}

Result<QList<MediaItem>> parseStreams(const HttpResponse& response, MediaKind kind) {
  QList<MediaItem> items;
  int unreadable = 0;
  JsonArrayElements elements([&](std::string_view text) {
    if (items.size() > mostListRows) return;
    const auto row = json::parse(QByteArrayView(text.data(), qsizetype(text.size())));
    if (row && row->is_object())
      items += MediaItem::fromXtream(*row, kind);
    else
      ++unreadable;
  });
  const QByteArray body = response.utf8();
  elements.feed({body.constData(), size_t(body.size())});
  if (unreadable > 0)
    AppLog::add(u"source"_qs,
                u"%1 list: %2 rows unreadable"_qs.arg(kindName(kind)).arg(unreadable));
  if (items.size() > mostListRows) return tooManyRows();
  if (elements.complete()) return items;
  const auto other = elements.isArray() ? std::nullopt : json::parse(body);
  return notAList(other.value_or(Json()));
}

/// Puts a kind's titles together from the lists of its categories. One thread at a time.
struct TitleCollector {
  explicit TitleCollector(MediaKind kind) : _kind(kind) {}

  /// Fails when the others are not worth asking for.
  Result<> take(const QString& categoryId, const Result<HttpResponse>& answer) {
    const auto listed = answer ? parseStreams(*answer, _kind) : answer.failure();
    if (listed) {
      for (const MediaItem& item : *listed) add(item, categoryId);
      return titles.items.size() > mostListRows ? Result<>(tooManyRows()) : Result<>();
    }
    titles.missing << categoryId;
    AppLog::add(u"source"_qs,
                u"%1 list of a category: %2"_qs.arg(kindName(_kind), listed.failure().detail));
    const bool seemsDown = titles.items.isEmpty() && titles.missing.size() >= 3;
    return seemsDown || !CategoryLists::isOfOneList(listed.failure()) ? Result<>(listed.failure())
                                                                      : Result<>();
  }

  CategoryTitles titles;

private:
  void add(MediaItem item, const QString& categoryId) {
    if (item.id.isEmpty()) return;
    qsizetype& place = _places[item.id]; // from 1 on
    if (place == 0) {
      if (_kind != MediaKind::live) item.raw.keepOnly(cardFields);
      titles.items << std::move(item);
      place = titles.items.size();
    }
    titles.items[place - 1].addCategory(categoryId);
  }

  const MediaKind _kind;
  QHash<QString, qsizetype> _places;
};

/// An object's members by the number in their names, or an array's elements as they stand.
std::vector<std::pair<int, const Json*>> inNumberOrder(const Json& members) {
  std::vector<std::pair<int, const Json*>> ordered;
  if (!members.is_structured()) return ordered;
  for (const auto& member : members.items())
    ordered.emplace_back(QByteArray::fromStdString(member.key()).toInt(), &member.value());
  std::ranges::stable_sort(ordered, {}, [](const auto& member) { return member.first; });
  return ordered;
}

QCoro::Task<Result<qint64>> copyToFile(HttpStream& stream, QString path) {
  const auto file = std::make_shared<QFile>(path);
  const auto failure = [file] { return Failure(Failure::Storage, file->errorString()); };
  if (!file->open(QIODevice::WriteOnly | QIODevice::Unbuffered)) co_return failure();
  for (qint64 size = 0;;) {
    const auto piece = co_await stream.read();
    if (!piece) co_return piece.failure();
    if (piece->isEmpty()) co_return size;
    const auto write = [file, bytes = *piece] { return file->write(bytes) == bytes.size(); };
    if (!co_await inBackground(write)) co_return failure();
    size += piece->size();
  }
}

} // namespace

HttpRequest XtreamService::api(const Address::Query& parameters, Millis timeout) const {
  const Address::Query login{{"username", source().user}, {"password", source().pass}};
  return {.url = source().url + u"/player_api.php?"_qs + formQuery(login + parameters),
          .timeout = timeout,
          .toProvider = true};
}

HttpRequest XtreamService::listRequest(MediaKind kind, const QString& categoryId) const {
  Address::Query parameters{{"action", listAction(kind)}};
  if (!categoryId.isEmpty()) parameters.append({"category_id", categoryId});
  HttpRequest request = api(parameters, 0ms); // a long list may take its time, but not fall silent
  request.mostBytes = 4 * largestList;        // it is never held whole
  request.headTimeout = request.gapTimeout = longestSilence;
  return request;
}

QCoro::Task<Result<Json>> XtreamService::account(Millis timeout) {
  const auto self = shared_from_this();
  auto reply = co_await ask(api({}, timeout));
  if (reply) _zone = zoneOf(json::at(*reply, "server_info"));
  co_return reply;
}

QCoro::Task<Connection> XtreamService::signIn() {
  const auto reply = co_await account(30s);
  co_return reply ? standingOf(*reply) : connectionOf(reply.failure());
}

QCoro::Task<Connection> XtreamService::testConnection() {
  const auto self = shared_from_this();
  const Connection standing = co_await signIn();
  if (standing != Connection::Works) co_return standing;
  constexpr MediaKind kinds[] = {MediaKind::live, MediaKind::vod, MediaKind::series};
  for (const MediaKind kind : kinds)
    if (!co_await listIsEmpty(kind)) co_return Connection::Works;

  const Millis start = Clock::steady();
  for (const MediaKind kind : kinds)
    for (const Category& category : (co_await categories(kind)).valueOr({}))
      if (Clock::steady() - start > longestLook || !co_await listIsEmpty(kind, category.id))
        co_return Connection::Works;
  co_return Connection::Empty;
}

/// Hangs up at the first row. A list that is slow to come is a long one.
QCoro::Task<bool> XtreamService::listIsEmpty(MediaKind kind, QString categoryId) {
  JsonArrayCounter counter;
  const auto untilFirstRow = [&counter](const QByteArray& piece) -> Result<> {
    counter.feed(piece);
    return counter.count() > 0 ? Result<>(Failure::Cancelled) : Result<>();
  };
  HttpRequest request = listRequest(kind, categoryId);
  request.timeout = 5s;
  co_return (co_await Http::stream(std::move(request), untilFirstRow)).ok();
}

Connection XtreamService::standingIn(const Json& account) {
  const QString status = json::text(json::at(account, "status")).toLower();
  if (status == u"expired") return Connection::Expired;
  const bool isAuthorised = json::text(json::at(account, "auth")) == u"1";
  if (!isAuthorised || status == u"banned" || status == u"disabled") return Connection::Refused;
  // The panel's word counts more than this device's clock.
  const qint64 end = json::integer(json::at(account, "exp_date")).value_or(0);
  const bool hasEnded = status != u"active" && end > 0 && end < Clock::nowMs() / 1000;
  return hasEnded ? Connection::Expired : Connection::Works;
}

QCoro::Task<std::optional<Json>> XtreamService::accountInfo() {
  const Json reply = (co_await account(20s)).valueOr({});
  const Json& user = json::at(reply, "user_info");
  co_return user.is_object() ? std::optional<Json>(std::in_place, user) : std::nullopt;
}

QCoro::Task<Result<QList<Category>>> XtreamService::categories(MediaKind kind) {
  const auto reply =
      co_await ask(api({{"action", u"get_%1_categories"_qs.arg(kindName(kind))}}, 30s));
  QList<Category> categories;
  if (!reply && reply.failure().kind == Failure::NotFound) co_return categories; // it has none
  if (!reply) co_return reply.failure();
  if (!reply->is_array()) co_return notAList(*reply);
  for (const Json& row : json::array(*reply))
    if (row.is_object())
      categories += Category::of(json::at(row, "category_id"), json::at(row, "category_name"));
  co_return categories;
}

QCoro::Task<Result<QList<MediaItem>>> XtreamService::streams(MediaKind kind, QString categoryId) {
  const auto self = shared_from_this();
  auto items = co_await listStreams(kind, categoryId);
  if (kind != MediaKind::live || !items || !items->isEmpty()) co_return items;
  // Many panels list nothing once a subscription has ended.
  const Connection standing = co_await signIn();
  if (standing == Connection::Expired) co_return Failure(Failure::Expired);
  if (standing == Connection::Refused) co_return Failure(Failure::Refused);
  co_return items;
}

QCoro::Task<Result<QList<MediaItem>>> XtreamService::listStreams(MediaKind kind,
                                                                 QString categoryId) {
  auto items = co_await askStreams(kind, categoryId);
  const bool isGiven = items ? !items->isEmpty() : !CategoryLists::isOfOneList(items.failure());
  if (isGiven || !categoryId.isEmpty()) co_return items;
  auto titles = co_await titlesByCategory(kind);
  if (titles && (items || !titles->items.isEmpty())) co_return std::move(titles->items);
  co_return items ? titles.failure() : items.failure();
}

QCoro::Task<Result<CategoryTitles>> XtreamService::titlesByCategory(MediaKind kind) {
  const auto self = shared_from_this();
  if (Clock::steady() < _empty[kind].askAgainAt) co_return CategoryTitles();
  const auto listed = co_await patiently([=, this] { return categories(kind); });
  if (!listed) co_return listed.failure();

  CategoryLists lists(*listed, [this, kind](const QString& id) {
    HttpRequest request = listRequest(kind, id);
    request.mostBytes = largestList;
    return request;
  });
  const auto found = std::make_shared<TitleCollector>(kind);
  while (auto list = co_await lists.next()) {
    const auto taken = co_await inBackground(
        [found, list = std::move(*list)] { return found->take(list.categoryId, list.answer); });
    if (!taken) co_return taken.failure();
  }
  CategoryTitles titles = std::move(found->titles);
  if (!titles.items.isEmpty())
    _empty.erase(kind);
  else if (!listed->isEmpty() && titles.missing.isEmpty())
    // Films that come one day can wait, channels after an outage can't.
    _empty[kind].askAgainAt =
        Clock::steady() + (kind == MediaKind::live ? 10min : _empty[kind].pauses.next());
  co_return titles;
}

QCoro::Task<Result<QList<MediaItem>>> XtreamService::askStreams(MediaKind kind,
                                                                QString categoryId) {
  HttpRequest request = listRequest(kind, categoryId);
  request.mostBytes = largestList;
  auto response = co_await Http::fetch(std::move(request));
  if (!response) co_return response.failure();
  co_return co_await inBackground(
      [kind, response = std::move(*response)] { return parseStreams(response, kind); });
}

QCoro::Task<Result<int>> XtreamService::streamCount(std::function<bool()> wanted) {
  JsonArrayCounter counter;
  const auto count = [&](const QByteArray& piece) -> Result<> {
    counter.feed(piece);
    return wanted() ? Result<>() : Result<>(Failure::Cancelled);
  };
  const auto read = co_await Http::stream(listRequest(MediaKind::live), count);
  const bool isGiven = read ? counter.count() > 0 : !CategoryLists::isOfOneList(read.failure());
  if (!isGiven && wanted()) {
    const auto titles = co_await titlesByCategory(MediaKind::live);
    if (titles && !titles->items.isEmpty()) co_return int(titles->items.size());
  }
  if (read)
    co_return counter.isArray() ? Result<int>(counter.count()) : Failure(Failure::Unreadable);
  co_return read.failure().status != 0 ? Result<int>(-1) : read.failure();
}

QCoro::Task<Result<qint64>> XtreamService::downloadCatalogTo(MediaKind kind, QString path) {
  HttpStream stream(listRequest(kind));
  const auto head = co_await stream.head();
  if (!head) co_return head.failure();
  if (head->status != 200) co_return Failure::ofStatus(head->status);
  const auto size = co_await copyToFile(stream, path);
  if (!size) QFile::remove(path);
  co_return size;
}

QCoro::Task<Result<SeriesBundle>> XtreamService::seriesBundle(QString seriesId) {
  auto reply =
      co_await askIfThere(api({{"action", "get_series_info"}, {"series_id", seriesId}}, 30s));
  if (!reply) co_return reply.failure();
  co_return co_await inBackground([whole = std::move(*reply)]() mutable {
    const Json series = std::move(whole);
    const Json& info = json::at(series, "info");
    return SeriesBundle{.info = info.is_object() ? info : Json(),
                        .episodes = parseEpisodes(series)};
  });
}

QCoro::Task<Result<Json>> XtreamService::vodInfo(QString id) {
  auto reply = co_await askIfThere(api({{"action", "get_vod_info"}, {"vod_id", id}}, 30s));
  if (reply && !reply->is_object()) co_return Json();
  co_return reply;
}

QList<Episode> XtreamService::parseEpisodes(const Json& seriesInfo) {
  const Json& given = json::at(seriesInfo, "episodes");
  const Json listed = given.is_string() ? json::parse(json::text(given)).value_or(Json()) : given;
  QList<Episode> episodes;
  const auto add = [&episodes](const Json& row, qint64 season) {
    if (row.is_object()) episodes += Episode::fromXtream(row, int(season));
  };
  const auto addByOwnSeason = [&add](const Json& row, qint64 otherwise) {
    add(row, json::integer(json::at(row, "season")).value_or(otherwise));
  };
  for (qint64 place = 1; const Json& entry : json::array(listed)) {
    addByOwnSeason(entry, 1);
    for (const Json& row : json::array(entry)) addByOwnSeason(row, place);
    ++place;
  }
  for (const auto& [season, rows] : inNumberOrder(json::object(listed)))
    for (const auto& row : inNumberOrder(*rows)) add(*row.second, season);
  return episodes;
}

QCoro::Task<Result<QList<EpgProgram>>> XtreamService::askPrograms(HttpRequest request) {
  const auto self = shared_from_this();
  const auto answer = co_await ask(std::move(request));
  if (!answer && answer.failure().kind != Failure::NotFound) co_return answer.failure();
  const Json reply = answer.valueOr({});
  const auto& rows = json::array(json::at(reply, "epg_listings"));
  const bool hasStamps = rows.empty() || !json::at(rows.front(), "start_timestamp").is_null();
  if (!hasStamps && !_zone) std::ignore = co_await account(8s);
  QList<EpgProgram> programs;
  for (const Json& row : rows)
    if (row.is_object()) programs += EpgProgram::fromXtream(row, _zone.value_or(QTimeZone()));
  co_return programs;
}

QCoro::Task<Result<QList<EpgProgram>>> XtreamService::shortEpg(QString channelId, int count) {
  return askPrograms(api(
      {{"action", "get_short_epg"}, {"stream_id", channelId}, {"limit", QString::number(count)}},
      20s));
}

QCoro::Task<Result<QList<EpgProgram>>> XtreamService::archiveEpg(QString channelId) {
  return askPrograms(api({{"action", "get_simple_data_table"}, {"stream_id", channelId}}, 25s));
}

QString XtreamService::streamUrl(const QString& word, const QString& file) const {
  QStringList parts{source().url, word, Address::inPath(source().user),
                    Address::inPath(source().pass), file};
  if (word.isEmpty()) parts.removeAt(1);
  return parts.join(u'/');
}

QString XtreamService::knownUrl(const MediaItem& item) const {
  if (item.kind != MediaKind::live) return streamUrl(u"movie"_qs, item.id + u'.' + item.ext);
  const QString format = livePreferredFormat(source().url);
  return format == bareLive ? streamUrl({}, item.id)
                            : streamUrl(u"live"_qs, item.id + u'.' + format);
}

QCoro::Task<QString> XtreamService::episodePlayUrl(Episode episode) {
  co_return streamUrl(u"series"_qs, episode.id + u'.' + episode.containerExtension);
}

std::optional<QString> XtreamService::timeshiftUrl(const MediaItem& channel,
                                                   const EpgProgram& program) const {
  if (!program.start.isValid()) return std::nullopt;
  const QDateTime start =
      _zone && _zone->isValid() ? program.start.toTimeZone(*_zone) : program.start.toLocalTime();
  return streamUrl(u"timeshift"_qs,
                   u"%1/%2/%3.ts"_qs.arg(QString::number(program.durationMinutes()),
                                         start.toString(u"yyyy-MM-dd:HH-mm"), channel.id));
}

QCoro::Task<std::optional<QString>> XtreamService::timeshiftPlayUrl(MediaItem channel,
                                                                    EpgProgram program) {
  const auto self = shared_from_this();
  if (!_zone) std::ignore = co_await account(8s);
  co_return timeshiftUrl(channel, program);
}

QString XtreamService::livePreferredFormat(const QString& server) {
  return Store::get().settings().get(setting::liveFormat.of(server));
}
