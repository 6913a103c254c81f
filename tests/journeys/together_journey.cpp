/*
 * Lets the program meet others in the peers' rooms: a second program, OtherDevice, and a RoomGuest
 * that speaks the rooms' messages directly. The guest overhears what is sent, which shows that no
 * password leaves the program, and can also say what a well-behaved program would not. Television
 * starts the program, code reads the room's figures off its screen, and inHub turns them into the
 * steps with which the other device joins. The last tests hand films to a CastReceiver, and check
 * what it was told to load and that it stops.
 */
#include "base/app_log.h"
#include "base/pattern.h"
#include "casting/chromecast.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_refresh.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/other_device.h"
#include "journeys/harness/script.h"
#include "media/quality.h"
#include "peers/cast/cast_receiver.h"
#include "peers/room_guest.h"
#include "player/testing/watching.h"
#include "rooms/party_session.h"
#include "support/testing.h"

namespace {

struct Television : Journey {
  explicit Television(bool kids = false, bool onPortal = false) {
    const Peers::Source provider = onPortal ? peers.portal() : peers.panel();
    moveIn({.sources = {sourceOf(provider)}, .profiles = {profileNamed("Tom", kids)}});
    start();
    EXPECT_TRUE(waitForPage("shell"));
  }
  // Runs while the program is still up, as the Journey beneath is destroyed afterwards. The texts
  // printed are therefore those on the screen when the test ended.
  ~Television() {
    if (testing::Test::HasFailure())
      std::cerr << texts().join(" | ") << '\n' << AppLog::dump(20) << '\n';
  }

  // Starts a refresh if one is due and waits up to two minutes for the films to be in the
  // database. The movie match tests call it before they open a match.
  bool knowsItsFilms() const {
    const Source source = *Store::get().sources().current();
    detach(CatalogRefresh::ifDue(source, MediaKind::vod));
    return waitUntil([&] { return wait(CatalogDb::hasCatalog(source.id, MediaKind::vod)); }, 120s);
  }
  bool playsFilm() {
    detach(openPlayer(requestToPlay(firstCategory(MediaKind::vod).first(), 30)));
    return plays();
  }
  // Opened is enough here: the film may be paused. A test that needs it to move has to check that
  // itself.
  bool plays() const {
    return waitUntil([] { return openedPlayer() && onScreen().isOpened(); }, 90s);
  }
  [[nodiscard]] bool chooseControl(const QString& name) {
    return playStep(*this, "control=" + name);
  }
  [[nodiscard]] bool chooseInHub(const QString& action) {
    Pages::get().push("party");
    return choose(action);
  }
  /// What the receiver was told to play, by the player's menu.
  QString addressSentTo(const CastReceiver& receiver) {
    // The endpoints are shared by the whole program, so they are copied, changed in one place and
    // set again, which keeps the others as they were. This has to happen before the menu starts
    // its search for receivers.
    Endpoints endpoints = Endpoints::get();
    endpoints.castSearch = receiver.searchAddress();
    Endpoints::set(endpoints);
    EXPECT_TRUE(chooseControl("Settings") && choose("Chromecast"));
    EXPECT_TRUE(waitForFocus("Living room TV"));
    press("OK");
    EXPECT_TRUE(waitUntil([&] { return !receiver.loads.empty(); }));
    // A failed expectation above does not end the method, so loads may still be empty here and
    // must not be indexed.
    return receiver.loads.empty() ? QString() : json::text(receiver.loads[0]["media"]["contentId"]);
  }
  /// The room's code, once the screen shows it.
  QString code() const {
    // The pattern spans the whole text, so a clock, a year or a longer number is no code. Exactly
    // eight figures are, such as 12345678.
    static const Pattern figures(uR"(^\d{8}$)");
    QString found;
    EXPECT_TRUE(waitUntil([&] {
      for (const QString& text : texts())
        if (figures.test(text)) found = text;
      return !found.isEmpty();
    }));
    return found;
  }
};

// Steps for the other device's script. Seeing 00000000 tells that the field for the code is there,
// before anything is filled in. Callers append their own steps to the returned list.
QStringList inHub(const QString& action, const QString& code) {
  return {"open=party", "choose=" + action, "see=00000000", "fill=" + code, "choose=OK"};
}

} // namespace

