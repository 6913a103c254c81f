/*
 * Checks the way of a playlist from its text to ids, addresses and replays. M3uCatalog::parse
 * sorts entries onto a shelf per kind and keeps their addresses by id; at first an id follows from
 * the address. keepIds then compares the catalog with an M3uIds that remembers earlier lists and
 * gives known entries their old ids back, so the same M3uIds has to be handed on from one list to
 * the next. On top of that, M3uAddresses brings stored progress up to today's addresses and
 * M3uCatchup builds the addresses of replays.
 */
#include "base/clock.h"
#include "base/files.h"
#include "sources/m3u_addresses.h"
#include "sources/m3u_catchup.h"
#include "store/store.h"
#include "support/testing.h"

namespace {

/// "kind|title|group|container|archive days" of every entry.
QString described(const QString& text) {
  const auto playlist = M3uCatalog::parse(text);
  QStringList lines;
  // Category ids are numbers counted from 1 on their shelf, so the id less one is the place in its
  // list.
  for (const auto& shelf : playlist.shelves)
    for (const MediaItem& item : shelf.items)
      lines += QStringList{kindName(item.kind), item.name,
                           shelf.categories[item.categoryId.toInt() - 1].name, item.ext,
                           QString::number(item.archiveDays)}
                   .join(u'|');
  return lines.join(u'\n');
}

// Three spellings of season and episode end up in one series, sorted by number and not by place in
// the list. Text after the number becomes the title, otherwise the full name stays; Solo has no
// number and becomes 1x1.
TEST(Playlist, GathersEpisodesIntoSeries) {
  QString text;
  // The place goes into the address, so its last five characters tell which line an episode came
  // from: 3.mkv is the one called Thaw.
  for (int place = 0; const char* name : {"Rime Harbour S01 E02", "Solo",
                                          "Rime Harbour - s2e1 - Thaw", "Rime Harbour 2x02"})
    text += u"#EXTINF:-1,%1\nhttp://h/series/%2.mkv\n"_qs.arg(name).arg(++place);
  const auto playlist = M3uCatalog::parse(text);
  QStringList found;
  for (const MediaItem& series : playlist.of(MediaKind::series).items)
    for (const Episode& episode : playlist.episodes[series.id])
      found << u"%1|%2x%3|%4|%5"_qs.arg(series.name)
                   .arg(episode.season)
                   .arg(episode.episodeNum)
                   .arg(episode.title, playlist.entries[episode.cmd].url.right(5));
  EXPECT_EQ(found, (QStringList{
                       "Rime Harbour|1x2|Rime Harbour S01 E02|1.mkv", "Rime Harbour|2x1|Thaw|3.mkv",
                       "Rime Harbour|2x2|Rime Harbour 2x02|4.mkv", "Solo|1x1|Solo|2.mkv"}));
}

// Two numbers with an x make an episode if a show's name stands before them. In FR| 10x10 (2018)
// there is just a language, so it is a film; in SWAT - 1x02 what looks like such a prefix has to
// be the show. A season without an episode is not enough.
TEST(Playlist, TellsFilmsFromEpisodesByTheirNames) {
  // Group and address both speak for a film here, so the name alone can turn an entry into a
  // series.
  const auto kindOf = [](const QString& name) {
    return described(u"#EXTINF:-1 group-title=\"VOD\",%1\nhttp://h/movie/1.mkv"_qs.arg(name))
        .section(u'|', 0, 0);
  };
  for (const QString film :
       {"4x100", "FR| 10x10 (2018)", "EN - 24x36", "|VF| 4x100 HD", "4K-FR - 10x10",
        "FR - T2 Trainspotting", "Se7en", "Ocean's 13", "Apollo 13", "Saison 1"})
    EXPECT_EQ(kindOf(film), "vod") << film;
  for (const QString episode :
       {"Dark 1x02", "FR| Dark 1x02", "FR - JAG - 1x02", "EN - 24 S01 E02", "FR - V - S01E02",
        "|US| ER S01E02", "UK - 1883 1x02", "SWAT - 1x02", "CSI| S01E02", "VIP - S01E02",
        "TR - Çukur 1. Sezon 2. Bölüm", "RU| Кухня 1 сезон 2 серия"})
    EXPECT_EQ(kindOf(episode), "series") << episode;
}

// The title is what follows the comma after the attributes, and commas inside quotes do not end
// them. Without a comma tvg-name serves; with nothing behind the comma it is the address's last
// part without its query, as in last.ts. EXTGRP overrides group-title but does not count without
// an EXTINF. An address that is refused, such as file:, uses up its EXTINF, so the rtmp entry
// after it does not inherit the title Secret.
TEST(Playlist, ReadsEntries) {
  // The kind comes from several hints. A series in the path or an episode number in the name makes
  // a series even in a film group, and a series group outweighs a movie path. An ending of ts or
  // m3u8 keeps an entry live in a film group, while mkv makes a film even under News. With a live
  // path, Serie A stays a channel.
  const std::pair<QString, QString> cases[] = {
      {"#EXTINF:-1 tvg-name=\"Film, Le\" group-title=\"News\",Matin, Midi\nhttp://h/1.ts",
       "live|Matin, Midi|News|ts|0"},
      {"#extinf:-1 tvg-name=\"Odd,Title\rhttp://h/1", "live|Title|Autres|mp4|0"},
      {"#EXTINF:-1 tvg-name=\"Named\"\r\nhttp://h/1.m3u8", "live|Named|Autres|m3u8|0"},
      {"#EXTINF:-1 tvg-name=\"Named\",\nhttp://h/last.ts?password=a/b", "live|last.ts|Autres|ts|0"},
      {"#EXTINF:-1 group-title=\"A\",T\n#EXTGRP: B \nhttp://h/1.ts", "live|T|B|ts|0"},
      {"#EXTGRP:B\nhttp://h/1.ts", "live|1.ts|Autres|ts|0"},
      {"#EXTINF:-1 group-title=\"Films\",T\nhttp://h/series/1.ts", "series|T|Films|ts|0"},
      {"#EXTINF:-1 group-title=\"SÉRIES\",T\nhttp://h/movie/1.ts", "series|T|SÉRIES|ts|0"},
      {"#EXTINF:-1 group-title=\"Cinéma\",T\nhttp://h/play?id=1", "vod|T|Cinéma|mp4|0"},
      {"#EXTINF:-1 group-title=\"Cinéma\",T\nhttp://h/u/p/1?a=b", "live|T|Cinéma|mp4|0"},
      {"#EXTINF:-1 group-title=\"Movies\",T\nhttp://h/u/index.m3u8", "live|T|Movies|m3u8|0"},
      {"#EXTINF:-1 group-title=\"Serie A\",T\nhttp://h/1.mkv", "series|T|Serie A|mkv|0"},
      {"#EXTINF:-1 group-title=\"Cinéma\",T\nhttp://h/1.ts?a=1", "live|T|Cinéma|ts|0"},
      {"#EXTINF:-1 group-title=\"Serie A\",T\nhttp://h/live/1.m3u8", "live|T|Serie A|m3u8|0"},
      {"#EXTINF:-1 group-title=\"A &amp; B\",L&#x27;Un\nhttp://h/1.ts", "live|L'Un|A & B|ts|0"},
      {"#EXTINF:-1 group-title=\"News\",T\nhttp://h/1.MKV?a=1", "vod|T|News|mkv|0"},
      {"#EXTINF:-1 group-title=\"A\",Secret\nfile:///etc/passwd\nedl://x\nrtmp://h/1",
       "live|1|Autres|mp4|0"},
      {"#EXTINF:-1 tvg-rec=\"3\",T\nhttp://h/1.ts", "live|T|Autres|ts|3"},
      {"#EXTINF:-1 catchup=\"xc\" catchup-days=\"45\",T\nhttp://h/u/p/1.ts", "live|T|Autres|ts|30"},
      {"#EXTINF:-1 catchup=\"xc\",T\nhttp://h/1.ts", "live|T|Autres|ts|0"},
      {"#EXTINF:-1 catchup=\"default\",T\nhttp://h/1.ts", "live|T|Autres|ts|0"},
      {"#EXTINF:-1 catchup-source=\"/past/{utc}\",T\nhttp://h/1.ts", "live|T|Autres|ts|0"},
      {"#EXTINF:-1 catchup=\"vod\" catchup-days=\"3\",T\nhttp://h/1.ts", "live|T|Autres|ts|0"},
      {"#EXTINF:-1 tvg-id=one.fr group-title=World News tvg-rec=3,A=B\nhttp://h/1.ts",
       "live|A=B|World News|ts|3"},
      {"#EXTINF:-1 tvg-name='A, b' group-title='L'Info' tvg-rec='3',It's, so\nhttp://h/1.ts",
       "live|It's, so|L'Info|ts|3"},
      {"#EXTINF:-1 tvg-logo=http://l/?a=b group-title=News,T\nhttp://h/1.ts", "live|T|News|ts|0"},
      {"#EXTINF:-1 group-title=\"Cinéma\",Rime S01 E02\nhttp://h/1.mkv",
       "series|Rime|Cinéma|mkv|0"},
      {"#EXTINF:-1,Rime (Season 1 Ep. 2)\nhttp://h/1.mkv", "series|Rime|Autres|mkv|0"},
      {"#EXTINF:-1 group-title=\"Cinéma\",10x10\nhttp://h/1.mkv", "vod|10x10|Cinéma|mkv|0"},
      {"#EXTINF:-1,T\nhttp://h/1.mkv|User-Agent=a.b", "vod|T|Autres|mkv|0"},
      {"#EXTM3U CATCHUP=\"shift\"\n#EXTINF:-1,A\nhttp://h/1.ts\n#EXTINF:-1 catchup=\"none\",B\n"
       "http://h/2.ts\n#EXTINF:-1 catchup=\"\",C\nhttp://h/3.ts",
       "live|A|Autres|ts|7\nlive|B|Autres|ts|0\nlive|C|Autres|ts|0"},
  };
  // The last number is the days of archive: tvg-rec gives 3 as it stands, 45 are cut to 30, and
  // shift without a number counts as 7. It is 0 where the mode lacks what it needs, as with
  // default without a source. An entry's own catchup, even an empty one, replaces the one in the
  // header.
  for (const auto& [text, expected] : cases) EXPECT_EQ(described(text), expected) << text;
}

TEST(Playlist, AddsToTheAddressesWhatTheyLack) {
  const auto playlist = M3uCatalog::parse(uR"(#EXTM3U
#EXTINF:-1,A
#EXTVLCOPT:http-user-agent=Hearth/2 (TV, 4K)
#EXTVLCOPT:http-referrer=http://r/
#EXTVLCOPT:network-caching=1000
live/1.ts
#EXTINF:-1,B
#EXTVLCOPT:http-user-agent=Hearth
/2.ts?a=b|User-Agent=Other/1
#EXTINF:-1,C
//other/3.ts
#EXTINF:-1,D
file:///4.ts
#EXTINF:-1,E
<p>Sorry</p>
5.ts)"_qs,
                                          u"http://h/lists/my.m3u?password=p"_qs);
  QStringList addresses;
  for (const MediaItem& item : playlist.of(MediaKind::live).items)
    addresses << playlist.entries[item.id].url;
  EXPECT_EQ(addresses,
            (QStringList{"http://h/lists/live/1.ts|user-agent=Hearth%2F2%20(TV%2C%204K)&"
                         "Referer=http%3A%2F%2Fr%2F",
                         "http://h/2.ts?a=b|User-Agent=Other%2F1", "http://other/3.ts"}));
}

