/*
 * Checks what is worked out without a network: lenient reading of database records, the naming and
 * ranking of a film's versions, and the colours taken from a poster.
 */
#include "metadata/artwork_lookup.h"
#include "metadata/poster_colors.h"
#include "metadata/tmdb_records.h"
#include "metadata/version_facts.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

using testing::ElementsAre;

namespace {

// The height is a text and the language is in capitals, so the cases below also cover uneven
// input.
Json streamOf(int width, int height, int bitrate, const char* tmdbId = "") {
  return {{"video", {{"width", width}, {"height", std::to_string(height)}}},
          {"audio", {{"tags", {{"language", "ENG"}}}}},
          {"bitrate", bitrate},
          {"duration_secs", 7200},
          {"tmdb_id", tmdbId}};
}

// A runtime of 120.9 loses its fraction, a rating given as text counts as none, and a year given
// as a number becomes text. Of the two cast entries one is left.
TEST(TmdbRecords, areReadLeniently) {
  const auto detail = TmdbDetail::fromJson(*json::parse(
      R"({"found":true,"tmdb_id":5,"runtime":120.9,"rating":"8","year":1999,"cast":[1,{"id":1e30}]})"));
  EXPECT_EQ(detail->runtimeLabel(), "2 h");
  EXPECT_EQ(detail->rating, 0);
  EXPECT_EQ(detail->year, "1999");
  EXPECT_EQ(detail->cast.size(), 1);
}

TEST(VersionFacts, nameAVersionByItsStreamElseByItsName) {
  I18n::setLang(AppLang::en);
  // The stream wins over the name for the resolution: 1280 pixels across make 720p although the
  // name says 4K, and 3840 by 1600 is still 4K. A bitrate of 15000 kbit/s over 7200 s makes 13.5
  // billion bytes, or 12.6 binary gigabytes, shown as 13 GB.
  const std::tuple<const char*, Json, const char*, const char*> cases[] = {
      {"Heat", nullptr, "Version 1", ""},
      {"Heat 4K DV HDR10", nullptr, "4K · Dolby Vision", ""},
      {"Heat hdr10+ x265", streamOf(3840, 1600, 15000), "4K · HDR10+", "VO · 13 GB"},
      {"MULTI Heat 4K x265", streamOf(1280, 536, 480), "720p · HEVC", "MULTI · 0.4 GB"}};
  for (const auto& [name, info, headline, detail] : cases) {
    const auto facts = VersionFacts::of({.name = name}, info);
    EXPECT_EQ(facts.headline(name), headline);
    EXPECT_EQ(facts.detail(), detail);
  }
}

TEST(FilmVersions, showTheBestFirstWithoutTwinsOrOtherFilms) {
  FilmVersions film;
  const auto add = [&film](const char* id, const char* name, const Json& info) {
    film.all.append({.id = id, .name = name});
    film.facts[id] = VersionFacts::of(film.all.last(), info);
  };
  add("hevc", "Heat HEVC", streamOf(1920, 1080, 4000, "949"));
  add("plain", "Heat", streamOf(1920, 1080, 8000, "949"));
  add("twin", "Heat FHD", streamOf(1920, 1080, 8001));
  add("other", "Heat 4K", streamOf(3840, 2160, 20000, "42"));

  const auto shown = film.ranked();
  // "other" carries a different film's id, and "twin" is folded into "plain" although its bitrate
  // is higher by one.
  EXPECT_THAT(shown, ElementsAre(film.all[1], film.all[0]));
  // The file name in the address points to "twin", which "plain" stands for, and that counts for
  // more than the id "hevc".
  EXPECT_EQ(film.resumedVersion({.id = "hevc", .url = "http://p/twin.mkv"}, shown), film.all[1]);
  EXPECT_EQ(film.shownVersionFor("other", shown), std::nullopt);

  film.givenTmdbId = "42";
  EXPECT_EQ(film.ranked().first().id, "other");
  film.givenTmdbId.clear();
  // With "hevc" gone, one version says 949 and one says 42, and such a tie yields no id.
  film.all.removeFirst();
  EXPECT_EQ(film.filmTmdbId(), "");
}

// Without any stream facts the names must do: 1080p and FHD are the same, while EN and DE keep two
// versions apart.
TEST(FilmVersions, tellLanguagesApartBeforeMoreIsKnown) {
  const FilmVersions film{.all = {{.id = "1", .name = "EN| Titanic 1080p"},
                                  {.id = "2", .name = "EN| Titanic FHD"},
                                  {.id = "3", .name = "DE| Titanic 1080p"}}};
  const auto shown = film.ranked();
  EXPECT_THAT(shown, ElementsAre(film.all[0], film.all[2]));
  EXPECT_EQ(film.shownVersionFor("2", shown), film.all[0]);
}

TEST(PosterColors, comeFromWhatIsColourfulRatherThanFromWhatIsLarge) {
  QImage poster(40, 60, QImage::Format_RGB32);
  poster.fill(0xff101010);
  EXPECT_EQ(PosterTint::vivid(poster), std::nullopt);
  // The grey's own lightness is about 0.06, so the expected 0.35 shows that the colour is raised.
  EXPECT_NEAR(DominantColor::ofPicture(poster)->lightnessF(), 0.35, 0.01);

  // Fills the top ten of 60 rows, a sixth of the picture, with a blue of hue 210. Grey still
  // covers the rest, yet the blue must win.
  for (int pixel = 0; pixel < 400; ++pixel) poster.setPixel(pixel % 40, pixel / 40, 0xff0080ff);
  EXPECT_NEAR(DominantColor::ofPicture(poster)->hslHue(), 210, 2);
  const QColor tint = PosterTint::vivid(poster).value();
  EXPECT_NEAR(tint.hslHue(), 210, 2);
  EXPECT_NEAR(tint.lightnessF(), 0.55, 0.01);
}

} // namespace
