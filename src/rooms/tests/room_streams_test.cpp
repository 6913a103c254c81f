#include "base/endpoints.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "peers/room_guest.h"
#include "playback/testing/player_stand_in.h"
#include "profiles/profiles_pages.h"
#include "rooms/party_session.h"
#include "rooms/room_streams.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/pages/dialogs.h"
#include "ui/testing/test_window.h"

namespace {

/// A profile up to 12, beside an adult's with a PIN. Every film is for ages 16 and up.
struct SentTitles : testing::Test {
  SentTitles() {
    wait(store.init());
    addProfilesPages(Pages::get());
    window.openQml("Page {}");
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
    peers.serve("/backend/tmdb/match", R"({"found": true, "tmdb_id": 1, "cert": "16"})");
    store.sources().add(own);
    EXPECT_TRUE(wait(CatalogImport::get().run(own, MediaKind::vod)).succeeded());
    EXPECT_TRUE(wait(store.profiles().add({.id = "anna", .pin = Profile::hashPin("1234")})));
    EXPECT_TRUE(wait(store.profiles().add({.id = "tom"})));
    store.profiles().select("tom");
    store.parental().setAgeLimit("tom", 12);
    films = *wait(CatalogDb::page(own.id, MediaKind::vod, Audience::current(), {}));
  }

  /// The first one that the profile is shown, or isn't.
  MediaItem first(MediaKind kind, bool isShown) const {
    const auto all = *wait(Catalog(own).streams(kind, Audience::unrestricted()));
    const auto shown = *wait(Catalog(own).streams(kind, Audience::current()));
    return *std::ranges::find_if(
        all, [&](const MediaItem& one) { return shown.contains(one) == isShown; });
  }
  Room::Stream sent(const MediaItem& title) const {
    auto stream = *streamForRoom(wait(Catalog(own).playUrl(title)), title, own.id);
    stream.title = stream.item.name = title.name;
    return stream;
  }
  static QCoro::Task<> play(Room::Stream stream) {
    return playFromRoom(stream, "Its source is missing", [] { return true; });
  }
  void enterPin() {
    ASSERT_TRUE(window.waitFor("For ages 16 and up"));
    ASSERT_TRUE(window.choose("Enter the PIN"));
    window.press("1 2 3 4 OK");
  }

  Store& store = Store::get();
  Peers peers;
  const Source own = sourceOf(peers.panel());
  Cards films;
  TestWindow window;
  PlayerStandIn player;
};

TEST_F(SentTitles, WaitForAnAdultsPinWhereTheProfileHasAnAgeLimit) {
  const Room::Stream film = sent(films[0].item);
  auto playing = play(film);
  enterPin();
  wait(std::move(playing));
  wait(play(film));
  EXPECT_EQ(player.played.size(), 2) << "the PIN holds for the title";
}

TEST_F(SentTitles, AreJudgedByWhatOurOwnSourceHas) {
  Room::Stream mislabelled = sent(films[0].item), nameless = mislabelled, foreign = mislabelled;
  mislabelled.link = sent(films[1].item).link;
  nameless.item = {};
  foreign.link.tag = "other";
  const std::pair<Room::Stream, QString> cases[]{
      {nameless, "can't play this title"},
      {foreign, "Its source is missing"},
      {sent(first(MediaKind::vod, false)), "can't play this title"},
      {sent(first(MediaKind::live, false)), "can't play this title"}};
  for (const auto& [stream, refusal] : cases) {
    hideToast();
    wait(play(stream));
    EXPECT_TRUE(player.played.empty() && window.sees(refusal)) << stream.title;
  }

  wait(play(sent(first(MediaKind::live, true))));
  auto playing = play(mislabelled);
  enterPin();
  wait(std::move(playing));
  ASSERT_EQ(player.played.size(), 2);
  EXPECT_EQ(player.played[1].url, wait(Catalog(own).playUrl(films[0].item)));
}

TEST_F(SentTitles, AreTheHostsVersionsFromTheirOwnSource) {
  const Source other = sourceOf(peers.playlist());
  store.sources().add(other);
  const auto film =
      std::ranges::find_if(films, [](const auto& card) { return card.versions.size() > 1; });
  Room::Stream version = sent(film->item);
  version.link = sent(film->versions.last()).link;
  store.sources().select(other.id);
  auto playing = play(version);
  enterPin();
  wait(std::move(playing));
  ASSERT_EQ(player.played.size(), 1);
  EXPECT_EQ(player.played[0].url, wait(Catalog(own).playUrl(film->versions.last())));

  const Room::Stream channel = sent(first(MediaKind::live, true));
  store.sources().select(other.id);
  wait(play(channel));
  ASSERT_EQ(player.played.size(), 2);
  EXPECT_TRUE(player.played[1].isLive());
}

TEST_F(SentTitles, AreAskedForOnceInAPartyAndForgottenWhenItsHostGoesOn) {
  RoomGuest host(peers, "wp-12345678");
  const auto start = [&](const VariantGroup& film) {
    Json message = Room::write(Room::Start{sent(film.item)});
    message["sid"] = "host";
    host.say(message);
  };
  detach(PartySession::get().join("12345678"));
  ASSERT_TRUE(host.hears("hello"));
  start(films[0]);
  ASSERT_TRUE(window.waitFor("For ages 16 and up"));
  window.press("Back");
  start(films[0]); // for the next guest
  for (const VariantGroup& film : {films[1], films[2]}) {
    start(film);
    ASSERT_TRUE(window.waitFor(u"“%1” is above"_qs.arg(film.item.cardTitle())));
  }
  enterPin();
  ASSERT_TRUE(waitUntil([&] { return player.played.size() == 1; }));
  EXPECT_EQ(Pages::get().names(), QStringList{"page"}) << "no earlier question is left";
  PartySession::get().leave();
}

} // namespace
