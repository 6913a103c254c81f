/*
 * Checks which address a kept title gets today, when the catalog has changed since it was kept:
 * ids given anew, films renamed, moved or dropped, lists with fresh tokens. Each test puts a
 * catalog or a simulated provider into one state, keeps an item, changes that state and asks
 * playRequestFor or channelRequestFor for a viewer. The answer is read from the last part of the
 * address, where an empty one means that nothing may play. Catalog::forget stands between the two
 * states, so that the later one is really fetched.
 */
#include "playback/play_request.h"

#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "media/quality.h"
#include "peers/peers.h"
#include "sources/stalker_rows.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"

namespace {

// The three viewers are a child, a viewer with an age limit and an adult without restrictions. The
// order of the members matters: the panel is made from the peers, and the filters of the first two
// belong to the panel's id.
struct TitleToday : testing::Test {
  TitleToday() { wait(Store::get().init()); }

  // Replaces the panel's whole film list, so ids from an earlier call are gone. Versions of one
  // film are grouped by Quality::dedupe first, as replaceAll takes groups.
  void list(const QList<std::array<QString, 3>>& films) {
    QList<MediaItem> items;
    for (const auto& [id, name, category] : films)
      items << MediaItem{
          .id = id, .name = name, .categoryId = category, .raw = Json{{"name", name}}};
    ASSERT_TRUE(wait(CatalogDb::replaceAll(panel.id, MediaKind::vod,
                                           {{"kids", "Family"}, {"horror", "Horror"}, {"x", "XXX"}},
                                           Quality::dedupe(items))));
  }