TEST(Together, APartyPausesSeeksChatsAndLosesItsRoom) {
  Television tv;
  OtherDevice anna(tv.peers);
  ASSERT_TRUE(tv.playsFilm());
  ASSERT_TRUE(tv.chooseControl("Settings") && tv.choose("Watch party"));
  const QString code = tv.code();
  tv.picture("party-code");
  tv.press("OK");
  // Joins the same room beside Anna and so hears what the two programs say to each other.
  RoomGuest guest(tv.peers, "wp-" + code);
  onScreen().setPlaying(false); // the clip is short, and the other program may be slow to come

  ASSERT_TRUE(anna.does(inHub("Join a watch party", code)));
  ASSERT_TRUE(waitUntil([&] { return anna.position() >= 25; }, 90s));
  ASSERT_TRUE(waitUntil([&] { return !anna.isPlaying(); })); // by the host's next word
  // Here the guest's key moves the host, and the next K goes the other way.
  ASSERT_TRUE(anna.does({"K"}));
  EXPECT_TRUE(waitUntil([] { return onScreen().isTransportPlaying(); }));
  tv.press("K");
  EXPECT_TRUE(waitUntil([&] { return !anna.isPlaying(); }));
  ASSERT_TRUE(tv.chooseControl("Seek forward"));
  EXPECT_TRUE(guest.hears("\"seek\""));
  // Two programs never report the same instant, so two seconds apart counts as together.
  EXPECT_TRUE(waitUntil([&] { return std::abs(anna.position() - onScreen().position()) < 2; }));

  ASSERT_TRUE(tv.chooseControl("Chat") && tv.choose("Shall we start?"));
  ASSERT_TRUE(anna.does({"control=Chat (1)", "see=Shall we start?", "choose=😮", "choose=Message…",
                         "fill=Look at that sky, and the ship under it"}));
  EXPECT_TRUE(tv.waitFor("Look at that sky") && tv.sees("Anna"));
  ASSERT_TRUE(tv.choose("🍿"));
  tv.picture("party-chat");
  tv.press("Back");
  EXPECT_TRUE(tv.waitForPage("player"));
  // One play from Anna's K and one seek from the host make two. More would mean that a program
  // sends on the commands it has just obeyed. The quotation marks keep longer words such as
  // "playing" out of the count.
  EXPECT_EQ(guest.heard.filter("\"play\"").size() + guest.heard.filter("\"seek\"").size(), 2);
  EXPECT_TRUE(guest.heard.filter(tv.peers.panel().password).isEmpty());

  ASSERT_TRUE(anna.does({"open=", "Down*25", "choose=Watch party", "choose=Leave the party",
                         "choose=Watch party", "see=Enter the code"}));
  // The host's last K paused the film. It has to run again, because the end of the test measures
  // its progress.
  tv.press("K");
  ASSERT_TRUE(tv.chooseControl("Chat") && tv.waitForPage("party_chat"));
  // The chat is open when the room goes, so the program must close that page and keep the player.
  guest.cutRoom();
  EXPECT_TRUE(tv.waitFor("The connection to the watch party was lost."));
  EXPECT_TRUE(tv.waitForPage("player"));
  // Losing the room ends the party but not the film, which must get more than a second further on
  // its own.
  const double reached = onScreen().position();
  EXPECT_TRUE(waitUntil([&] { return onScreen().position() > reached + 1; }));
}

