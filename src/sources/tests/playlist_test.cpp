#include "base/clock.h"
#include "sources/m3u_catchup.h"
#include "sources/m3u_parser.h"
#include "support/testing.h"

namespace {

/// "kind|title|group|container|archive days" of every entry.
QString described(const QString& text) {
  const auto playlist = M3uCatalog::parse(text);
  QStringList lines;
  for (const auto& shelf : playlist.shelves)
    for (const MediaItem& item : shelf.items)
      lines += QStringList{kindName(item.kind), item.name,
                           shelf.categories[item.categoryId.toInt() - 1].name, item.ext,
                           QString::number(item.archiveDays)}
                   .join(u'|');
  return lines.join(u'\n');
}

TEST(Playlist, GathersEpisodesIntoSeries) {
  QString text;
  for (int place = 0;
       const char* name : {"Rime Harbour S01 E02", "Solo", "Rime Harbour - s2e1 - Thaw"})
    text += u"#EXTINF:-1,%1\nhttp://h/series/%2.mkv\n"_qs.arg(name).arg(++place);
  const auto playlist = M3uCatalog::parse(text);
  QStringList found;
  for (const MediaItem& series : playlist.of(MediaKind::series).items)
    for (const Episode& episode : playlist.episodes[series.id])
      found << u"%1|%2x%3|%4|%5"_qs.arg(series.name)
                   .arg(episode.season)
                   .arg(episode.episodeNum)
                   .arg(episode.title, playlist.entries[episode.cmd].url.right(5));
  EXPECT_EQ(found, (QStringList{"Rime Harbour|1x2|Rime Harbour S01 E02|1.mkv",
                                "Rime Harbour|2x1|Thaw|3.mkv", "Solo|1x1|Solo|2.mkv"}));
}

TEST(Playlist, ReadsEntries) {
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
      {"#EXTINF:-1 catchup=\"xc\" catchup-days=\"45\",T\nhttp://h/1.ts", "live|T|Autres|ts|30"},
      {"#EXTINF:-1 catchup=\"default\",T\nhttp://h/1.ts", "live|T|Autres|ts|0"},
      {"#EXTM3U CATCHUP=\"shift\"\n#EXTINF:-1,A\nhttp://h/1.ts\n#EXTINF:-1 catchup=\"none\",B\n"
       "http://h/2.ts\n#EXTINF:-1 catchup=\"\",C\nhttp://h/3.ts",
       "live|A|Autres|ts|7\nlive|B|Autres|ts|0\nlive|C|Autres|ts|0"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(described(text), expected) << text;
}

TEST(Playlist, KeepsIdsCategoriesAndTheGuideAddress) {
  const auto playlist =
      M3uCatalog::parse(uR"(#EXTM3U x-tvg-url="/local" url-tvg="http://g/1, http://g/2"
#EXTINF:-1 group-title="News" tvg-id="one.fr",A
http://h/1.ts
#EXTINF:-1 group-title="Sport",B
http://h/2.ts
#EXTINF:-1 group-title="News",C
http://h/1.ts
#EXTINF:-1 group-title="Sport",D
http://h/3.mp4)"_qs);
  const auto& live = playlist.of(MediaKind::live);
  EXPECT_EQ(playlist.guideUrl, "http://g/1");
  EXPECT_EQ(live.categories, (QList<Category>{{"1", "News"}, {"2", "Sport"}}));
  EXPECT_EQ(playlist.of(MediaKind::vod).categories, (QList<Category>{{"1", "Sport"}}));
  // Favourites are stored under these ids.
  EXPECT_EQ(live.items[0].id, "m3u_88f9f95b9579ad");
  EXPECT_EQ(live.items[2].id, live.items[0].id);
  EXPECT_EQ(live.items[0].raw.text("tvg-id"), "one.fr");
}

TEST(Playlist, BuildsCatchupAddresses) {
  qputenv("TZ", "Europe/Paris");
  tzset();
  const auto start = QDateTime::fromSecsSinceEpoch(1'741'044'600); // 00:30 on 4 March, locally
  Clock::freeze();
  Clock::set(start.addSecs(7200));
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
    EXPECT_EQ(M3uCatchup::urlFor(stream, fields, start, start.addSecs(2650)).value_or(""),
              expected);
  }
}

} // namespace
