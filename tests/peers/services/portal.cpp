#include "peers/services/portal.h"

#include "peers/services/careless.h"

#include <QMap>
#include <QUuid>

namespace {

using Kind = Streams::Wanted::Kind;

constexpr int pageSize = 14;

QString text(qint64 number) { return QString::number(number); }

QString freshToken() { return QUuid::createUuid().toString(QUuid::Id128).toUpper(); }

QString clockText(qint64 seconds) {
  return QDateTime::fromSecsSinceEpoch(seconds).toString("yyyy-MM-dd hh:mm:ss");
}

/// One page (from 1) of the items, or all of them.
template <typename Item>
QJsonObject paged(const QList<Item>& items, std::optional<int> page, const auto& rowOf) {
  QJsonArray rows;
  const auto shown =
      page ? items.mid((std::max(*page, 1) - 1) * qsizetype(pageSize), pageSize) : items;
  for (const auto& item : shown) rows.append(rowOf(item));
  return {{"total_items", items.size()}, {"max_page_items", pageSize}, {"data", rows}};
}

/// Category 0 holds everything.
template <typename Item> QList<const Item*> inCategory(const QList<Item>& items, int category) {
  QList<const Item*> found;
  for (const auto& item : items) {
    if (category == 0 || item.categoryId == category) found.append(&item);
  }
  return found;
}

QJsonArray categoryRows(const QList<DemoHousehold::Category>& categories) {
  QJsonArray rows;
  rows.append(QJsonObject{{"id", "*"}, {"title", "All"}});
  for (const auto& [id, name] : categories) {
    rows.append(QJsonObject{{"id", text(id)}, {"title", withEntities(name)}});
  }
  return rows;
}

} // namespace

std::optional<ServedReply> Portal::answer(const ServedRequest& request, HttpCall& call) {
  const auto path = request.path();
  if (path.startsWith("/play/")) {
    const auto key = path.section(u'/', 2, 2);
    if (!_links.contains(key)) return ServedReply::empty(403);
    const auto wanted = _links.value(key);
    const bool isFile = wanted.kind == Kind::Film || wanted.kind == Kind::Episode;
    const auto range = request.header("Range");
    const bool seeks = isFile && !range.isEmpty() && !range.startsWith("bytes=0-");
    if (_linksSingleUse && _usedLinks.contains(key) && !seeks) return ServedReply::empty(403);
    _usedLinks.insert(key);
    return _streams.play(wanted, Account::Portal, request, call);
  }
  if (path != _path) return std::nullopt;

  const auto cookie = QByteArray::fromPercentEncoding(request.header("Cookie"));
  if (!cookie.contains("mac=" + QByteArray(mac)) || request.header("Referer").isEmpty()) {
    return refusal();
  }
  if (request.query("action") == "handshake") {
    _token = freshToken().toUtf8();
    return jsonReply({{"js", QJsonObject{{"token", QString::fromUtf8(_token)}}}});
  }
  if (_token.isEmpty() || request.header("Authorization") != "Bearer " + _token) return refusal();
  return jsonReply({{"js", perform(request)}});
}

void Portal::expireToken(PortalRefusal how) {
  _token.clear();
  _refusal = how;
}

ServedReply Portal::refusal() const {
  return ServedReply::of("text/html", "Authorization failed.",
                         _refusal == PortalRefusal::Status ? 401 : 200);
}

QJsonValue Portal::perform(const ServedRequest& request) {
  const auto& household = _provider.household;
  const auto number = [&request](const char* name) { return request.query(name).toInt(); };
  const auto call = request.query("type") + u' ' + request.query("action");
  const int page = number("p");

  if (call == "stb get_profile") return QJsonObject{{"id", "1"}, {"mac", mac}, {"status", 0}};
  if (call == "itv get_genres") return categoryRows(household.channelCategories);
  if (call == "vod get_categories") return categoryRows(household.filmCategories);
  if (call == "series get_categories") return categoryRows(household.seriesCategories);
  if (call == "itv get_all_channels") return channels(0, std::nullopt);
  if (call == "itv get_ordered_list") return channels(number("genre"), page);
  if (call == "vod get_ordered_list") return titles(false, number("category"), page);
  if (call == "series get_ordered_list") {
    return number("movie_id") ? seasons(number("movie_id"), page)
                              : titles(true, number("category"), page);
  }
  if (call == "epg get_simple_data_table") {
    return guideDay(number("ch_id"), QDate::fromString(request.query("date"), Qt::ISODate), page);
  }
  if (call.endsWith(" create_link")) return createLink(request);
  return {};
}

QJsonObject Portal::channels(int genre, std::optional<int> page) const {
  return paged(inCategory(_provider.household.channels, genre), page, [this](const auto* channel) {
    const QString command = "ffrt http://localhost/ch/" + text(channel->id);
    // Up to 30 the duration counts days, above that hours.
    const int duration =
        channel->archiveDays > 1 ? channel->archiveDays * 24 : channel->archiveDays;
    return QJsonObject{{"id", text(channel->id)},
                       {"name", withEntities(channel->name)},
                       {"logo", _provider.urlOf(channel->logo)},
                       {"cmd", channel->id % 10 == 0 ? QString() : command},
                       {"cmds", QJsonArray{QJsonObject{{"url", command}}}},
                       {"tv_genre_id", text(channel->categoryId)},
                       {"xmltv_id", channel->guideId},
                       {"tv_archive", duration > 0 ? 1 : 0},
                       {"tv_archive_duration", duration}};
  });
}

