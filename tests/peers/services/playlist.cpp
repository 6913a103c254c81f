/*
 * Writes an M3U playlist of the household's channels, films and some episodes, and guards the
 * streams it names. write() joins the parts, and each title goes through entry(), which leaves out
 * what the habits drop and adds the token and the guard's parameter. mayPlay() checks these
 * parameters later, when a stream is asked for. _written keeps one text per account until habits
 * are set, but with fresh tokens each request writes its text anew.
 */
#include "peers/services/playlist.h"

#include "peers/gzip.h"
#include "peers/services/careless.h"
#include "peers/services/guides.h"
#include "peers/services/streams.h"

namespace {

constexpr int listedSeries = 12;

QString nameOf(const QList<DemoHousehold::Category>& categories, int id) {
  const auto found = std::ranges::find(categories, id, &DemoHousehold::Category::id);
  return found == categories.end() ? QString() : found->name;
}

constexpr auto wantedAgent = "Hearth/2.1 (TV, 4K)";
constexpr auto wantedReferer = "http://watch.test/tv";

} // namespace

PlaylistHabits playlistHabitsNamed(const QStringList& names) {
  PlaylistHabits habits{.freshTokens = names.contains("tokens"),
                        .wantsHeaders = names.contains("headers"),
                        .isTerse = names.contains("terse"),
                        .hasManyGuides = names.contains("many-guides"),
                        .namesakes = names.contains("third-namesake") ? 3
                                     : names.contains("namesakes")    ? 2
                                                                      : 0,
                        .hasNewGroups = names.contains("new-groups"),
                        .hasMoved = names.contains("moved")};
  // titles() puts the episode's number in place of %1. If several forms are named, the last of
  // these lines wins.
  if (names.contains("(S01E02)")) habits.episodeForm = " (S01E%1)";
  if (names.contains("1x02")) habits.episodeForm = " 1x%1";
  if (names.contains("2. Bölüm")) habits.episodeForm = " 1. Sezon %1. Bölüm";
  if (names.contains("windows-1251")) habits.charset = "windows-1251";
  // "-Local" drops the group "Local". The old name works with new groups too, since entry() passes
  // it through groupOf().
  for (const QString& name : names)
    if (name.startsWith('-')) habits.droppedGroups << name.mid(1);
  return habits;
}

void Playlist::setHabits(PlaylistHabits habits) {
  _habits = habits;
  _written.clear();
}

void Playlist::setPanelHabits(const PanelHabits& habits) {
  // Channels and films then go missing by the same rule as in the panel's lists: those with even
  // household ids.
  _isHalved = habits.halvesLists;
  _written.clear();
}

std::optional<ServedReply> Playlist::answer(const ServedRequest& request, HttpCall&) {
  const bool isPacked = request.path() == "/get.m3u.gz";
  // Requests for other paths are checked here as well: a wrong token or wrong headers give 403,
  // and nullopt leaves the answer to another service.
  if (!isPacked && request.path() != "/get.php")
    return mayPlay(request) ? std::nullopt : std::optional(ServedReply::empty(403));
  const Login login{request.query("username"), request.query("password")};
  const auto account = login.account();
  if (!account || account == Account::Expired) return ServedReply::empty(401);

  if (const auto& lapse = _lines.lapse(*account); lapse && lapse->hasEmptyLists)
    return ServedReply::of("audio/x-mpegurl", "#EXTM3U\r\n");

  auto& written = _written[*account];
  // The count comes first, so that the new text carries the new token. mayPlay() takes no other,
  // so the entries of earlier playlists stop working, those of other accounts too.
  if (_habits.freshTokens) ++_token;
  if (written.isEmpty() || _habits.freshTokens) written = write(*account, login);
  return isPacked ? ServedReply::of("application/gzip", gzipped(written))
                  : ServedReply::of(_habits.charset.isEmpty()
                                        ? "audio/x-mpegurl"
                                        : "audio/x-mpegurl; charset=" + _habits.charset,
                                    written);
}

bool Playlist::mayPlay(const ServedRequest& request) const {
  const QString token = request.query("token");
  if (!token.isEmpty() && token != QString::number(_token)) return false;
  return request.query("guarded").isEmpty() || (request.header("User-Agent") == wantedAgent &&
                                                request.header("Referer") == wantedReferer);
}