TEST(Playlist, EntriesKeepTheirIdsWhenTheirAddressesChange) {
  struct Line {
    QString name, address;
  };
  // Shared by the calls of read() below, which stand for the same list fetched on later days.
  // Their order matters, as each one changes what is known.
  M3uIds known;
  const auto read = [&](const QList<Line>& lines) {
    QString text;
    for (const auto& [name, address] : lines)
      text += u"#EXTINF:-1 group-title=\"G\",%1\nhttp://h/%2\n"_qs.arg(name, address);
    auto playlist = M3uCatalog::parse(text);
    playlist.keepIds(known);
    return playlist;
  };
  const auto idsOf = [](const M3uCatalog& playlist) {
    QStringList ids;
    for (const MediaItem& item : playlist.of(MediaKind::live).items) {
      EXPECT_TRUE(playlist.entries.contains(item.id));
      ids << item.id;
    }
    return ids;
  };
  const QStringList first =
      idsOf(read({{"A", "1.ts"}, {"B", "2.ts"}, {"B", "3.ts"}, {"C", "4.ts"}}));
  // In a first list the ids depend on the addresses alone: titles and groups are missing here, and
  // the ids are the same.
  EXPECT_EQ(first,
            idsOf(M3uCatalog::parse("http://h/1.ts\nhttp://h/2.ts\nhttp://h/3.ts\nhttp://h/4.ts")));

  // New tokens for all.
  const auto moved =
      read({{"A", "1.ts?t=2"}, {"B", "2.ts?t=2"}, {"B", "3.ts?t=2"}, {"C", "4.ts?t=2"}});
  EXPECT_EQ(idsOf(moved), first);
  // The id is the old one, but what it leads to has to be today's address with its new token.
  EXPECT_EQ(moved.entries[first[0]].url, "http://h/1.ts?t=2");
  // A new name under the same address, a group that was gone for a day, and what is really new.
  EXPECT_EQ(idsOf(read({{"A HD", "1.ts?t=2"}, {"D", "5.ts"}})).first(), first[0]);
  // C was missing from the list before and still gets its id back. E now stands at 1.ts, from
  // which A's id was once made, so making it from the address again would give two channels one
  // id.
  const QStringList last = idsOf(read({{"C", "4.ts?t=4"}, {"A HD", "1.ts?t=4"}, {"E", "1.ts"}}));
  EXPECT_EQ(last.first(2), (QStringList{first[3], first[0]}));
  EXPECT_FALSE(first.contains(last[2])) << "another channel at the first one's old address";

  // Written and read back, the ids still have to recognise C by its name, as 9.ts is an address it
  // never had.
  const QString file = Paths::data(u"ids"_qs);
  ASSERT_TRUE(known.write(file));
  known = M3uIds::read(file);
  EXPECT_EQ(idsOf(read({{"C", "9.ts"}})), QStringList{first[3]});

  known = {};
  // Here the titles change from day to day while the channels stay. None was at 4.ts and now
  // appears at the three others, and still each address keeps its id: a title that wanders must
  // not take an id along from a place that is still in use.
  const QStringList events = idsOf(read(
      {{"D v E", "1.ts"}, {"F v G", "2.ts"}, {"H v I", "3.ts"}, {"None", "4.ts"}, {"A", "5.ts"}}));
  EXPECT_EQ(idsOf(read({{"None", "1.ts"},
                        {"None", "2.ts"},
                        {"None", "3.ts"},
                        {"J v K", "4.ts"},
                        {"A HD", "5.ts"}})),
            events);
}