  Peers peers;
  const Source panel = sourceOf(peers.panel());
  const Audience child{ParentalFilter::forKids({}), panel.id};
  const Audience minor{ParentalFilter::forMinors(), panel.id};
  const Audience adult = Audience::unrestricted();
};

// A film whose id is gone is replaced if exactly one film of today has its name and year: "Owls
// (2009) HD" with id 1 becomes 13. "Twin Moon" without a year fits both 15 and 16, so nothing is
// chosen. Where the name changed under the same id, the year decides for an adult: id 13 is still
// of 2009 and plays, while id 11 is now of 2010, not 2021, and does not.
TEST_F(TitleToday, PlaysOnlyWhatIsSurelyTheSameAndForTheViewer) {
  list({{"11", "Snow Queen (2010)", "horror"},
        {"12", "Tower (1984)", "x"},
        {"13", "Owls (2009)", "kids"},
        {"14", "Harbour", "kids"},
        {"15", "Twin Moon (1984)", "kids"},
        {"16", "Twin Moon (2021)", "kids"}});
  const auto favourite = [](const QString& id, const QString& name, const QString& year) {
    const MediaItem card{.id = id, .name = name, .raw = Json{{"name", name}, {"year", year}}};
    return MediaItem::fromStored(card.toStored());
  };
  // Which film plays for a child, for who has an age limit, and for an adult. "1" is the film's own
  // id, which the panel then refuses.
  const std::tuple<const char*, MediaItem, QString, QString, QString> cases[] = {
      {"dropped, from the history", {.id = "1", .name = "Snow Queen (2013)"}, "", "", "1"},
      {"dropped, a favourite", favourite("1", "Snow Queen", "2013"), "", "", "1"},
      {"dropped, of an unknown year", {.id = "1", .name = "Snow Queen"}, "", "", "1"},
      {"dropped, namesake for adults", {.id = "1", .name = "Tower (2021)"}, "", "", "1"},
      {"a new id", {.id = "1", .name = "Owls (2009) HD"}, "13", "13", "13"},
      {"a new id, a favourite", favourite("1", "Owls", "2009"), "13", "13", "13"},
      {"a new id, no year known", {.id = "1", .name = "Harbour"}, "", "", "1"},
      {"two fit", {.id = "1", .name = "Twin Moon"}, "", "", "1"},
      {"moved to where children may not look",
       {.id = "11", .name = "Snow Queen (2010)"},
       "",
       "11",
       "11"},
      {"its id has a new owner", {.id = "11", .name = "Tower (2021)"}, "", "", ""},
      {"renamed", {.id = "13", .name = "The Night Birds (2009)"}, "", "", "13"},
  };
  for (const auto& [what, kept, forChild, forMinor, forAdult] : cases)
    for (const auto& [viewer, id] :
         {std::pair(&child, forChild), {&minor, forMinor}, {&adult, forAdult}}) {
      const QString url = wait(playRequestFor(panel, kept, *viewer)).url;
      // The id is the file name without its ending: ".../13.mkv" gives "13", and an empty address
      // gives "".
      EXPECT_EQ(url.section(u'/', -1).section(u'.', 0, 0), id) << what;
    }
}

// The cards come from the first list, the addresses from the second. There the Snow Queen of 2013
// is gone, and its namesake of 2010, a horror film, must not take its place. The Owls have moved
// to another group and address and must be found for both viewers. The film of 2010 plays for the
// adult alone.
TEST_F(TitleToday, APageThatIsOlderThanItsPlaylistPlaysNoNamesake) {
  const Source playlist{.id = "m3u", .type = SourceType::m3u, .url = peers.address() + "/list.m3u"};
  Store::get().sources().add(playlist);
  // Each film is written as "group|name|file", which the sections below take apart.
  const auto serve = [&](const QStringList& films) {
    QByteArray text = "#EXTM3U\n";
    for (const QString& film : films)
      text += u"#EXTINF:-1 group-title=\"%1\",%2\nhttp://tv.test/movie/%3.mkv\n"_qs
                  .arg(film.section(u'|', 0, 0), film.section(u'|', 1, 1), film.section(u'|', 2))
                  .toUtf8();
    peers.serve("/list.m3u", text);
    Catalog::forget(playlist.id);
  };
  serve({"Kids|Snow Queen (2013)|a", "Kids|Owls (2009)|b", "Horror|Snow Queen (2010)|c"});
  ASSERT_TRUE(wait(CatalogImport::get().run(playlist, MediaKind::vod)).succeeded());
  const Cards cards = *wait(CatalogDb::page(playlist.id, MediaKind::vod, adult, {}));
  serve({"Horror|Snow Queen (2010)|c", "Cartoons|Owls (2009)|new"});
  Clock::set(Clock::now().addSecs(3600)); // the playlist is due again
  for (const VariantGroup& card : cards) {
    const QString year = Quality::yearOf(card.item);
    for (const Audience* viewer : {&child, &adult}) {
      const QString url = wait(playRequestFor(playlist, card.versions.first(), *viewer)).url;
      const bool isChild = viewer == &child;
      EXPECT_EQ(url.section(u'/', -1), year == u"2009"               ? "new.mkv"
                                       : year == u"2010" && !isChild ? "c.mkv"
                                                                     : "")
          << year;
    }
  }
}

// The token changes with each list, and with it every address. What stays the same is the
// episode's id, so the third episode must come back as number 3 with token 2.
TEST_F(TitleToday, AnEpisodeIsThatOfItsIdAlsoWhereItHadAnotherNumber) {
  const Source playlist{.id = "m3u", .type = SourceType::m3u, .url = peers.address() + "/list.m3u"};
  Store::get().sources().add(playlist);
  const auto episodesWith = [&](int token) {
    QString text;
    for (int number = 1; number <= 3; ++number)
      text += u"#EXTINF:-1 group-title=\"TR\",Çukur 1. Sezon %1. Bölüm\n"
              "http://tv.test/series/%1.mkv?token=%2\n"_qs.arg(number)
                  .arg(token);
    peers.serve("/list.m3u", text.toUtf8());
    Catalog::forget(playlist.id);
    EXPECT_TRUE(wait(CatalogImport::get().run(playlist, MediaKind::series)).succeeded());
    const auto series = wait(Catalog(playlist).streams(MediaKind::series, adult))->first();
    return *wait(Catalog(playlist).seriesEpisodes(series.id));
  };
  // Earlier versions took each for a series of its own.
  const QString third = episodesWith(1).last().cmd;
  // The id repeats the episode's own, the second time without its first three characters, as
  // series and episode in one. The name says S1E1 although this is the third, so whoever went by
  // the number would play the first.
  const MediaItem kept{.kind = MediaKind::series,
                       .id = third + third.sliced(3),
                       .name = "Çukur 1. Sezon 3. Bölüm — S1E1 · Çukur 1. Sezon 3. Bölüm"};
  Store::get().history().saveProgress(
      {.id = kept.id, .kind = kept.kind, .title = kept.name, .sourceId = playlist.id});
  episodesWith(2);
  EXPECT_EQ(wait(playRequestFor(playlist, kept, adult)).url, "http://tv.test/series/3.mkv?token=2");
}

// A film that holds several files is kept either as the file itself or, as after watching, with no
// more than the file's id and the film's name. Both have to pass the children's filter and lead to
// one request for the link of that very file.
TEST(FilesOfAFilm, PlayForAChildAsWell) {
  wait(Store::get().init());
  const FastClock clock; // the client pauses between its tries
  Peers peers({.size = {.films = 5}, .portal = PortalKind::OriginalWithFiles});
  const Source portal = sourceOf(peers.portal());
  const QString id = QString::number(peers.household().films.first().id);
  const MediaItem film{.id = "st_" + id,
                       .name = "Owls",
                       .categoryId = "kids",
                       .raw = Json{{"_stalker_cmd", StalkerRows::filesBelow(id)}}};
  ASSERT_TRUE(
      wait(CatalogDb::replaceAll(portal.id, film.kind, {{"kids", "Family"}}, {{film, {film}}})));
  const MediaItem file = wait(Catalog(portal).filesOf(film))->last();
  const MediaItem watched{.id = file.id, .name = film.name};
  const Audience child(ParentalFilter::forKids({}), portal.id);
  for (const MediaItem& kept : {file, watched}) {
    peers.clearRequests();
    EXPECT_TRUE(wait(playRequestFor(portal, kept, child)).hasStream()) << kept.name;
    EXPECT_EQ(peers.count("cmd=/media/file_" + id + "1.mpg"), 1);
  }
}

// Thirty channels become favourites, then the portal hands out new ids. Asking for the fourth has
// to renew all of them with one request for the list, plus one for the link. The zap list and the
// stored favourites must agree afterwards, or the next zap would use an old id.
TEST_F(TitleToday, AKeptChannelOfAPortalHasItsIdOfTodayFromTheFirstOneOn) {
  const Source portal = sourceOf(peers.portal());
  Store::get().sources().add(portal);
  for (const MediaItem& channel : wait(Catalog(portal).streams(MediaKind::live, adult))->mid(0, 30))
    Store::get().favorites().toggle(channel);
  const QList<MediaItem> kept = Store::get().favorites().liveChannels();

  Catalog::forget(portal.id); // the next evening
  peers.setPanelHabits({.hasNewIds = true});
  peers.clearRequests();
  const PlayRequest request = wait(channelRequestFor(portal, kept[3], kept));
  // The last part of the address is the channel's number with ".ts", hence the three characters
  // cut off.
  const auto& played = peers.household().channel(request.url.section('/', -1).chopped(3).toInt());
  EXPECT_EQ(played->name, kept[3].name);
  EXPECT_EQ(peers.count("type=itv"), 2) << "the list and the link";
  EXPECT_EQ(request.zapList, Store::get().favorites().liveChannels());
  EXPECT_EQ(*request.item, request.zapList[3]);
  EXPECT_NE(request.item->id, kept[3].id);
}

// Series 9 of the kept id no longer exists, so the name has to lead to its successor. With the
// year it is 21, whose season 2 has number 4 as id 8. Season 1 is not there, and without a year
// two series fit: in both cases nothing plays.
TEST_F(TitleToday, AnEpisodeIsThatOfItsSeasonAndNumberInItsOwnSeries) {
  const auto series = [](const QString& id, const QString& name) {
    return MediaItem{
        .kind = MediaKind::series, .id = id, .name = name, .raw = Json{{"name", name}}};
  };
  ASSERT_TRUE(wait(CatalogDb::replaceAll(
      panel.id, MediaKind::series, {},
      Quality::dedupe({series("21", "Lighthouse (2017)"), series("22", "Lighthouse (1990)")}))));
  peers.setFault("series_id=21", {.body = R"({"episodes": {"2": [
      {"id": 7, "episode_num": 3, "season": 2}, {"id": 8, "episode_num": 4, "season": 2}]}})"});
  for (const auto& [name, id] : {std::pair{"Lighthouse (2017) — S2E4 · Fog", "8"},
                                 {"Lighthouse (2017) — S1E4 · Fog", ""},
                                 {"Lighthouse — S2E4 · Fog", ""}}) {
    const MediaItem kept{.kind = MediaKind::series, .id = "9_99", .name = name};
    const QString url = wait(playRequestFor(panel, kept, adult)).url;
    EXPECT_EQ(url.section(u'/', -1).section(u'.', 0, 0), id) << name;
  }
}

} // namespace
