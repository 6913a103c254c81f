/*
 * Answers a player's calls with JSON made from the household of a DemoProvider. answer() settles
 * the login, then a lapse, and only then picks a reply by the action. Details and guides are built
 * anew for each call, while lists are kept in _lists until setHabits() clears them. The ids of
 * items go out through _ids.of() and come in through _ids.inHousehold(), so the code between works
 * with the household's own ids.
 */
#include "peers/services/panel.h"

#include "peers/services/careless.h"
#include "peers/services/streams.h"

#include <QMap>

namespace {

constexpr qint64 day = 86'400;

QString text(qint64 number) { return QString::number(number); }

/// Its own, and for every fifth title the next one.
QList<int> categoriesOf(const auto& item, const QList<DemoHousehold::Category>& all) {
  // An id that is not among the categories gives an empty list. The last category's neighbour is
  // the first: of three, (2 + 1) % 3 is place 0.
  QList<int> ids;
  const auto own = std::ranges::find(all, item.categoryId, &DemoHousehold::Category::id);
  if (own != all.end()) ids << own->id;
  if (own != all.end() && item.id % 5 == 0) ids << all[(own - all.begin() + 1) % all.size()].id;
  return ids;
}

QByteArray categoryRows(const QList<DemoHousehold::Category>& categories) {
  QJsonArray array;
  for (const auto& [id, name] : categories) {
    array.append(QJsonObject{
        {"category_id", text(id)}, {"category_name", withEntities(name)}, {"parent_id", 0}});
  }
  return jsonText(array);
}

QString releaseDate(const DemoHousehold::Title& title) {
  // The remainder is at most 329 days, so the date stays in the title's year. A work of 10
  // characters gives 170 days: 20 June in 2023.
  return QDate(title.year, 1, 1).addDays(title.work.size() * 17 % 330).toString(Qt::ISODate);
}

QString base64(const QString& value) { return QString::fromLatin1(value.toUtf8().toBase64()); }

QJsonValue shaped(const QJsonArray& episodes, qsizetype place) {
  enum Shape { SeasonsOfArrays, SeasonsOfObjects, OneArray, JsonText, ArrayOfArrays, ShapeCount };
  // The order of the names is the rule: place 0 has SeasonsOfArrays, place 2 OneArray, place 5
  // SeasonsOfArrays again. A new shape must stand before ShapeCount.
  const auto shape = place % ShapeCount;
  if (shape == OneArray) return episodes;

  // The keys are sorted as text, so a season "10" would stand before "2" in the array of arrays,
  // where no key tells the season.
  QMap<QString, QJsonArray> bySeason;
  for (const auto& episode : episodes) bySeason[text(episode[u"season"].toInt())].append(episode);
  if (shape == ArrayOfArrays) {
    QJsonArray arrays;
    for (const auto& list : std::as_const(bySeason)) arrays.append(list);
    return arrays;
  }
  QJsonObject seasons;
  for (const auto& [season, list] : bySeason.asKeyValueRange()) {
    QJsonObject numbered;
    for (const auto& episode : std::as_const(list)) {
      // The key is the place within the season, from "1", and not the episode's own number.
      numbered[text(numbered.size() + 1)] = episode;
    }
    seasons[season] = shape == SeasonsOfObjects ? QJsonValue(numbered) : QJsonValue(list);
  }
  // JsonText took the arrays above, and goes out as one string within the reply's JSON.
  return shape == JsonText ? QJsonValue(QString::fromUtf8(jsonText(seasons))) : QJsonValue(seasons);
}

} // namespace

void Panel::setHabits(PanelHabits habits) {
  _habits = habits;
  _lists.clear();
}

/// The seller ends all subscriptions, or renews them.
ServedReply Panel::atTheDesk(const ServedRequest& request) {
  // "clip" alone decides: without it the subscriptions are renewed, whatever "lists" says. A clip
  // that is no number counts as 0 seconds.
  const QString clip = request.query("clip");
  const Lapse lapse{.clipSeconds = clip.toInt(),
                    .hasEmptyLists = request.query("lists") == "empty"};
  for (const auto account :
       {Account::Good, Account::OneConnection, Account::Playlist, Account::Portal})
    _lines.setLapse(account, clip.isEmpty() ? std::nullopt : std::optional(lapse));
  return ServedReply::empty(200);
}