TEST(Playlist, EntriesKeepTheirIdsWhenTheirAddressesAreOthers) {
  // Each place is an address. "B" is there twice, and a digit is a title that is new.
  const struct {
    QString what;
    QStringList days;
  } cases[] = {
      {"a new list", {"ABBCDEF", "BCABFDE"}},
      {"a new one with much of it twice", {"AABBCCDEF", " AABBCCDEF"}},
      {"the old one again", {"ABBCDEF", "BCABFDE", "ABBCDEF"}},
      {"half of it first", {"ACDEFG", "E A G ", "EFADGC"}},
      {"with a new title where one has left", {"ACDEFG", "E1A G ", "E1ADGC"}},
  };
  // Every string is one day's list. From ABBCDEF to BCABFDE the film A moves from address 0 to 2,
  // where a B was, and has to take its id with it.
  for (const auto& [what, days] : cases) {
    M3uIds known;
    QHash<QString, QString> ids;
    for (const QString& day : days) {
      QString text;
      QHash<QChar, int> count;
      QStringList names;
      for (qsizetype place = 0; place < day.size(); ++place) {
        // A blank leaves its address unused but still counts as a place. The leading one in the
        // second case thus moves every film to the next address.
        if (day[place] == u' ') continue;
        text += u"#EXTINF:-1,%1\nhttp://h/movie/%2.mkv\n"_qs.arg(day[place]).arg(place);
        // Films of the same title are numbered in order of appearance, so the first B of one day
        // has to be the first B of the next.
        names << day[place] + QString::number(++count[day[place]]);
      }
      auto playlist = M3uCatalog::parse(text);
      playlist.keepIds(known);
      const auto& films = playlist.of(MediaKind::vod).items;
      for (qsizetype place = 0; place < films.size(); ++place) {
        const QString id = ids.value(names[place]);
        // A title seen for the first time needs an id that no earlier film had, even one that is
        // absent today. ids is kept over all days, so C, gone on the second day, has to return
        // with its own on the third.
        EXPECT_TRUE(id.isEmpty() ? !ids.values().contains(films[place].id) : id == films[place].id)
            << what << ": " << names[place] << " in " << day;
        ids.insert(names[place], films[place].id);
      }
    }
  }
}