TEST(Together, AMemberFollowsTheHostAndGivesItsLoginToNobody) {
  Television tv(false, true);
  const Source portal = *Store::get().sources().current();
  const auto films = firstCategory(MediaKind::vod);
  RoomGuest host(tv.peers, "wp-12345678");
  // The film is there, but on a server that isn't the portal's.
  const auto start = [&](const QString& title, const QString& id) {
    // The address asks for the member's mac by its mark, and names the peers' own machine by
    // another host name. A member that trusted it would reach a real film and give its login away;
    // the count of "/stolen" at the end shows that nobody went there.
    QString address = tv.peers.serve("/stolen", "film") + "?mac={tavlo:mac}";
    host.say({{"type", "start"},
              {"sid", "host"},
              {"title", title},
              {"url", address.replace("127.0.0.1", "localhost")},
              {"src", StreamLink::tagOf(portal)},
              {"kind", "vod"},
              {"id", id}});
  };
  // The title is checked first, because the film before may still be on screen and opened.
  const auto plays = [](const QString& title) {
    return waitUntil([&] { return openedPlayer() && onScreen().request().title == title; }, 30s) &&
           waitUntil([] { return onScreen().isOpened(); }, 90s);
  };

  detach(PartySession::get().join("12345678"));
  ASSERT_TRUE(host.hears("hello"));
  // Without an id the address is all there is, and it is refused. The later starts carry an id of
  // the portal's own films, and play although their address is the same.
  start("Forged", {});
  EXPECT_TRUE(tv.waitFor("No playable link for this title."));
  start("First", films[0].id);
  ASSERT_TRUE(plays("First"));
  start("Second", films[1].id);
  ASSERT_TRUE(plays("Second"));
  // Close to its end, the film runs out and the player closes by itself. The same start must then
  // open it anew and not pass for a repetition.
  onScreen().seekTo(178);
  ASSERT_TRUE(waitUntil([] { return !openedPlayer(); }));
  start("Second", films[1].id); // once more, from its beginning
  ASSERT_TRUE(plays("Second"));

  // The pointer becomes null when the page is destroyed, so the wait lasts until the player is
  // really gone and not just off the top.
  const QPointer player = Pages::get().find("player");
  tv.press("Back"); // enough for tonight
  ASSERT_TRUE(waitUntil([&] { return player.isNull(); }));
  start("Third", films[2].id);
  // That no player opens can't be waited for. The test waits until the session has received
  // something, and then expects nothing but the shell.
  bool hasHeard = false;
  QObject::connect(&PartySession::get(), &PartySession::received, [&] { hasHeard = true; });
  host.say({{"type", "chat"}, {"text", "Where are you?"}});
  EXPECT_TRUE(waitUntil([&] { return hasHeard; }));
  EXPECT_EQ(Pages::get().names(), QStringList{"shell"});
  EXPECT_EQ(tv.peers.count("/stolen"), 0);
}

TEST(Together, APhoneDrivesTheTelevisionAndSendsItAFilm) {
  Television tv;
  OtherDevice phone(tv.peers);
  ASSERT_TRUE(tv.chooseInHub("Receive (pair this TV)"));
  const QString code = tv.code();
  tv.picture("devices-hub");
  RoomGuest guest(tv.peers, "dev-" + code);

  ASSERT_TRUE(phone.does(inHub("Remote (drive the TV)", code) << "choose=▼"));
  EXPECT_TRUE(tv.waitForFocus("Remote (drive the TV)"));
  // The focus is on Remote, so this ok would open that page if it were obeyed. One ↩ from the
  // phone would then lead back to the hub; reaching the shell shows that the stranger was ignored.
  guest.say({{"type", "key"}, {"k", "ok"}, {"sid", "stranger"}});
  ASSERT_TRUE(phone.does({"choose=↩"}));
  EXPECT_TRUE(tv.waitForPage("shell"));
  ASSERT_TRUE(
      phone.does(inHub("Remote (drive the TV)", "10000001") << "see=Nobody has answered yet"));

  ASSERT_TRUE(phone.does({"open=", "film", "choose=More", "choose=Send to the TV", "see=00000000",
                          "fill=" + code, "choose=OK", "see=Sent to the TV"}));
  ASSERT_TRUE(tv.plays());
  // The television plays with the password in the address, while the room has heard just the mark
  // in its place. The login is thus filled in on the receiving side.
  EXPECT_TRUE(onScreen().request().url.contains(tv.peers.panel().password));
  EXPECT_TRUE(guest.hears("{tavlo:pass}"));
  EXPECT_TRUE(guest.heard.filter(tv.peers.panel().password).isEmpty());
}

TEST(Together, AChildIsPlayedNothingFromOutside) {
  Television tv(true);
  ASSERT_TRUE(tv.chooseInHub("Receive (pair this TV)"));
  RoomGuest(tv.peers, "dev-" + tv.code())
      .say({{"type", "cast"}, {"title", "Bunnies"}, {"url", tv.peers.filmUrl()}});
  EXPECT_TRUE(tv.waitFor("A kids profile does not play"));
  EXPECT_FALSE(openedPlayer() || tv.sees("Join a watch party"));
}

