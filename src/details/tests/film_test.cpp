/*
 * Tests which version of a film gets chosen, resumed and played, and what its page shows when
 * providers answer late, badly or not at all. The first tests call plain functions with small
 * made-up lists. Those on `FilmPages` fill the store, the catalog and the test servers first, then
 * open a page or a `VersionChoice`, press keys as a user would, and look at the window or at the
 * request that reached the player.
 */
#include "details/film/better_copy.h"
#include "details/film/film_page.h"
#include "details/film/version_wishes.h"
#include "details/person/person_page.h"
#include "details/tests/fixture.h"
#include "downloads/downloads.h"
#include "media/quality.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

namespace {

// The tag serves as the id too, so an expected id reads like the version it stands for.
QList<MediaItem> versionsNamed(const QStringList& tags) {
  QList<MediaItem> versions;
  for (const QString& tag : tags) versions.append({.id = tag, .name = "Ice Chart (2020) " + tag});
  return versions;
}

TEST(VersionWishes, PreferWhatMeetsThemAndDropWhatNoVersionMeets) {
  const QStringList qualities{"4K", "720p", "1080p"};
  // Each case holds the wishes, the versions on offer, the one chosen, and whether a UHD version
  // was passed over. A wish that no version meets is dropped: "sd" leaves the first, "4K", and
  // avoiding UHD changes nothing where all are UHD. In the last case the limit of 720 wins over
  // the language, so "HD VF" is taken although "vo" is wished for.
  const std::tuple<VersionWishes, QStringList, QString, bool> cases[] = {
      {{}, qualities, "4K", false},
      {{.maxQuality = "1080"}, qualities, "1080p", false},
      {{.maxQuality = "720"}, qualities, "720p", false},
      {{.maxQuality = "sd"}, qualities, "4K", false},
      {{.avoidsUhd = true}, qualities, "1080p", true},
      {{.avoidsUhd = true}, {"4K", "UHD"}, "4K", false},
      {{.language = "vo"}, {"VF", "VOSTFR"}, "VOSTFR", false},
      {{.language = "vf"}, {"VOSTFR", "VF"}, "VF", false},
      {{.language = "vf"}, {"EN", "DE", "FR"}, "FR", false},
      {{.language = "vf"}, {"EN", "HD"}, "HD", false},
      {{.language = "vo"}, {"FR", "EN"}, "EN", false},
      {{.maxQuality = "720", .language = "vo"}, {"4K VOSTFR", "HD VF"}, "HD VF", false},
  };
  for (const auto& [wishes, tags, chosen, skipped] : cases) {
    const auto preferred = wishes.preferred(versionsNamed(tags));
    EXPECT_EQ(preferred.version.id, chosen);
    EXPECT_EQ(preferred.skippedUhd, skipped) << chosen;
  }
}

TEST(DoubleFeature, TakesTheFirstOtherFilmThatIsNotFinished) {
  const auto title = [](MediaKind kind, const QString& id) {
    return AvailableTitle{.group = {.item = {.kind = kind, .id = id}}};
  };
  // "1" is a series, "2" is the film itself and "3" is finished, which leaves "4". Once that is
  // finished too, there is no companion.
  const QList similar{title(MediaKind::series, "1"), title(MediaKind::vod, "2"),
                      title(MediaKind::vod, "3"), title(MediaKind::vod, "4")};
  EXPECT_EQ(DoubleFeature::companionOf(similar, {"3"}, "2")->group.item.id, "4");
  EXPECT_FALSE(DoubleFeature::companionOf(similar, {"3", "4"}, "2"));
}

TEST(PersonFacts, CountTheAgeToTheDay) {
  I18n::setLang(AppLang::fr);
  const TmdbPerson person{.birthday = "1970-06-15", .place = "Paris", .knownFor = "Acting"};
  // A job with a translation is translated, here to French, while "Sound" stays as it is. A
  // birthday that is no date is shown unchanged.
  EXPECT_EQ(PersonPage::factsOf(person), u"Interprète  ·  Naissance\u00a0: 1970  ·  Paris");
  EXPECT_EQ(PersonPage::factsOf({.birthday = "spring", .knownFor = "Sound"}), "Sound  ·  spring");
  // Spaces at the start and between names don't count, and only two initials are taken: "AL". A
  // blank name gives "?".
  EXPECT_EQ(initialsOf(" ana  Lopez Vidal") + initialsOf(" "), "AL?");
}

struct FilmPages : TitlePages {
  /// As if the provider had told this about a version some days ago.
  void remember(const QString& id, int height, int tmdbId) {
    wait(Store::get().cache().write(
        "vodinfo_xtream_" + id,
        {{"info", {{"tmdb_id", tmdbId}, {"video", {{"height", height}}}}}}));
  }
};

TEST_F(FilmPages, APickedVersionOutlastsTheProbeAndAnotherFilmLeavesTheChips) {
  // "4K" has another film's id in the movie database, 8 instead of 7, so three of the four chips
  // remain after `complete()`. The saved progress selects "4K" at first; the pick of "HD" must
  // survive the probing, and "HD" has no progress of its own to resume.
  const auto versions = versionsNamed({"SD", "HD", "4K", "FHD"});
  remember("SD", 480, 7);
  remember("HD", 720, 7);
  remember("4K", 2160, 8);
  remember("FHD", 1080, 7);
  store.history().saveProgress({.id = "4K", .positionSeconds = 600, .sourceId = "xtream"});

  VersionChoice choice;
  choice.open(versions.first(), versions);
  EXPECT_EQ(choice.selected().id, "4K");
  choice.pick(1);
  wait(choice.complete(*store.sources().current()));
  EXPECT_EQ(choice.chips()->count(), 3);
  EXPECT_EQ(choice.selected().id, "HD");
  EXPECT_FALSE(choice.resumeEntry());
}

TEST_F(FilmPages, ResumesTheVersionThatWasWatchedUnderTheCardsName) {
  const Cards cards = imported(MediaKind::vod);
  // More than two versions are needed so that the last, which was watched, differs from the card's
  // first. The catalog of the tests has to contain such a card.
  const auto card = *std::ranges::find_if(cards, [](auto& one) { return one.versions.size() > 2; });
  const QString watched = u'/' + card.versions.last().id + u'.';
  // The entry carries the card's id, and only its address names the version. The page has to read
  // the version from there, yet play under the card's id.
  store.history().saveProgress({.id = card.item.id,
                                .url = "http://panel/movie" + watched + "mkv",
                                .positionSeconds = 3725,
                                .durationSeconds = 6000,
                                .sourceId = "xtream"});

  FilmPage& page = open<FilmPage>({card.item});
  // 3725 seconds are 62 whole minutes, hence 1h02. The label is there at once, while the versions
  // have to be waited for.
  EXPECT_EQ(window.focused(), "Resume · 1h02");
  ASSERT_TRUE(waitUntil([&] { return page.versions()->hasChoice(); }));
  window.press("OK");
  const PlayRequest request = nextPlayed();
  EXPECT_TRUE(request.url.contains(watched)) << request.url;
  EXPECT_EQ(request.item->id, card.item.id);
  EXPECT_EQ(request.versionId, card.versions.last().id);
  EXPECT_EQ(request.startSeconds, 3725);
  EXPECT_EQ(request.ids, card.item.allIds());

  ASSERT_TRUE(window.choose("More"));
  ASSERT_TRUE(window.choose("Start over"));
  EXPECT_EQ(nextPlayed().startSeconds, 0);
}

TEST_F(FilmPages, AnAddressThatTellsNothingLeavesTheVersionThatWasWatched) {
  const auto versions = versionsNamed({"4K", "FHD"});
  // The address holds no version's id here and the entry's own id is "4K", so `versionId` has to
  // decide.
  store.history().saveProgress({.id = "4K",
                                .url = "http://portal/play/1",
                                .positionSeconds = 600,
                                .sourceId = "xtream",
                                .versionId = "FHD"});
  VersionChoice choice;
  choice.open(versions.first(), versions);
  EXPECT_EQ(choice.selected().id, "FHD");
}

TEST_F(FilmPages, AFinishedFilmThatStartsByItselfBeginsAnew) {
  const MediaItem film = imported(MediaKind::vod).first().item;
  // 5700 of 6000 seconds are 95 %, which counts as finished, so autoplay starts at 0 and not at
  // the saved position.
  store.history().saveProgress(
      {.id = film.id, .positionSeconds = 5700, .durationSeconds = 6000, .sourceId = "xtream"});
  detach(openTitle({.item = film, .autoplay = true}));
  EXPECT_EQ(nextPlayed().startSeconds, 0);
}

TEST_F(FilmPages, AFilmThatHasPlayedOutBeginsAnew) {
  const MediaItem film = imported(MediaKind::vod).first().item;
  store.history().saveProgress(
      {.id = film.id, .positionSeconds = 5999, .durationSeconds = 6000, .sourceId = "xtream"});
  open<FilmPage>({film});
  // One second before the end there is nothing to resume: the button says "Watch" and playback
  // starts at 0.
  EXPECT_EQ(window.focused(), "Watch");
  window.press("OK");
  EXPECT_EQ(nextPlayed().startSeconds, 0);
}

TEST_F(FilmPages, TheVersionThatWasDownloadedPlaysUnlessAnotherIsPicked) {
  const Cards cards = imported(MediaKind::vod);
  const auto card = *std::ranges::find_if(cards, [](auto& one) { return one.versions.size() > 2; });
  Downloads::get().start({.item = card.item,
                          .sourceId = "xtream",
                          .url = peers.serve("/film.mkv", QByteArray(1000, 0)),
                          .stream = card.versions.last()});
  // The download must be complete before the page opens, as the page is expected to select the
  // downloaded version.
  ASSERT_TRUE(waitUntil([&] { return Downloads::get().isDownloaded(card.item.id, "xtream"); }));

  VersionChoice& versions = *open<FilmPage>({card.item}).versions();
  ASSERT_TRUE(waitUntil([&] { return versions.hasChoice(); }));
  EXPECT_EQ(versions.selected().id, card.versions.last().id);
  window.press("OK");
  EXPECT_FALSE(nextPlayed().localFile.isEmpty());
  // The comparison serves as the index: 1 if the first version is selected, else 0. Either way
  // another version than the downloaded one is picked, and that one has to be streamed.
  versions.pick(versions.selected().id == versions.all().first().id);
  window.press("OK");
  EXPECT_TRUE(nextPlayed().localFile.isEmpty());
}

TEST_F(FilmPages, HaveNoVersionsOfANamesakeThatHasGotTheFilmsId) {
  const Cards cards = imported(MediaKind::vod);
  const auto card = *std::ranges::find_if(cards, [](auto& one) { return one.versions.size() > 2; });
  for (const auto& [name, hasChoice] :
       {std::pair(card.item.name, true), {card.item.name + " (1950)", false}}) {
    VersionChoice choice;
    // Opened without versions, so that `complete()` has to find them in the catalog. The same id
    // with another year in the name must bring none.
    choice.open({.id = card.item.id, .name = name}, {});
    wait(choice.complete(*store.sources().current()));
    EXPECT_EQ(choice.hasChoice(), hasChoice) << name;
  }
}

TEST_F(FilmPages, ASilentProviderLeavesWhatTheListTold) {
  // The cached answer holds no facts and the provider refuses a new one, so the description can
  // only come from the film's own `raw`.
  wait(Store::get().cache().write("vodinfo_xtream_5", {{"info", Json::array()}}));
  peers.setFault("get_vod_info", {.status = 403});
  open<FilmPage>({{.id = "5", .name = "Ice Chart", .raw = Json{{"description", "A chart."}}}});
  EXPECT_TRUE(window.waitFor("A chart."));
}

TEST_F(FilmPages, TheCoverStandsInForABackdropThatCantBeHad) {
  // The backend names a backdrop, but nothing is served at its address, so loading it fails and
  // the cover has to take over.
  peers.serve("/backend/artwork", json::bytes({{"backdrop", peers.address() + "/missing.jpg"}}));
  open<FilmPage>({{.id = "5", .name = "Nobody Knows This"}});
  EXPECT_TRUE(waitUntil([] { return Pages::get().top()->property("showsCover").toBool(); }));
}

TEST_F(FilmPages, APortalThatGivesNoLinkIsToldUnlessTheWaitWasCalledOff) {
  use(sourceOf(peers.portal()));
  Clock::freeze();
  peers.setFault("create_link", {.silent = true});
  open<FilmPage>({{.id = "5", .name = "Ice Chart", .raw = Json{{"_stalker_cmd", "/media/5.mpg"}}}});
  // OK starts the wait for a link and Back calls it off. The 16 seconds that follow exceed the
  // limit, but a wait that was called off must not report anything. The second press is left to
  // run out and does.
  EXPECT_EQ(window.press("OK Back"), "Watch");
  Clock::advance(16s);
  EXPECT_FALSE(window.sees("Cannot play"));
  window.press("OK");
  Clock::advance(16s);
  EXPECT_TRUE(window.waitFor("Cannot play — the source is not responding."));
  EXPECT_TRUE(player.played.empty());
}

TEST_F(FilmPages, TheAgeGateWaitsForARatingThatIsStillOnItsWay) {
  const Cards cards = imported(MediaKind::vod);
  store.parental().setAgeLimit("anna", 12);
  const QString backend = peers.address() + "/strict";
  // The rating of 16 is above the profile's limit of 12 but comes from the backend. `play()` is
  // called right after opening, so the gate has to wait for the answer instead of letting the film
  // start unrated.
  peers.serve("/strict/tmdb/match", R"({"found": true, "tmdb_id": 1, "cert": "16"})");
  Endpoints::set({.backend = backend});
  detach(openTitle({cards.first().item}));
  Pages::get().top()->findChild<FilmPage*>()->play();
  EXPECT_TRUE(window.waitFor("For ages 16 and up"));
  EXPECT_EQ(window.press("OK"), "Watch");
  EXPECT_TRUE(player.played.empty());
}

TEST_F(FilmPages, ABetterCopyIsTheSameFilmOnAnotherSource) {
  const auto card = [](const QString& id, const QString& name, const QString& year) {
    return Quality::dedupe({{.id = id, .name = name + " (" + year + ") 4K"}}).first();
  };
  // The film is from 2020. The first two candidates fail, one by its name and the other by its
  // year, 1974. The third has the same name and is just one year off, which is close enough.
  const VariantGroup own = Quality::dedupe(versionsNamed({"FHD"})).first();
  store.sources().add(sourceOf(peers.playlist()));
  // Selected explicitly so that the search starts from this source and the playlist is the other
  // one.
  store.sources().select("xtream");
  Cards others{card("1", "Ice Chart Returns", "2020"), card("2", "Ice Chart", "1974")};
  ASSERT_TRUE(wait(CatalogDb::replaceAll("m3u", MediaKind::vod, {}, others)));
  EXPECT_FALSE(wait(findBetterCopy(own.item, own.versions)));

  others << card("3", "Ice Chart", "2021");
  ASSERT_TRUE(wait(CatalogDb::replaceAll("m3u", MediaKind::vod, {}, others)));
  open<FilmPage>(TitleRequest::of(own));
  ASSERT_TRUE(window.waitFor("Better quality on"));
  ASSERT_TRUE(window.choose("Better quality on “Chalet” — watch there →"));
  EXPECT_EQ(store.sources().current()->id, "m3u");
  // Going to the better copy replaces the page; the film's page must not be on the stack twice.
  EXPECT_EQ(Pages::get().names().count("fiche_vod"), 1);
  EXPECT_EQ(Pages::get().top()->property("item").value<MediaItem>().id, "3");
}

TEST_F(FilmPages, StarsAreKeptAndCounted) {
  peers.serve("/backend/ratings", "{}");
  // The server's answer after the vote is what the page shows as the average and the count, while
  // the user's own stars are kept in the profile under the film's name.
  peers.serve("/backend/rating", R"({"avg": 4, "count": 1})");
  open<FilmPage>({{.id = "5", .name = "Nobody Knows This"}});
  ASSERT_TRUE(window.choose("4/5"));
  EXPECT_EQ(store.profileNotes().myRating("Nobody Knows This"), 4);
  EXPECT_TRUE(window.waitFor("4.0/5 · 1 review"));
}

} // namespace