QByteArray Playlist::write(Account account, const Login& login) const {
  QString list = header(login);
  if (account != Account::Empty)
    list += namesakes(account) + channels(account) + titles(account) + oddEntries(account);
  if (_habits.hasMoved) list.replace("127.0.0.1", "localhost");
  if (_habits.charset.isEmpty()) return list.toUtf8();
  return QStringEncoder(_habits.charset.constData()).encode(list);
}

QString Playlist::header(const Login& login) const {
  QString guides = _provider.urlOf("/xmltv.php?" + login.inQuery());
  // A terse list names two guides, the cut-off one first. Many guides replace whatever stood here
  // with 101 addresses, for the shares 0 to 100.
  if (_habits.isTerse) guides.prepend(_provider.urlOf(Guides::pathOf(GuideFile::CutOff)) + ", ");
  if (_habits.hasManyGuides) {
    QStringList all;
    for (int place = 0; place <= 100; ++place) all << _provider.urlOf(Guides::pathOfShare(place));
    guides = all.join(u',');
  }
  return "#EXTM3U" + attribute("url-tvg", guides) + "\r\n";
}

QString Playlist::attribute(const char* name, const QString& value) const {
  if (value.isEmpty()) return {};
  // The name is compared as text, for == on two char pointers would compare addresses. A terse
  // list has tvg-id=one and tvg-name='One', any other tvg-name="One".
  const bool isBare = _habits.isTerse && std::string_view(name) == "tvg-id";
  const QString quote = isBare ? "" : _habits.isTerse ? "'" : "\"";
  return u' ' + QString(name) + u'=' + quote + value + quote;
}

QString Playlist::pathOf(const QString& kind, Account account, int id,
                         const QString& extension) const {
  return Streams::pathOf(kind, account, _ids.of(id), extension);
}

QString Playlist::groupOf(const QString& name) const {
  return _habits.hasNewGroups ? u"★ "_qs + name.toUpper() : name;
}

QString Playlist::entry(const QString& attributes, const QString& title, QString path,
                        int id) const {
  // An empty result leaves the title out of the list.
  if (_isHalved && id % 2 == 0) return {};
  // The whole attribute is compared, quotes included, so dropping "Arena" spares "🇩🇪 Arena".
  for (const QString& group : _habits.droppedGroups)
    if (attributes.contains(attribute("group-title", groupOf(group)))) return {};
  const auto add = [&path](const QString& parameter) {
    path += (path.contains('?') ? '&' : '?') + parameter;
  };
  if (_habits.freshTokens) add(u"token=%1"_qs.arg(_token));
  if (isGuarded(id)) add("guarded=1");
  QString options;
  // Guarded entries tell the wanted headers in one of two ways: in option lines before the address
  // for ids divisible by 4, and behind a "|" for the rest. That tail has to come last, or a
  // parameter added later would end up among the headers.
  if (isGuarded(id) && id % 4 == 0)
    options = u"#EXTVLCOPT:http-user-agent=%1\r\n#EXTVLCOPT:http-referrer=%2\r\n"_qs.arg(
        wantedAgent, wantedReferer);
  else if (isGuarded(id))
    path += u"|User-Agent=%1&Referer=%2"_qs.arg(wantedAgent, wantedReferer);
  return "#EXTINF:-1" + attributes + u',' + withEntities(title) + "\r\n" + options +
         (_habits.isTerse ? path : _provider.urlOf(path)) + "\r\n";
}