// Two films share a title and differ in their year. They swap addresses, so the stored one still
// works but would now play the other film.
TEST(Playlist, WhatWasBegunLeavesAnAddressThatItsRemakeHasToday) {
  Store& store = Store::get();
  wait(store.init());
  store.sources().add({.id = "m3u", .type = SourceType::m3u, .url = "http://h/list.m3u"});
  M3uIds known;
  const auto listOf = [&](const QStringList& films) {
    QString text;
    // The address is the film's place in the list, so changing the order is enough to swap the
    // two.
    for (const QString& film : films)
      text += u"#EXTINF:-1,%1\nhttp://h/movie/%2.mkv\n"_qs.arg(film).arg(films.indexOf(film));
    auto playlist = std::make_shared<M3uCatalog>(M3uCatalog::parse(text));
    playlist->keepIds(known);
    return playlist;
  };
  const MediaItem film =
      listOf({"Solaris (1972)", "Solaris (2002)"})->of(MediaKind::vod).items.first();
  store.history().saveProgress(
      {.id = film.id, .title = film.datedTitle(), .url = "http://h/movie/0.mkv"});
  // The 1972 film has moved from 0 to 1, and its stored progress has to follow by id and not by
  // address.
  wait(M3uAddresses::get().follow("m3u", listOf({"Solaris (2002)", "Solaris (1972)"})));
  EXPECT_EQ(store.history().resumeFor(film.id)->url, "http://h/movie/1.mkv");
}