std::optional<ServedReply> Panel::answer(const ServedRequest& request, HttpCall&) {
  if (request.path() == "/desk/subscriptions") return atTheDesk(request);
  if (request.path() != "/player_api.php") return std::nullopt;
  const auto account = Login{request.query("username"), request.query("password")}.account();
  const auto action = request.query("action");
  // A call without an action is answered even for an expired account, whose status the player
  // reads here. An unknown login gets "auth" 0 and nothing else.
  if (action.isEmpty()) {
    if (!account) return jsonReply({{"user_info", QJsonObject{{"auth", 0}}}});
    return jsonReply({{"user_info", accountInfo(*account)}, {"server_info", serverInfo(*account)}});
  }
  if (!account || account == Account::Expired) return ServedReply::empty(401);
  const auto& lapse = _lines.lapse(*account);
  // This stands before all the actions, so details and guides come out as "[]" too, not just
  // lists.
  const bool hasEmptyLists = account == Account::Empty || (lapse && lapse->hasEmptyLists);
  if (hasEmptyLists) return ServedReply::of("application/json", "[]");

  const auto number = [&request](const char* name) { return request.query(name).toInt(); };
  // Requests carry the customers' ids, and the household is searched by its own. A missing or
  // unreadable number counts as 0.
  const auto id = [&](const char* name) { return _ids.inHousehold(number(name)); };
  if (action == "get_vod_info") return jsonReply(filmInfo(id("vod_id")));
  if (action == "get_series_info") return jsonReply(seriesInfo(id("series_id")));
  if (action == "get_simple_data_table") return jsonReply(guide(id("stream_id"), std::nullopt));
  // A missing, zero or negative limit becomes 4.
  if (action == "get_short_epg") {
    return jsonReply(guide(id("stream_id"), number("limit") > 0 ? number("limit") : 4));
  }
  // Category 0 and no category are the same. The two habits below strike only such calls, so a
  // player can still collect the titles category by category.
  const bool isWholeList = !action.endsWith("_categories") && number("category_id") == 0;
  if (isWholeList && _habits.wholeList == PanelHabits::WholeList::Error)
    return ServedReply::empty(500);
  if (isWholeList && _habits.wholeList == PanelHabits::WholeList::Empty)
    return ServedReply::of("application/json", "[]");
  // Even a list without items is written as "[]", so empty bytes mean one that is not yet written
  // or an action that names no list, which gets 400.
  auto& written = _lists[{action, number("category_id")}];
  if (written.isEmpty()) written = list(action, number("category_id"));
  return written.isEmpty() ? ServedReply::empty(400) : ServedReply::of("application/json", written);
}

QJsonObject Panel::accountInfo(Account account) const {
  const auto& lapse = _lines.lapse(account);
  // A lapse shows here only when isTold is set. The date follows the status: 12 days ago or 214
  // days ahead.
  const bool expired = account == Account::Expired || (lapse && lapse->isTold);
  return {{"username", Login::of(account).user},
          {"auth", 1},
          {"status", expired ? "Expired" : "Active"},
          {"exp_date", text(Clock::nowMs() / 1000 + (expired ? -12 : 214) * day)},
          {"is_trial", "0"},
          {"active_cons", text(_lines.told(account))},
          {"max_connections", text(_lines.limit(account))},
          {"allowed_output_formats", QJsonArray{"m3u8", "ts"}}};
}

/// One login's panel tells its zone only by the time there.
QJsonObject Panel::serverInfo(Account account) {
  const auto zone = Streams::panelZone();
  // Both times come from one instant, so their difference is the zone's offset: 12:00 UTC reads
  // 14:00 in a zone two hours ahead.
  const auto now = Clock::now();
  QJsonObject info{{"timestamp_now", now.toSecsSinceEpoch()},
                   {"time_now", now.toTimeZone(zone).toString("yyyy-MM-dd HH:mm:ss")}};
  if (account != Account::OneConnection) info["timezone"] = QString::fromUtf8(zone.id());
  return info;
}

QByteArray Panel::list(const QString& action, int category) const {
  const auto& household = _provider.household;
  if (action == "get_live_categories") return categoryRows(household.channelCategories);
  if (action == "get_vod_categories") return categoryRows(household.filmCategories);
  if (action == "get_series_categories") return categoryRows(household.seriesCategories);
  if (action == "get_live_streams")
    return rows(household.channels, household.channelCategories, category, &Panel::channelRow);
  if (action == "get_vod_streams")
    return rows(household.films, household.filmCategories, category, &Panel::filmRow);
  if (action == "get_series")
    return rows(household.series, household.seriesCategories, category, &Panel::seriesRow);
  return {};
}

