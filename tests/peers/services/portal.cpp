/*
 * Plays a portal that lists its content as JSON and hands out streams through links. `answer`
 * first serves the stream addresses, then asks an API request for cookie, Referer and token, and
 * passes it to `perform`, which picks a list by type and action. A handshake has to come first, as
 * it sets `_token`. `createLink` stores what is wanted in `_links` under a fresh key, and the
 * later "/play/" request finds it there. Ids are translated through `_ids` on the way in and by
 * `idOf` on the way out.
 */
#include "peers/services/portal.h"

#include "peers/services/careless.h"

#include <QMap>
#include <QUuid>

namespace {

using Kind = Streams::Wanted::Kind;

constexpr int pageSize = 14;
/// The original gives each season an id of its own.
constexpr int mostSeasons = 10;

QString text(qint64 number) { return QString::number(number); }

// Id128 leaves out braces and dashes, so the text fits as one segment of a "/play/" path as well
// as a bearer token.
QString freshToken() { return QUuid::createUuid().toString(QUuid::Id128).toUpper(); }

QString clockText(qint64 seconds) {
  return QDateTime::fromSecsSinceEpoch(seconds).toString("yyyy-MM-dd hh:mm:ss");
}

/// One page (from 1) of the items, or all of them.
template <typename Item>
QJsonObject paged(const QList<Item>& items, std::optional<int> page, const auto& rowOf) {
  QJsonArray rows;
  // Page 3 is rows 28 to 41. A page of 0, as a missing number reads, counts as the first, and one
  // past the end is empty.
  const auto shown =
      page ? items.mid((std::max(*page, 1) - 1) * qsizetype(pageSize), pageSize) : items;
  for (const auto& item : shown) rows.append(rowOf(item));
  // The total counts the whole list, not the page, so a customer can tell how many pages to ask
  // for.
  return {{"total_items", items.size()}, {"max_page_items", pageSize}, {"data", rows}};
}

ServedReply nothing() { return ServedReply::of("text/html", {}); }

/// The files of a film or an episode. Their ids lead back to it. The first one lies on a server of
/// the seller's own: its address lacks the token that only a link has.
QList<QJsonObject> filesOf(int id, const DemoProvider& provider) {
  QStringList names{"1080p / French"};
  if (id % 2) names.append("720p / English");
  QList<QJsonObject> files;
  for (const auto& name : names) {
    // The size so far is the index of the file: episode 7205 has 72050 and 72051. `fileNumbered`
    // divides by 10 to get back, so a title can have ten files at most.
    const auto file = text(qint64(id) * 10 + files.size());
    const bool isCustom = files.isEmpty();
    files.append({{"id", file},
                  {"name", name},
                  {"is_file", true},
                  {"protocol", isCustom ? "custom" : "http"},
                  {"cmd", isCustom ? provider.urlOf(u"/play/%1.mpg"_qs.arg(file))
                                   : u"/media/file_%1.mpg"_qs.arg(file)}});
  }
  return files;
}

/// The seasons of a series with the numbers of their episodes. 0 holds the specials.
QMap<int, QJsonArray> seasonsOf(const DemoHousehold::Title& series) {
  // The map is sorted by season, so the specials come first wherever it is walked through.
  QMap<int, QJsonArray> seasons;
  for (const auto& episode : DemoHousehold::episodes(series))
    seasons[episode.season].append(episode.number);
  if (series.id % 2) seasons[0] = {1, 2};
  return seasons;
}

QJsonArray categoryRows(const QList<DemoHousehold::Category>& categories) {
  QJsonArray rows;
  // "*" is no number and reads as 0 when it comes back as a category, which `listed` takes for
  // all.
  rows.append(QJsonObject{{"id", "*"}, {"title", "All"}});
  for (const auto& [id, name] : categories) {
    rows.append(QJsonObject{{"id", text(id)}, {"title", withEntities(name)}});
  }
  return rows;
}

} // namespace

// `_path` is chosen with `isOriginal()`, which reads `_kind`. That works because the header
// declares `_kind` before `_path`.
Portal::Portal(const DemoProvider& provider, Streams& streams, const PanelIds& ids, PortalKind kind)
    : _provider(provider), _streams(streams), _ids(ids), _kind(kind),
      _path(isOriginal() ? "/stalker_portal/server/load.php" : "/server/load.php") {}

// Takes an id as customers see it. One of the household's own would be translated a second time,
// here and in the two methods below.
const DemoHousehold::Channel* Portal::channel(int id) const {
  return _provider.household.channel(_ids.inHousehold(id));
}