TEST(Playlist, EntriesThatAreAlikeAreToldApartByTheirAddressesOrNotAtAll) {
  // All entries have the same title, so what is left is the address without its token. 1.mkv and
  // 2.mkv are found again in any order, and me/old/1 by its last part although the middle has
  // changed. Where nothing but the token differs, neither is guessed. In the fourth row 3 is not
  // taken for the missing 2, but a single entry followed by a single one is held to be the same.
  const struct {
    QStringList before, today;
    QList<int> expected; ///< which of those before each is today; -1 for none
  } cases[] = {
      {{"movie/1.mkv?t=1", "movie/2.mkv?t=1"},
       {"movie/3.mkv?t=2", "movie/2.mkv?t=2", "movie/1.mkv?t=2"},
       {-1, 1, 0}},
      {{"me/old/1", "me/old/2"}, {"me/new/2", "me/new/1"}, {1, 0}},
      {{"play?t=1", "play?t=2"}, {"play?t=3", "play?t=4"}, {-1, -1}},
      {{"1", "2"}, {"1", "3"}, {0, -1}},
      {{"1?t=1"}, {"2?t=2"}, {0}},
  };
  for (const auto& [before, today, expected] : cases) {
    M3uIds known;
    const auto idsOf = [&](const QStringList& addresses) {
      QString text;
      for (const QString& address : addresses)
        text += u"#EXTINF:-1 group-title=\"VOD\",Undertow\nhttp://h/%1\n"_qs.arg(address);
      auto playlist = M3uCatalog::parse(text);
      playlist.keepIds(known);
      QStringList ids;
      // An address such as me/old/1 may be taken for a channel in spite of its group, so both
      // shelves are read.
      for (const MediaKind kind : {MediaKind::live, MediaKind::vod})
        for (const MediaItem& item : playlist.of(kind).items) ids << item.id;
      return ids;
    };
    const QStringList first = idsOf(before);
    QList<int> found;
    // An id that was not there before gives -1, which is how the table writes an entry without a
    // predecessor.
    for (const QString& id : idsOf(today)) found << int(first.indexOf(id));
    EXPECT_EQ(found, expected) << today.join(u' ');
  }
}