template <class Item>
QByteArray Panel::rows(const QList<Item>& items, const QList<DemoHousehold::Category>& categories,
                       int category, QJsonObject (Panel::*rowOf)(const Item&, int) const) const {
  const bool knowsSeveral = _habits.categories != PanelHabits::Categories::One;
  QByteArray array = "[";
  int number = 0;
  for (const auto& item : items) {
    // The filter uses the same ids that the row tells, so an item is also found under its second
    // category.
    const QList<int> ids = knowsSeveral ? categoriesOf(item, categories) : QList{item.categoryId};
    if (category != 0 && !ids.contains(category)) continue;
    // This goes by the household's ids, so the same items are left out when the customers' ids are
    // new.
    if (_habits.halvesLists && item.id % 2 == 0) continue;
    // Counting only the rows that are written lets "num" run from 1 without gaps, and puts the
    // comma before all but the first.
    if (number > 0) array += ',';
    QJsonObject row = (this->*rowOf)(item, ++number);
    if (knowsSeveral) tellCategories(row, ids);
    array += jsonText(row);
  }
  return array + ']';
}

void Panel::tellCategories(QJsonObject& row, const QList<int>& ids) const {
  QJsonArray listed;
  for (const int id : ids) listed.append(id);
  row["category_ids"] = listed;
  // With Listed the array alone tells the category, otherwise both keys stay. This has to run
  // after rowOf, which writes the single one.
  if (_habits.categories == PanelHabits::Categories::Listed) row.remove("category_id");
}

QJsonObject Panel::channelRow(const DemoHousehold::Channel& channel, int number) const {
  // A missing guide or category is null, not empty text. The archive's length is text for a number
  // of days, but the number 0 for none.
  const bool archived = channel.archiveDays > 0;
  return {{"num", number},
          {"name", withEntities(channel.name)},
          {"stream_type", "live"},
          {"stream_id", numberOrText(_ids.of(channel.id))},
          {"stream_icon", _provider.urlOf(channel.logo)},
          {"epg_channel_id", channel.guideId.isEmpty() ? QJsonValue() : channel.guideId},
          {"added", "1704067200"},
          {"category_id", channel.categoryId ? text(channel.categoryId) : QJsonValue()},
          {"tv_archive", numberOrText(archived)},
          {"tv_archive_duration", archived ? QJsonValue(text(channel.archiveDays)) : 0}};
}

QJsonObject Panel::filmRow(const DemoHousehold::Title& film, int number) const {
  // An odd film has few keys: its name stands under "title", its category is a number instead of
  // text, and "num" and the file's ending are absent.
  if (film.odd) {
    return {{"title", film.name},
            {"stream_id", text(_ids.of(film.id))},
            {"stream_icon", QJsonValue()},
            {"rating", ""},
            {"added", QJsonValue()},
            {"year", film.year},
            {"category_id", film.categoryId}};
  }
  // A rating of 8 goes out as the text "8" and, halved, as the number 4. When endings are lacking,
  // their key stays with empty text.
  return {{"num", number},
          {"name", withEntities(film.name)},
          {"stream_type", "movie"},
          {"stream_id", numberOrText(_ids.of(film.id))},
          {"stream_icon", _provider.urlOf(film.poster())},
          {"rating", QString::number(film.rating)},
          {"rating_5based", film.rating / 2},
          {"added", text(film.added)},
          {"category_id", text(film.categoryId)},
          {"container_extension", _habits.lacksEndings ? QString() : film.extension},
          {"direct_source", ""}};
}

QJsonObject Panel::seriesRow(const DemoHousehold::Title& series, int number) const {
  if (series.odd) {
    return {{"title", series.name},
            {"series_id", text(_ids.of(series.id))},
            {"cover", ""},
            {"category_id", series.categoryId}};
  }
  auto row = titleInfo(series);
  row["num"] = number;
  row["series_id"] = _ids.of(series.id);
  row["rating_5based"] = series.rating / 2;
  // Of series, panels tell only when they last got an episode.
  row["last_modified"] = text(series.added);
  row["category_id"] = text(series.categoryId);
  return row;
}

QJsonObject Panel::titleInfo(const DemoHousehold::Title& title) const {
  // The rows of series and the details of films and series share this, so a change here reaches
  // all three.
  const auto details = DemoHousehold::details(title);
  return {{"name", withEntities(title.name)},
          {"cover", _provider.urlOf(title.poster())},
          {"backdrop_path", QJsonArray{_provider.urlOf(title.backdrop())}},
          {"plot", details.plot},
          {"cast", details.cast},
          {"director", details.director},
          {"genre", title.genre},
          {"country", details.country},
          {"releasedate", releaseDate(title)},
          {"rating", QString::number(title.rating)},
          {"youtube_trailer", ""}};
}