const DemoHousehold::Title* Portal::film(int id) const {
  return _provider.household.film(_ids.inHousehold(id));
}

const DemoHousehold::Title* Portal::oneSeries(int id) const {
  return _provider.household.oneSeries(_ids.inHousehold(id));
}

template <class Item>
QList<const Item*> Portal::listed(const QList<Item>& items, int category) const {
  QList<const Item*> found;
  for (const auto& item : items) {
    // The household's own id decides, so the same rows are missing whatever ids the customers see.
    // The pointers returned lead into `items`, which has to outlive them.
    if (_isHalved && item.id % 2 == 0) continue;
    if (category == 0 || item.categoryId == category) found.append(&item);
  }
  return found;
}

std::optional<ServedReply> Portal::answer(const ServedRequest& request, HttpCall& call) {
  const auto path = request.path();
  // Streams come before the checks of cookie and token, so a player needs neither. "/open/1234.ts"
  // gives 1234; the extension asked for is not looked at.
  if (path.startsWith(openAddresses)) {
    const int id = path.section(u'/', -1).section(u'.', 0, 0).toInt();
    const auto* film = this->film(id);
    const auto* channel = this->channel(id);
    if (!film && !channel) return ServedReply::empty(404);
    return _streams.play(film ? Streams::Wanted{Kind::Film, film->id, film->extension}
                              : Streams::Wanted{Kind::Live, channel->id, "ts"},
                         Account::Portal, request, call);
  }
  if (path.startsWith("/play/")) {
    // In "/play/KEY/12.ts" section 0 is the empty text before the first slash, so the key is
    // section 2. What follows it is not compared with the link.
    const auto key = path.section(u'/', 2, 2);
    if (!_links.contains(key)) return ServedReply::empty(403);
    const auto wanted = _links.value(key);
    const bool isFile = wanted.kind == Kind::Film || wanted.kind == Kind::Episode;
    const auto range = request.header("Range");
    // For a film or an episode "bytes=5000-" is a seek and passes on a used link, while no range
    // or "bytes=0-" starts over and gets 403.
    const bool seeks = isFile && !range.isEmpty() && !range.startsWith("bytes=0-");
    if (_linksSingleUse && _usedLinks.contains(key) && !seeks) return ServedReply::empty(403);
    // A link counts as used even if its first request was a seek, or while links may be used
    // repeatedly.
    _usedLinks.insert(key);
    return _streams.play(wanted, Account::Portal, request, call);
  }
  if (path != _path) return std::nullopt;

  // The colons of the address may come as "%3A"; decoded, both spellings match.
  const auto cookie = QByteArray::fromPercentEncoding(request.header("Cookie"));
  if (hasFiles() && cookie.contains("mac=" + QByteArray(blockedMac)))
    return ServedReply::of("text/html", "Access denied.");
  if (!cookie.contains("mac=" + QByteArray(mac)) || request.header("Referer").isEmpty()) {
    return refusal();
  }
  // A handshake needs cookie and Referer but no token. Each one replaces the token, so the one
  // before is refused from then on.
  if (request.query("action") == "handshake") {
    _token = freshToken().toUtf8();
    return jsonReply({{"js", QJsonObject{{"token", QString::fromUtf8(_token)}}}});
  }
  // Without the check for an empty token, "Bearer " with nothing behind it would match before the
  // first handshake.
  if (_token.isEmpty() || request.header("Authorization") != "Bearer " + _token) return refusal();
  // The original knows no such type.
  if (isOriginal() && request.query("type") == "series") return nothing();
  return jsonReply({{"js", perform(request)}});
}

// `how` stays in force after a new handshake, and for requests without cookie or Referer, too.
void Portal::expireToken(PortalRefusal how) {
  _token.clear();
  _refusal = how;
}

ServedReply Portal::refusal() const {
  if (_refusal == PortalRefusal::Nothing) return nothing();
  return ServedReply::of("text/html", "Authorization failed.",
                         _refusal == PortalRefusal::Status ? 401 : 200);
}