// An entry kept under a foreign id is matched by title, and a match counts if exactly one entry
// fits. Eurosport 1 is in two groups and needs its group to be found; Dune fits two years and
// stays unfound. A wrong group or year rules a match out, but language marks do not matter, and
// Dune (2021) prefers the plain entry to the 4K one. An empty title matches nothing.
TEST(Playlist, WhatIsKeptUnderAnotherIdIsFoundByAllThatIsKnownOfIt) {
  constexpr auto live = MediaKind::live, vod = MediaKind::vod, series = MediaKind::series;
  const QString text = R"(
#EXTINF:-1 group-title="France",TF1
http://h/tf1
#EXTINF:-1 group-title="France",Eurosport 1
http://h/french
#EXTINF:-1 group-title="Sport",Eurosport 1
http://h/other
#EXTINF:-1,FR| Night Train (2019) 4K
http://h/train.mkv
#EXTINF:-1,Dune (1984)
http://h/old.mkv
#EXTINF:-1,Dune (2021)
http://h/new.mkv
#EXTINF:-1,Dune (2021) 4K
http://h/new4k.mkv
#EXTINF:-1,Undertow
http://h/one.mkv
#EXTINF:-1,Undertow
http://h/two.mkv
#EXTINF:-1,Dark S01E02
http://h/dark.mkv)";
  // The list holds a single series, so the first key is its id.
  const QString dark = M3uCatalog::parse(text).episodes.cbegin().key();
  const struct {
    MediaItem kept;
    QString group, expected;
  } cases[] = {
      {{live, "", "TF1"}, "", "tf1"},
      {{live, "", "TF1"}, "Germany", ""},
      {{live, "", "Eurosport 1"}, "", ""},
      {{live, "", "Eurosport 1"}, "Sport", "other"},
      {{live, "", ""}, "", ""}, // hidden
      {{vod, "", "Night Train  ·  4K"}, "", "train.mkv"},
      {{vod, "", "Night Train (2020)"}, "", ""},
      {{vod, "", "Dune"}, "", ""},
      {{vod, "", "Dune (2021)"}, "", "new.mkv"},
      {{vod, "", "Undertow"}, "", ""},
      {{series, dark + u'_', "Dark — S1E2 · Secrets"}, "", "dark.mkv"},
      {{series, dark + u'_', "Dark — S1E3"}, "", ""},
  };
  for (auto [kept, group, expected] : cases) {
    // Stands for an id from elsewhere that the list does not have by itself. For an episode it
    // forms the second half, behind the id of the series and an underscore.
    const QString id = M3uIds::textOf(7);
    kept.id = kept.id.isEmpty() ? id : kept.id + M3uIds::episodeIdOf(id);
    kept.raw.setText("_group", group);
    auto playlist = M3uCatalog::parse(text);
    M3uIds known;
    playlist.keepIds(known, {kept});
    // An unknown id gives an empty entry, whose address ends in nothing, so an empty expectation
    // means not found.
    EXPECT_EQ(playlist.entries.value(id).url.section(u'/', -1), expected) << kept.name << group;
    // A match adds the kept id to the item's other ids, and no other item may have it. Series are
    // left out because there the id belongs to the episode.
    for (const MediaItem& item : playlist.of(kept.kind).items)
      EXPECT_EQ(item.allIds().contains(id), kept.kind != series && !expected.isEmpty() &&
                                                playlist.entries[item.id].url.endsWith(expected))
          << item.name;
  }
}

// Another device that first saw the list at the new host made its id from that address, while this
// one kept the id from the old host. The entry stays under ours and can be found under theirs as
// well, so what either device has stored leads to it.
TEST(Playlist, AnotherDevicesIdsHoldAfterAMove) {
  M3uIds known;
  const auto read = [&](const QString& host, const QList<MediaItem>& kept = {}) {
    auto playlist = M3uCatalog::parse(u"#EXTINF:-1,A\nhttp://%1/1.ts"_qs.arg(host));
    playlist.keepIds(known, kept);
    return playlist;
  };
  const QString first = read("old").of(MediaKind::live).items[0].id;
  const QString theirs = M3uCatalog::parse("http://new/1.ts").of(MediaKind::live).items[0].id;
  const M3uCatalog moved = read("new", {{MediaKind::live, theirs, ""}});
  EXPECT_EQ(moved.of(MediaKind::live).items[0].id, first);
  EXPECT_TRUE(moved.of(MediaKind::live).items[0].allIds().contains(theirs));
  EXPECT_EQ(moved.entries[theirs].url, "http://new/1.ts");
}