QJsonObject Panel::filmInfo(int id) const {
  const auto* film = _provider.household.film(id);
  // An empty object of PHP's is written as an array.
  if (!film || film->odd) return {{"info", QJsonArray()}};
  const int seconds = DemoHousehold::details(*film).minutes * 60;
  // The name alone decides, and "4K" is tried first. A height of 1080 gives a width of 1920 and a
  // bitrate of 5400.
  const int height = film->name.contains("4K") ? 2160 : film->name.contains("FHD") ? 1080 : 720;
  auto info = titleInfo(*film);
  // Films have their picture under another key than series, so take() moves it.
  info["movie_image"] = info.take("cover");
  info["duration_secs"] = seconds;
  info["duration"] = QTime(0, 0).addSecs(seconds).toString("hh:mm:ss");
  info["bitrate"] = height * 5;
  info["video"] =
      QJsonObject{{"codec_name", "h264"}, {"width", height * 16 / 9}, {"height", height}};
  info["audio"] = QJsonObject{{"tags", QJsonObject{{"language", film->french ? "fre" : "eng"}}}};
  return {{"info", info}, {"movie_data", filmRow(*film, 1)}};
}

QJsonObject Panel::seriesInfo(int id) const {
  const auto* series = _provider.household.oneSeries(id);
  if (!series) return {{"info", QJsonArray()}, {"episodes", QJsonArray()}};
  QJsonArray episodes;
  for (const auto& episode : DemoHousehold::episodes(*series)) {
    const auto code = QString::asprintf("S%02dE%02d", episode.season, episode.number);
    const QJsonObject info{{"movie_image", _provider.urlOf(episode.still)}, {"plot", episode.plot}};
    // A panel that counts no episodes sends the bare title and an empty number, which leaves the
    // season and the order in the list. Otherwise the title reads like "Work - S01E03 - Title".
    const bool isCounted = !_habits.countsNoEpisodes;
    const QString name = series->work + " - " + code + " - " + episode.title;
    episodes.append(
        QJsonObject{{"id", text(_ids.of(episode.id))},
                    {"title", withEntities(isCounted ? name : episode.title)},
                    {"season", episode.season},
                    {"episode_num", isCounted ? numberOrText(episode.number) : QJsonValue("")},
                    {"container_extension", _habits.lacksEndings ? QString() : series->extension},
                    {"info", series->odd ? QJsonValue(QJsonArray()) : info}});
  }
  // This holds only while oneSeries() points into this very list. The place picks the shape, so
  // moving a series within the list changes the form of its reply.
  const auto place = series - _provider.household.series.constData();
  return {{"info", titleInfo(*series)}, {"episodes", shaped(episodes, place)}};
}

/// With a limit, from the running programme on; without, from the start of the archive.
QJsonObject Panel::guide(int channelId, std::optional<int> limit) const {
  const QTimeZone zone = Streams::panelZone();
  const auto localTime = [&zone](qint64 seconds) {
    return QDateTime::fromSecsSinceEpoch(seconds, zone).toString("yyyy-MM-dd hh:mm:ss");
  };
  QJsonArray listings;
  if (const auto* channel = _provider.household.channel(channelId)) {
    const qint64 now = Clock::nowMs() / 1000;
    const qint64 archiveStart = now - channel->archiveDays * day;
    // The guide goes back at least a day: without an archive it starts one day ago, with 3 days of
    // archive 3 days ago.
    const qint64 from = limit ? now : std::min(archiveStart, now - day);
    for (const auto& programme : DemoHousehold::programmes(*channel, from, now + 2 * day)) {
      // Without a limit this is never true, for no number equals an empty optional.
      if (listings.size() == limit) break;
      // The running programme is not archived yet, as its stop lies ahead.
      const bool archived = programme.start >= archiveStart && programme.stop <= now;
      // Entities are written first and base64 last, so a reader has to undo them the other way
      // round.
      QJsonObject listing{{"title", base64(withEntities(programme.title))},
                          {"description", base64(withEntities(programme.description))},
                          {"channel_id", channel->guideId},
                          {"start", localTime(programme.start)},
                          {"end", localTime(programme.stop)},
                          {"has_archive", archived ? 1 : 0}};
      // Without these a player has to work out the instants from "start" and "end" and the panel's
      // zone.
      if (!_habits.tellsLocalTimes) {
        listing["start_timestamp"] = text(programme.start);
        listing["stop_timestamp"] = text(programme.stop);
      }
      listings.append(listing);
    }
  }
  return {{"epg_listings", listings}};
}