QJsonValue Portal::perform(const ServedRequest& request) {
  const auto& household = _provider.household;
  // A missing or unreadable number is 0, which means all for a category, the first page for "p"
  // and none for an id.
  const auto number = [&request](const char* name) { return request.query(name).toInt(); };
  const auto call = request.query("type") + u' ' + request.query("action");
  const int page = number("p");

  if (call == "stb get_profile") return QJsonObject{{"id", "1"}, {"mac", mac}, {"status", 0}};
  if (call == "itv get_genres") return categoryRows(household.channelCategories);
  if (call == "vod get_categories")
    return categoryRows(isOriginal() ? household.filmCategories + household.seriesCategories
                                     : household.filmCategories);
  if (call == "series get_categories") return categoryRows(household.seriesCategories);
  // Without a page the channels come in one piece.
  if (call == "itv get_all_channels") return channels(0, std::nullopt);
  if (call == "itv get_ordered_list") return channels(number("genre"), page);
  // The three answers to this call go from the narrowest condition to the widest. With another
  // order the last would take the requests of the others.
  if (call == "vod get_ordered_list" && hasFiles() && number("movie_id")) {
    // Only a whole question is answered.
    if (request.query("season_id").isEmpty() || request.query("episode_id").isEmpty()) return {};
    return paged(rowsBelow(number("movie_id"), number("season_id"), number("episode_id")), page,
                 std::identity());
  }
  if (call == "vod get_ordered_list" && isOriginal()) {
    auto films = originalFilms(number("category"));
    // The rows hold names with entities, so the search is turned into the same form. An empty
    // search keeps all rows. Removing before paging makes the total count the matches only.
    films.removeIf([search = withEntities(request.query("search"))](const QJsonObject& row) {
      return !row["name"].toString().contains(search);
    });
    return paged(films, page, std::identity());
  }
  if (call == "vod get_ordered_list") return titles(false, number("category"), page);
  if (call == "series get_ordered_list") {
    // The same action lists the series, or with "movie_id" the seasons of one.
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
  return paged(listed(_provider.household.channels, genre), page, [this](const auto* channel) {
    // In the original only every fifth channel needs a link; the others carry their open address.
    // `wantedBy` refuses links by the same rule, so the two must change together.
    const bool needsLink = !isOriginal() || channel->id % 5 == 0;
    const int id = idOf(*channel);
    const QString command =
        needsLink ? "ffrt http://localhost/ch/" + text(id) : "ffrt3 " + openAddressOf(id, "ts");
    // Up to 30 the duration counts days, above that hours.
    const int duration =
        channel->archiveDays > 1 ? channel->archiveDays * 24 : channel->archiveDays;
    // An archive of two days goes out as 48, but one day stays 1, since 24 would be read as days.
    // Where the household's id divides by 10, "cmd" is empty and the command is found in "cmds"
    // only.
    return QJsonObject{{"id", text(id)},
                       {"name", withEntities(channel->name)},
                       {"logo", _provider.urlOf(channel->logo)},
                       {"cmd", channel->id % 10 == 0 ? QString() : command},
                       {"cmds", QJsonArray{QJsonObject{{"url", command}}}},
                       {"use_http_tmp_link", needsLink ? "1" : "0"},
                       {"use_load_balancing", "0"},
                       {"tv_genre_id", text(channel->categoryId)},
                       {"xmltv_id", channel->guideId},
                       {"tv_archive", duration > 0 ? 1 : 0},
                       {"tv_archive_duration", duration}};
  });
}

QJsonObject Portal::titles(bool series, int category, int page) const {
  const auto& all = series ? _provider.household.series : _provider.household.films;
  return paged(listed(all, category), page,
               [&](const auto* title) { return titleRow(*title, series); });
}

/// Each season of a series is a film with the numbers of its episodes. Where titles have files, the
/// series itself is listed.
QList<QJsonObject> Portal::originalFilms(int category) const {
  // The list is built whole and paged by the caller, so each season counts as a row of its own.
  QList<QJsonObject> rows;
  for (const auto* film : listed(_provider.household.films, category)) {
    rows.append(titleRow(*film, false));
    // An empty list marks a film; the rows of seasons have the numbers of their episodes here.
    rows.last().insert("series", QJsonArray());
    if (film->id % 3 == 0) rows.last().insert("cmd", openAddressOf(idOf(*film), film->extension));
    // The films with "0" are those whose command was just set to an open address.
    if (hasFiles()) rows.last().insert("has_files", film->id % 3 ? "1" : "0");
  }
  for (const auto* series : listed(_provider.household.series, category)) {
    if (hasFiles()) {
      rows.append(titleRow(*series, false));
      rows.last().insert("is_series", "1");
      rows.last().insert("has_files", DemoHousehold::episodes(*series).size());
      continue;
    }
    for (const auto& [season, episodes] : seasonsOf(*series).asKeyValueRange()) {
      // Season 3 of series 7 is 73 and its specials are 70. `wantedBy` takes this apart by
      // division, so a season has to stay below `mostSeasons`.
      const int id = idOf(*series) * mostSeasons + season;
      const QString part = season ? " Saison " + text(season) : " - Specials";
      rows.append(titleRow(*series, false));
      // These inserts replace what `titleRow` has set, so they have to follow it.
      rows.last().insert("id", text(id));
      // The season goes right behind the `work` part of the name, and whatever follows that part
      // stays at the end.
      rows.last().insert(
          "name", withEntities(QString(series->name).replace(series->work, series->work + part)));
      rows.last().insert("cmd", u"/media/%1.mpg"_qs.arg(id));
      rows.last().insert("series", episodes);
    }
  }
  return rows;
}

// `PortalCatalog` builds its items from these rows as well, so a change here shows in both.
QJsonObject Portal::titleRow(const DemoHousehold::Title& title, bool series) const {
  const auto details = DemoHousehold::details(title);
  // Odd titles and every seventh one lack their details.
  const auto ifKnown = [&title](const QString& text) {
    return title.odd || title.id % 7 == 0 ? u"N/A"_qs : text;
  };
  return {{"id", text(idOf(title))},
          {title.odd ? "o_name" : "name", withEntities(title.name)},
          {"screenshot_uri", title.odd      ? "N/A"
                             : isOriginal() ? title.poster()
                                            : _provider.urlOf(title.poster())},
          {"cmd", series ? QString() : u"/media/%1.mpg"_qs.arg(idOf(title))},
          {"description", ifKnown(details.plot)},
          {"rating_imdb", QString::number(title.rating)},
          {"added", clockText(title.added)},
          {"year", title.odd ? "N/A" : text(title.year)},
          {"director", ifKnown(details.director)},
          {"actors", ifKnown(details.cast)},
          {"genres_str", ifKnown(title.genre)},
          {"country", details.country},
          {"time", details.minutes},
          {"category_id", text(title.categoryId)}};
}

QJsonObject Portal::seasons(int seriesId, int page) const {
  const auto* series = oneSeries(seriesId);
  // An unknown series has no seasons, so the function below, which uses `series`, is not called
  // for it.
  const auto numbers = series ? seasonsOf(*series) : QMap<int, QJsonArray>();
  return paged(numbers.keys(), page, [&](int season) {
    return QJsonObject{{"id", u"%1:%2"_qs.arg(seriesId).arg(season)},
                       {"name", season ? "Season " + text(season) : "Specials"},
                       {"cmd", u"/media/%1_%2.mpg"_qs.arg(seriesId).arg(season)},
                       {"screenshot_uri", _provider.urlOf(series->poster())},
                       {"series", numbers[season]}};
  });
}

/// The names of seasons count differently from the seasons.
QList<QJsonObject> Portal::rowsBelow(int titleId, int seasonId, int episodeId) const {
  // The narrowest id wins: with an episode given, title and season are not looked at.
  if (episodeId) return filesOf(episodeId, _provider);
  if (film(titleId)) return filesOf(titleId, _provider);
  const auto* series = oneSeries(titleId);
  if (!series) return {};
  QList<QJsonObject> rows;
  for (const auto& [season, numbers] : seasonsOf(*series).asKeyValueRange()) {
    // The same numbering as in `originalFilms`. As specials of series 7 are 70 and not 0, they can
    // be asked for, while a `seasonId` of 0 asks for the list of seasons.
    const int id = titleId * mostSeasons + season;
    if (!seasonId)
      rows.append({{"id", text(id)},
                   {"name", season ? "Book " + text(season + 1) : "Extras 1"},
                   {"is_season", true},
                   {"season_number", text(season)},
                   {"has_files", numbers.size()},
                   {"cmd", u"/media/%1.mpg"_qs.arg(id)}});
    if (seasonId != id) continue;
    for (const auto& number : numbers) {
      // Episode 5 of season 2 of series 7 is 7205. `fileNumbered` relies on this layout, which
      // leaves two digits for the number and one for the season.
      const int episode = titleId * 1000 + season * 100 + number.toInt();
      rows.append({{"id", text(episode)},
                   {"name", u"Chapter %1"_qs.arg(number.toInt() + 10)},
                   {"is_episode", true},
                   {"series_number", text(number.toInt())},
                   {"has_files", "1"},
                   {"cmd", u"/media/%1.mpg"_qs.arg(episode)}});
    }
  }
  return rows;
}

QJsonObject Portal::guideDay(int channelId, QDate date, int page) const {
  const auto* channel = this->channel(channelId);
  QList<DemoHousehold::Programme> programmes;
  if (channel && date.isValid()) {
    // Both ends are local midnights, so a day of 23 or 25 hours is covered when the clocks change.
    const qint64 midnight = date.startOfDay().toSecsSinceEpoch();
    programmes = DemoHousehold::programmes(*channel, midnight,
                                           date.addDays(1).startOfDay().toSecsSinceEpoch());
    // What began before midnight is left to the day before.
    programmes.removeIf([midnight](const auto& programme) { return programme.start < midnight; });
  }
  const qint64 now = Clock::nowMs() / 1000;
  return paged(programmes, page, [&](const auto& programme) {
    // Only the start counts, so a programme still running is marked, too. With 0 days both
    // conditions cannot hold, and none is.
    const bool archived =
        programme.start <= now && programme.start > now - channel->archiveDays * 86'400;
    // The id has the form that `wantedBy` splits into channel and start.
    return QJsonObject{{"id", u"%1_%2"_qs.arg(channelId).arg(programme.start)},
                       {"name", withEntities(programme.title)},
                       {"descr", withEntities(programme.description)},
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
  // The link is stored before its address goes out. The id and extension in the address are not
  // read again.
  _links.insert(key, *wanted);
  const auto path = u"/play/%1/%2.%3"_qs.arg(key, text(wanted->id), wanted->extension);
  const QString place = isOriginal() ? " position:0 media_len:0" : "";
  return {{"cmd", "ffmpeg " + _provider.urlOf(path) + place}};
}

QString Portal::openAddressOf(int id, const QString& extension) const {
  // Filling all places in one call keeps a "%" and digit within the address from being taken for
  // another place.
  return u"%1%2%3.%4"_qs.arg(_provider.address, openAddresses, text(id), extension);
}

/// A command ends in an id; for a season or an archived programme, "_" and a number follow.
std::optional<Streams::Wanted> Portal::wantedBy(const ServedRequest& request) const {
  const auto name = request.query("cmd").section(u'/', -1).section(u'.', 0, 0);
  const int id = name.section(u'_', 0, 0).toInt();
  const qint64 detail = name.section(u'_', 1).toLongLong();
  const auto type = request.query("type");

  // An id that names a channel is settled here whatever the type, so films and seasons need ids
  // that no channel has.
  if (const auto* channel = this->channel(id)) {
    if (type == "itv" && isOriginal() && channel->id % 5 != 0)
      return std::nullopt; // its row has an address
    if (type == "itv") return {{Kind::Live, channel->id, "ts"}};
    // The detail is the start of the programme, and a span of one second is enough to find it.
    const auto programmes = DemoHousehold::programmes(*channel, detail, detail + 1);
    if (type != "tv_archive" || programmes.isEmpty()) return std::nullopt;
    const auto& [start, stop, title, description] = programmes[0];
    return {{Kind::Archive, channel->id, "ts", stop - start, start}};
  }
  if (type != "vod") return std::nullopt;
  // With files only "file_" commands get a link, not those of titles, seasons or episodes.
  if (hasFiles()) return name.startsWith("file_") ? fileNumbered(detail) : std::nullopt;
  if (const auto* film = this->film(id)) return {{Kind::Film, film->id, film->extension}};
  // 73 is series 7 and season 3 in the original, while the panel sends "7_3".
  const auto* series = oneSeries(isOriginal() ? id / mostSeasons : id);
  if (!series) return std::nullopt;
  const qint64 season = isOriginal() ? id % mostSeasons : detail;
  // Without a number the original plays the first one.
  const int number = std::max(request.query("series").toInt(), isOriginal() ? 1 : 0);
  // Season 0 is raised to 1, so 70 with "series" 2 plays season 1, episode 2.
  for (const auto& episode : DemoHousehold::episodes(*series)) {
    // The specials have no pictures of their own.
    if (episode.season == std::max<qint64>(season, 1) && episode.number == number)
      return {{Kind::Episode, episode.id, series->extension}};
  }
  return std::nullopt;
}

std::optional<Streams::Wanted> Portal::fileNumbered(qint64 id) const {
  // Drops the digit that `filesOf` added, so 130 and 131 both play title 13.
  const int title = int(id / 10);
  if (const auto* film = this->film(title)) return {{Kind::Film, film->id, film->extension}};
  const auto* series = oneSeries(title / 1000);
  if (!series) return std::nullopt;
  // The specials have no pictures of their own.
  const int episode = title % 1000 < 100 ? title % 1000 + 100 : title % 1000;
  // For specials 7002 the rest 2 becomes 102, which is season 1, episode 2. The id is put together
  // again from the household's series id, as 7 was the customers' one.
  return {{Kind::Episode, series->id * 1000 + episode, series->extension}};
}