// The title fits the one film left, but its address shows that it was the second of the two. The
// kept first one has to stay unfound instead of opening its namesake.
TEST(Playlist, WhatIsGoneIsNoneOfItsNamesakes) {
  M3uIds known;
  auto both = M3uCatalog::parse("#EXTINF:-1,Undertow\nhttp://h/1.mkv?t=1\n"
                                "#EXTINF:-1,Undertow\nhttp://h/2.mkv?t=1");
  both.keepIds(known);
  const MediaItem kept = both.of(MediaKind::vod).items[0];
  auto one = M3uCatalog::parse("#EXTINF:-1,Undertow\nhttp://h/2.mkv?t=2");
  one.keepIds(known, {kept});
  EXPECT_FALSE(one.entries.contains(kept.id));
}

// Ids once made in another way still have to lead to the series: Dark from group and shortened
// title, Fargo from the address of its episode. They are added to the ids of today.
TEST(Playlist, SeriesAreKnownByTheIdsOfEarlierVersions) {
  auto playlist = M3uCatalog::parse(R"(
#EXTINF:-1 group-title="VOD",Dark (S01E02)
http://h/1.mkv
#EXTINF:-1 group-title="VOD",Fargo 1x02
http://h/2.mkv)");
  QCryptographicHash md5(QCryptographicHash::Md5);
  const QString dark = M3uIds::textOf(M3uIds::numberOf("VOD\nDark (", md5));
  const QString fargo = M3uIds::textOf(M3uIds::numberOf("http://h/2.mkv", md5));
  M3uIds known;
  playlist.keepIds(
      known, {{MediaKind::series, dark, "Dark ("},
              {MediaKind::series, dark + u"_00000000000007"_qs, "Dark ( — S1E2"}, // a token ago
              {MediaKind::series, fargo + u'_' + M3uIds::episodeIdOf(fargo), "Fargo 1x02"}});
  const auto& series = playlist.of(MediaKind::series).items;
  EXPECT_TRUE(series[0].allIds().contains(dark));
  EXPECT_TRUE(series[1].allIds().contains(fargo));
  // Both ids of the series have to give the same episodes. The kept entry for S1E2 also passes its
  // episode id on to the one that matches it today.
  EXPECT_EQ(playlist.episodes[dark], playlist.episodes[series[0].id]);
  EXPECT_EQ(playlist.episodes[dark][0].id, "00000000000007");
}

// The token changes in every address, yet series and episodes keep their ids. Two series with one
// episode each make the four ids expected below.
TEST(Playlist, EpisodesKeepTheirIdsToo) {
  M3uIds known;
  const auto idsOf = [&](const QString& token) {
    auto playlist = M3uCatalog::parse(
        u"#EXTINF:-1,A 1x01\nhttp://h/series/1.mkv%1\n#EXTINF:-1,Solo\nhttp://h/series/2.mkv%1"_qs
            .arg(token));
    playlist.keepIds(known);
    QStringList ids;
    for (const MediaItem& series : playlist.of(MediaKind::series).items)
      for (const Episode& episode : playlist.episodes[series.id]) {
        // The ids may be old, but the entry behind an episode must have today's token.
        EXPECT_TRUE(playlist.entries[episode.cmd].url.endsWith(token));
        ids << series.id << episode.id;
      }
    return ids;
  };
  const QStringList first = idsOf({});
  EXPECT_EQ(first.size(), 4);
  EXPECT_EQ(idsOf("?t=2"), first);
}

// Of the guide addresses the relative one is dropped. The other attribute holds two, parted at the
// comma before the next http, while the comma in ?a,b belongs to its address. Categories are
// numbered per shelf in order of appearance, so Sport is 2 for channels and 1 for films.
TEST(Playlist, KeepsIdsCategoriesAndTheGuideAddress) {
  const auto playlist =
      M3uCatalog::parse(uR"(#EXTM3U x-tvg-url="/local" url-tvg="http://g/1, http://g/2?a,b"
#EXTINF:-1 group-title="News" tvg-id="one.fr",A
http://h/1.ts
#EXTINF:-1 group-title="Sport",B
http://h/2.ts
#EXTINF:-1 group-title="News",C
http://h/1.ts
#EXTINF:-1 group-title="Sport",D
http://h/3.mp4)"_qs);
  const auto& live = playlist.of(MediaKind::live);
  EXPECT_EQ(playlist.guideUrl, "http://g/1,http://g/2?a,b");
  EXPECT_EQ(live.categories, (QList<Category>{{"1", "News"}, {"2", "Sport"}}));
  EXPECT_EQ(playlist.of(MediaKind::vod).categories, (QList<Category>{{"1", "Sport"}}));
  // Favourites are stored under these ids.
  EXPECT_EQ(live.items[0].id, "m3u_88f9f95b9579ad");
  // Same address, same id, even under another title, as long as keepIds has not compared the list
  // with an earlier one.
  EXPECT_EQ(live.items[2].id, live.items[0].id);
  EXPECT_EQ(live.items[0].raw.text("tvg-id"), "one.fr");
}

TEST(Playlist, BuildsCatchupAddresses) {
  // The C library may go on using the old zone until tzset() is called, and the expected local
  // times below depend on it.
  qputenv("TZ", "Europe/Paris");
  tzset();
  const auto start = QDateTime::fromSecsSinceEpoch(1'741'044'600); // 00:30 on 4 March, locally
  Clock::freeze();
  // Now is 7200 s after the start, which gives the offset and 1741051800 for lutc.
  Clock::set(start.addSecs(7200));
  // The start is 23:30 UTC on 3 March: {utc:...} formats it in UTC, {Y} and its like in local
  // time. The 2650 s are 44 for ${duration:60} but 45 in an xc address. A divisor of 0 changes
  // nothing, and an unknown placeholder stays as it is. Parameters are joined with & if the stream
  // already has a query.
  const struct {
    QString mode, pattern, stream, expected;
  } cases[] = {
      {"default", "http://a/${start}-${duration:60}-{utcend}-{offset:0}-{lutc:9}-{other}", "",
       "http://a/1741044600-44-1741047250-7200-1741051800-{other}"},
      {"default", "http://a/{utc:Y-m-d H}/{Y}{m}{d}{H}{M}{S}", "",
       "http://a/2025-03-03 23/20250304003000"},
      {"default", "file:///etc/{Y}", "http://h/1.ts", ""},
      {"append", "?from={utc}", "http://h/1.ts", "http://h/1.ts?from=1741044600"},
      {"append", "", "http://h/1.ts", ""},
      {"shift", "", "http://h/1.ts", "http://h/1.ts?utc=1741044600&lutc=1741051800"},
      {"timeshift", "", "http://h/1?a", "http://h/1?a&utc=1741044600&lutc=1741051800"},
      {"fs", "", "http://h/c/index.m3u8?t=1", "http://h/c/index-1741044600-2650.m3u8?t=1"},
      {"flussonic", "", "http://h/c/mpegts", "http://h/c/timeshift_abs-1741044600.ts"},
      {"flussonic", "", "http://h/c/video.mp4", ""},
      {"flussonic", "", "http://h/index.m3u8", ""},
      {"xc", "", "http://h:81/live/u/p%2F/7.m3u8",
       "http://h:81/timeshift/u/p%2F/45/2025-03-04:00-30/7.ts"},
      {"xc", "", "http://h/u/p/7", "http://h/timeshift/u/p/45/2025-03-04:00-30/7.ts"},
      {"xc", "", "http://h/live/p/7.ts", ""},
      {"vod", "", "http://h/1.ts", ""},
  };
  for (const auto& [mode, pattern, stream, expected] : cases) {
    const Json fields{{"catchup", mode}, {"catchup-source", pattern}};
    // No address at all counts as an empty one here. That is the result for a pattern that does
    // not lead to http, for append without a pattern, and for xc when user or password is missing
    // from the path.
    EXPECT_EQ(M3uCatchup::urlFor(stream, fields, start, start.addSecs(2650)).value_or(""),
              expected);
  }
}

} // namespace