QString Playlist::channels(Account account) const {
  static const QStringList modes{"default", "append", "shift", "flussonic", "xc"};
  const QString span = "utc={utc}&duration={duration}";
  const auto& household = _provider.household;
  QString list;
  // Only channels with an archive are counted, so the modes go round among them: the sixth gets
  // "default" again. A terse list has "vod" throughout.
  int archives = 0;
  for (const auto& channel : household.channels) {
    auto path = pathOf("live", account, channel.id, "ts");
    QString attributes =
        attribute("tvg-id", channel.guideId) + attribute("tvg-name", channel.name) +
        attribute("tvg-logo", _provider.urlOf(channel.logo)) +
        attribute("group-title", groupOf(nameOf(household.channelCategories, channel.categoryId)));
    if (channel.archiveDays > 0) {
      const QString mode = _habits.isTerse ? u"vod"_qs : modes[archives++ % modes.size()];
      attributes += attribute("catchup", mode) +
                    attribute("catchup-days", QString::number(channel.archiveDays));
      if (mode == "default") {
        // This mode takes a whole address, in which the player fills the braces.
        const auto archive = pathOf("archive", account, channel.id, "ts");
        attributes += attribute("catchup-source", _provider.urlOf(archive + u'?' + span));
      } else if (mode == "append") {
        // Here only a tail is given, to be put behind the stream's address. entry() adds the token
        // and "guarded" to that address later, so they have to be foreseen here to choose between
        // "&" and "?".
        const bool hasQuery = _habits.freshTokens || isGuarded(channel.id);
        attributes += attribute("catchup-source", (hasQuery ? u'&' : u'?') + span);
      } else if (mode == "flussonic") {
        // This mode gets no "catchup-source", so the stream's own path has to have the form from
        // which a player derives the archive's.
        path = u"/flussonic/%1/%2/index.m3u8"_qs.arg(Login::of(account).inPath())
                   .arg(_ids.of(channel.id));
      }
    }
    list += entry(attributes, channel.name, path, channel.id);
  }
  return list;
}

QString Playlist::titles(Account account) const {
  const auto& household = _provider.household;
  const auto attributes = [this](const auto& title, const auto& categories) -> QString {
    return attribute("tvg-logo", title.odd ? QString() : _provider.urlOf(title.poster())) +
           attribute("group-title", groupOf(nameOf(categories, title.categoryId)));
  };
  QString list;
  for (const auto& film : household.films) {
    list += entry(attributes(film, household.filmCategories), film.name,
                  pathOf("movie", account, film.id, film.extension), film.id);
  }
  for (const auto& series : household.series.mid(0, listedSeries)) {
    for (const auto& episode : DemoHousehold::episodes(series)) {
      // This relies on the episodes coming season by season.
      if (episode.season > 1) break;
      const auto path =
          pathOf(_habits.isTerse ? "movie" : "series", account, episode.id, series.extension);
      const QString form =
          _habits.isTerse && series.id % 2 == 0 ? u" 1x%1"_qs : _habits.episodeForm;
      // Episode 3 turns " (S01E%1)" into " (S01E03)". arg() works on the form before the name is
      // joined to it, so a "%" in a name stays as it is.
      list += entry(attributes(series, household.seriesCategories),
                    series.name + form.arg(episode.number, 2, 10, QChar(u'0')), path, episode.id);
    }
  }
  return list;
}

QString Playlist::namesakes(Account account) const {
  const auto& household = _provider.household;
  QString list;
  if (_habits.namesakes == 0) return list;
  // Two channels share a name and differ in their group. The "?" in the extension makes entry()
  // join its own parameters with "&".
  for (int place = 0; const char* group : {"🇩🇪 Arena", "🇫🇷 Arena"}) {
    const int id = household.channels.at(place++).id;
    list += entry(attribute("group-title", groupOf(group)), "Arena 1",
                  pathOf("live", account, id, "ts?namesake=1"), id);
  }
  // The last one stands first.
  for (int place = _habits.namesakes - 1; place >= 0; --place) {
    // Three namesakes take the places 2, 1 and 0, and at() needs the household to have that many
    // films.
    const auto& film = household.films.at(place);
    list += entry(attribute("group-title", groupOf("Namesakes VOD")), "Undertow",
                  pathOf("movie", account, film.id, film.extension + "?namesake=1"), film.id);
  }
  return list;
}

QString Playlist::oddEntries(Account account) const {
  // The attributes come ready-made, so neither terse quotes nor new group names change them.
  const auto odd = [&](const QString& attributes, const QString& title, int place,
                       const QString& extension) {
    const int id = _provider.household.channels.at(place).id;
    return entry(attributes, title, pathOf("live", account, id, extension), id);
  };
  // These are a comma inside a quoted value, an empty group, a group on a line of its own between
  // title and address, and a second entry for the same channel under another name.
  return odd(R"( tvg-name="Matin, Midi et Soir" group-title="Local")", "Matin, Midi et Soir", 0,
             "m3u8") +
         odd(R"( group-title="")", "Harbour Webcam", 1, "m3u8") +
         odd({}, "Canal des Quais\r\n#EXTGRP:Local", 2, "m3u8") +
         odd(R"( group-title="Local")", "Canal des Quais (backup)", 2, "m3u8");
}
