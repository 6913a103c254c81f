#include "peers/services/playlist.h"

#include "peers/services/careless.h"
#include "peers/services/streams.h"

namespace {

constexpr int listedSeries = 12;

QString nameOf(const QList<DemoHousehold::Category>& categories, int id) {
  const auto found = std::ranges::find(categories, id, &DemoHousehold::Category::id);
  return found == categories.end() ? QString() : found->name;
}

QString attribute(const char* name, const QString& value) {
  return value.isEmpty() ? QString() : u' ' + QString(name) + "=\"" + value + u'"';
}

QString entry(const QString& attributes, const QString& title, const QString& url) {
  return "#EXTINF:-1" + attributes + u',' + withEntities(title) + "\r\n" + url + "\r\n";
}

} // namespace

std::optional<ServedReply> Playlist::answer(const ServedRequest& request, HttpCall&) {
  if (request.path() != "/get.php") return std::nullopt;
  const Login login{request.query("username"), request.query("password")};
  const auto account = login.account();
  if (!account || account == Account::Expired) return ServedReply::empty(401);

  auto& written = _written[*account];
  if (written.isEmpty()) {
    QString list =
        "#EXTM3U" + attribute("url-tvg", _provider.urlOf("/xmltv.php?" + login.inQuery())) + "\r\n";
    if (account != Account::Empty)
      list += channels(*account) + titles(*account) + oddEntries(*account);
    written = list.toUtf8();
  }
  return ServedReply::of("audio/x-mpegurl", written);
}

QString Playlist::channels(Account account) const {
  static const QStringList modes{"default", "append", "shift", "flussonic", "xc"};
  const QString span = "?utc={utc}&duration={duration}";
  const auto& household = _provider.household;
  QString list;
  int archives = 0;
  for (const auto& channel : household.channels) {
    auto path = Streams::pathOf("live", account, channel.id, "ts");
    QString attributes =
        attribute("tvg-id", channel.guideId) + attribute("tvg-name", channel.name) +
        attribute("tvg-logo", _provider.urlOf(channel.logo)) +
        attribute("group-title", nameOf(household.channelCategories, channel.categoryId));
    if (channel.archiveDays > 0) {
      const auto& mode = modes[archives++ % modes.size()];
      attributes += attribute("catchup", mode) +
                    attribute("catchup-days", QString::number(channel.archiveDays));
      if (mode == "default") {
        const auto archive = Streams::pathOf("archive", account, channel.id, "ts");
        attributes += attribute("catchup-source", _provider.urlOf(archive + span));
      } else if (mode == "append") {
        attributes += attribute("catchup-source", span);
      } else if (mode == "flussonic") {
        path = u"/flussonic/%1/%2/index.m3u8"_qs.arg(Login::of(account).inPath()).arg(channel.id);
      }
    }
    list += entry(attributes, channel.name, _provider.urlOf(path));
  }
  return list;
}

QString Playlist::titles(Account account) const {
  const auto& household = _provider.household;
  const auto attributes = [this](const auto& title, const auto& categories) -> QString {
    return attribute("tvg-logo", title.odd ? QString() : _provider.urlOf(title.poster())) +
           attribute("group-title", nameOf(categories, title.categoryId));
  };
  QString list;
  for (const auto& film : household.films) {
    list += entry(attributes(film, household.filmCategories), film.name,
                  _provider.urlOf(Streams::pathOf("movie", account, film.id, film.extension)));
  }
  for (const auto& series : household.series.mid(0, listedSeries)) {
    for (const auto& episode : DemoHousehold::episodes(series)) {
      if (episode.season > 1) break;
      const auto path = Streams::pathOf("series", account, episode.id, series.extension);
      list += entry(attributes(series, household.seriesCategories),
                    series.name + QString::asprintf(" S01 E%02d", episode.number),
                    _provider.urlOf(path));
    }
  }
  return list;
}

QString Playlist::oddEntries(Account account) const {
  const auto url = [&](int place, const QString& extension) {
    const int id = _provider.household.channels.at(place).id;
    return _provider.urlOf(Streams::pathOf("live", account, id, extension));
  };
  return entry(R"( tvg-name="Matin, Midi et Soir" group-title="Local")", "Matin, Midi et Soir",
               url(0, "m3u8")) +
         entry(R"( group-title="")", "Harbour Webcam", url(1, "m3u8")) +
         entry({}, "Canal des Quais\r\n#EXTGRP:Local", url(2, "m3u8")) +
         entry(R"( group-title="Local")", "Canal des Quais (backup)", url(2, "m3u8"));
}