QJsonObject Portal::titles(bool series, int category, int page) const {
  const auto& all = series ? _provider.household.series : _provider.household.films;
  return paged(inCategory(all, category), page,
               [&](const auto* title) { return titleRow(*title, series); });
}

QJsonObject Portal::titleRow(const DemoHousehold::Title& title, bool series) const {
  const auto details = DemoHousehold::details(title);
  return {{"id", text(title.id)},
          {title.odd ? "o_name" : "name", withEntities(title.name)},
          {"screenshot_uri", title.odd ? "N/A" : _provider.urlOf(title.poster())},
          {"cmd", series ? QString() : u"/media/%1.mpg"_qs.arg(title.id)},
          {"description", details.plot},
          {"rating_imdb", QString::number(title.rating)},
          {"added", clockText(title.added)},
          {"year", text(title.year)},
          {"director", details.director},
          {"actors", details.cast},
          {"genres_str", title.genre},
          {"country", details.country},
          {"time", details.minutes},
          {"category_id", text(title.categoryId)}};
}

QJsonObject Portal::seasons(int seriesId, int page) const {
  const auto* series = _provider.household.oneSeries(seriesId);
  QMap<int, QJsonArray> numbers;
  if (series) {
    for (const auto& episode : DemoHousehold::episodes(*series)) {
      numbers[episode.season].append(episode.number);
    }
  }
  return paged(numbers.keys(), page, [&](int season) {
    return QJsonObject{{"id", u"%1:%2"_qs.arg(seriesId).arg(season)},
                       {"name", "Season " + text(season)},
                       {"cmd", u"/media/%1_%2.mpg"_qs.arg(seriesId).arg(season)},
                       {"screenshot_uri", _provider.urlOf(series->poster())},
                       {"series", numbers[season]}};
  });
}

QJsonObject Portal::guideDay(int channelId, QDate date, int page) const {
  const auto* channel = _provider.household.channel(channelId);
  QList<DemoHousehold::Programme> programmes;
  if (channel && date.isValid()) {
    const qint64 midnight = date.startOfDay().toSecsSinceEpoch();
    programmes = DemoHousehold::programmes(*channel, midnight,
                                           date.addDays(1).startOfDay().toSecsSinceEpoch());
    programmes.removeIf([midnight](const auto& programme) { return programme.start < midnight; });
  }
  const qint64 now = Clock::nowMs() / 1000;
  return paged(programmes, page, [&](const auto& programme) {
    const bool archived =
        programme.start <= now && programme.start > now - channel->archiveDays * 86'400;
    return QJsonObject{{"id", u"%1_%2"_qs.arg(channelId).arg(programme.start)},
                       {"name", programme.title},
                       {"descr", programme.description},
                       {"time", clockText(programme.start)},
                       {"time_to", clockText(programme.stop)},
                       {"duration", programme.stop - programme.start},
                       {"start_timestamp", programme.start},
                       {"stop_timestamp", programme.stop},
                       {"mark_archive", archived ? 1 : 0}};
  });
}

QJsonObject Portal::createLink(const ServedRequest& request) {
  const auto wanted = wantedBy(request);
  if (!wanted) return {{"cmd", ""}, {"error", "nothing_to_play"}};
  const auto key = freshToken();
  _links.insert(key, *wanted);
  const auto path = u"/play/%1/%2.%3"_qs.arg(key, text(wanted->id), wanted->extension);
  return {{"cmd", "ffmpeg " + _provider.urlOf(path)}};
}

/// A command ends in an id; for a season or an archived programme, "_" and a number follow.
std::optional<Streams::Wanted> Portal::wantedBy(const ServedRequest& request) const {
  const auto& household = _provider.household;
  const auto name = request.query("cmd").section(u'/', -1).section(u'.', 0, 0);
  const int id = name.section(u'_', 0, 0).toInt();
  const qint64 detail = name.section(u'_', 1).toLongLong();
  const auto type = request.query("type");

  if (const auto* channel = household.channel(id)) {
    if (type == "itv") return {{Kind::Live, id, "ts"}};
    const auto programmes = DemoHousehold::programmes(*channel, detail, detail + 1);
    if (type != "tv_archive" || programmes.isEmpty()) return std::nullopt;
    const auto& [start, stop, title, description] = programmes[0];
    return {{Kind::Archive, id, "ts", stop - start, start}};
  }
  if (type != "vod") return std::nullopt;
  if (const auto* film = household.film(id)) return {{Kind::Film, id, film->extension}};
  if (const auto* series = household.oneSeries(id)) {
    for (const auto& episode : DemoHousehold::episodes(*series)) {
      if (episode.season == detail && episode.number == request.query("series").toInt()) {
        return {{Kind::Episode, episode.id, series->extension}};
      }
    }
  }
  return std::nullopt;
}