TEST(Together, TheFirstFilmThatBothLikeIsTheMatch) {
  Television tv;
  OtherDevice anna(tv.peers);
  ASSERT_TRUE(anna.does({"wait=0"}));
  ASSERT_TRUE(tv.knowsItsFilms());
  ASSERT_TRUE(tv.chooseInHub("Movie match — start"));
  const QString code = tv.code();
  tv.picture("match-code");
  // Anna passes the first film and likes the second. The television then likes the first, which is
  // no match, and the second, which is. This works only if both see the films in the same order.
  ASSERT_TRUE(anna.does(inHub("Movie match — join", code)
                        << "see=1 / 20" << "choose=Pass" << "choose=Like" << "see=3 / 20"));

  ASSERT_TRUE(tv.waitForFocus("Like"));
  tv.picture("match-vote");
  tv.press("OK");
  EXPECT_TRUE(tv.waitFor("2 / 20"));
  tv.press("OK");
  EXPECT_TRUE(tv.waitForFocus("View details"));
  EXPECT_TRUE(anna.does({"see=It's a match!"}));
  tv.picture("match-found");
  tv.press("OK");
  EXPECT_TRUE(tv.waitForPage("fiche_vod"));
}

TEST(Together, AMatchWithAnotherProvidersCustomerOpensTheFilmOfThatName) {
  Television tv;
  ASSERT_TRUE(tv.knowsItsFilms());
  const auto films = firstCategory(MediaKind::vod);
  const std::string id = films[0].id.toStdString();
  RoomGuest host(tv.peers, "match-12345678");
  Pages::get().push("match", {{"code", "12345678"}});
  ASSERT_TRUE(host.hears("hello"));
  // The poster has the id of the first film but the name of the second, as ids of another provider
  // mean nothing here. Opening by id would show the wrong film.
  const Json poster{{"id", id}, {"n", films[1].name.toStdString()}, {"c", ""}};
  host.say({{"type", "deck"}, {"items", Json::array({poster})}});
  host.say({{"type", "like"}, {"id", id}});
  ASSERT_TRUE(tv.waitForFocus("Like"));
  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("View details"));
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("fiche_vod"));
  const auto opened = Pages::get().top()->property("item").value<MediaItem>();
  EXPECT_EQ(Quality::cleanTitle(opened.name), Quality::cleanTitle(films[1].name));
}

TEST(Together, AFilmGoesToAChromecastAndIsStopped) {
  Television tv;
  CastReceiver receiver;
  ASSERT_TRUE(tv.playsFilm());
  const QString address = onScreen().request().url;
  EXPECT_EQ(tv.addressSentTo(receiver), address);
  EXPECT_FALSE(onScreen().wantsPlaying());
  tv.picture("cast-running");

  // While a cast is running, the same entry of the menu ends it.
  ASSERT_TRUE(tv.chooseControl("Settings") && tv.choose("Chromecast"));
  EXPECT_TRUE(waitUntil([&] { return !receiver.runsApp(); }));
  EXPECT_EQ(receiver.complaints.join(", "), "");
}

TEST(Together, AChildsCastEndsWithTheProgram) {
  Television tv(true);
  CastReceiver receiver;
  detach(openPlayer(requestToPlay(shownFilm(), 30)));
  ASSERT_TRUE(tv.plays());
  tv.addressSentTo(receiver);
  // The player stops wanting to play once the receiver has taken over, so the program is closed
  // with a cast under way.
  ASSERT_TRUE(waitUntil([] { return !onScreen().wantsPlaying(); }));
  EXPECT_TRUE(tv.close());
  EXPECT_FALSE(receiver.runsApp());
}

TEST(Together, AChromecastGetsALinkOfAPortalThatNobodyHasUsed) {
  Television tv(false, true);
  CastReceiver receiver;
  ASSERT_TRUE(tv.playsFilm());
  const QString path = QUrl(tv.addressSentTo(receiver)).path();
  EXPECT_TRUE(path.startsWith("/play/")) << path;
  // The link handed over has not been requested by anyone, the television's own player included. A
  // link that works once would otherwise be spent before the receiver came to it.
  EXPECT_EQ(tv.peers.count(path), 0);
}
