/*
 * Checks the helpers that choose artwork: addresses and initials of channels, built-in avatars,
 * and the lookups of title logos. The channel cases are plain calls on fixed inputs. The logo
 * cases run against a local backend that counts requests and can be told to stay silent or fail,
 * so the order and number of requests show what `LogoArt` decided. Their clock is frozen, and the
 * focus timer moves only when a test advances it.
 */
#include "artwork/avatars.h"
#include "artwork/channel_logos.h"
#include "artwork/logo_art.h"
#include "base/endpoints.h"
#include "metadata/tmdb.h"
#include "peers/peers.h"
#include "support/testing.h"
#include "ui/pictures/pictures.h"
#include "ui/theme/palette.h"

#include <map>

using testing::ElementsAre;

TEST(ChannelLogos, guessesTheAddressFromCountryAndName) {
  // This must come before the host is set: the tag is known here, and only the missing host makes
  // the result empty.
  EXPECT_EQ(ChannelLogos::guess("FR: TF1 HD"), "");
  Endpoints::set({.logos = "http://logos.test"});
  // The tag gives both the folder and the suffix, "HD" is dropped, "&" becomes "and", "+" becomes
  // "plus", and accents go. The last name has no tag and so no guess.
  const std::pair<QString, QString> cases[] = {
      {"UK| BBC One HD", "united-kingdom/bbc-one-uk.png"},
      {"FR: M6 Boutique & Co+", "france/m6-boutique-and-co-plus-fr.png"},
      {"FR: Chérie 25", "france/cherie-25-fr.png"},
      {"BBC One", ""}};
  for (const auto& [name, file] : cases)
    EXPECT_EQ(
        ChannelLogos::guess(name).remove("http://logos.test/gh/tv-logo/tv-logos@main/countries/"),
        file);
}

TEST(ChannelLogos, giveUpOnlyWhatAServerRefuses) {
  const QString away = "http://panel.test/away.png", gone = "http://panel.test/gone.png";
  ChannelLogos::noteFailed(away, true);
  ChannelLogos::noteFailed(gone, false);
  // "One" has no country tag, so no guess can step in, and the result depends on the cover alone.
  EXPECT_EQ(ChannelLogos::candidate("One", away), away);
  EXPECT_EQ(ChannelLogos::candidate("One", gone), "");
}

TEST(ChannelLogos, makesInitials) {
  // A single word gives its first three letters, several words give their first letters, and a
  // number after a word stays whole, as in "F24".
  const std::pair<QString, QString> cases[] = {{"Canal+ Sport", "CS"}, {"FR: TF1 HD", "TF1"},
                                               {"EUROSPORT", "EUR"},   {"France 24", "F24"},
                                               {"13ème Rue", "1R"},    {"- / -", ""}};
  for (const auto& [name, initials] : cases) EXPECT_EQ(ChannelLogos::initials(name), initials);
}

TEST(Avatars, allThatShipAreDrawnWithoutTheNetwork) {
  Endpoints::set({.site = "http://site.test"});
  const auto& all = ProfileAvatarChoice::builtIn();
  EXPECT_EQ(all.first().address(), "http://site.test/avatars/tavlo-v1-milo.png");
  for (const auto& choice : all) {
    const PictureKey key{Avatars::picture(choice.address()), 32};
    // The id and the full address must lead to the same picture, since a profile may hold either.
    EXPECT_EQ(Avatars::picture(choice.id), key.address);
    wait(Pictures::get().warm(key));
    EXPECT_EQ(Pictures::get().want(key)->image.size(), QSize(32, 32)) << choice.id;
  }
}

class LogoLookups : public testing::Test {
protected:
  LogoLookups() {
    Clock::freeze();
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
  }

  /// Its title is the `id`-th of "Aa", "Aaa", …
  static MediaItem film(int id) {
    // The name is "A" and then `id` times "a", so film 3 is "Aaaa" and each id has a title of its
    // own.
    return {.id = QString::number(id), .name = u'A' + QString(id, u'a')};
  }
  // The closing "&" ends the title. Without it the request for film 1, "Aa", would also match that
  // for film 2, "Aaa".
  static QString requestFor(int id) { return "title=" + film(id).name + u'&'; }
  bool getsAsked(int id, int times = 1) {
    return waitUntil([&] { return peers.count(requestFor(id)) == times; });
  }

  Peers peers{{.size = {.films = 1, .series = 1}}};
};

TEST_F(LogoLookups, runTwoAtATimeNewestFirstAndForgetWhatOverflows) {
  for (int id = 1; id <= 27; ++id) {
    peers.setFault(requestFor(id), {.silent = true});
    LogoArt::prefetch(film(id), false);
  }
  // Films 1 and 2 take both places and hold them, as their requests stay silent. The other 25
  // compete for 24 waiting places, so film 3, the oldest of them, is dropped.
  ASSERT_TRUE(getsAsked(1) && getsAsked(2));
  peers.clearFault(requestFor(1));
  ASSERT_TRUE(getsAsked(27));
  // Film 4 is still in `_asked`, so this adds nothing. Film 3 was forgotten when it fell out, so
  // it queues again, now as the newest, and goes ahead of 26.
  LogoArt::prefetch(film(4), false); // still waits
  LogoArt::prefetch(film(3), false); // fell out of the queue
  peers.clearFault(requestFor(2));
  ASSERT_TRUE(getsAsked(3));
  peers.clearFault(requestFor(3));
  ASSERT_TRUE(getsAsked(26));
  // Films 1, 2, 27, 3 and 26, once each.
  EXPECT_EQ(peers.count(), 5);
}

TEST_F(LogoLookups, waitWhileTheFocusTravelsAndSkipTheCardsThatItLeftFarBehind) {
  for (int id = 1; id <= 60; ++id) {
    LogoArt::focused(film(id));
    LogoArt::prefetch(film(id), false);
  }
  Clock::advance(300ms);
  // Each focus comes before its card, so all 60 cards are put off and only 37 to 60 are left when
  // the timer ends.
  ASSERT_TRUE(getsAsked(40));
  EXPECT_EQ(peers.count(requestFor(1)), 0);
}

TEST_F(LogoLookups, areTriedAgainAfterAFailure) {
  peers.setFault(requestFor(1), {.status = 503, .times = 1});
  // Calls made while a lookup runs are swallowed by `_asked`. Only the first one after the 503
  // asks again, which makes two requests however often this polls.
  EXPECT_TRUE(waitUntil([] {
    LogoArt::prefetch(film(1), false);
    return Tmdb::known(film(1)).has_value();
  }));
  EXPECT_EQ(peers.count(), 2);
}

TEST_F(LogoLookups, warmOnlyTheTitleOnWhichTheFocusRestsAndNoneInTheLightMode) {
  C::applyMode(true);
  LogoArt::prefetch(film(3), true);
  C::applyMode(false);

  const QString work = peers.household().films.first().work;
  LogoArt::focused(film(1));
  // One millisecond short of the rest, so film 1 is never looked up, and the next focus starts a
  // new 300 ms.
  Clock::advance(299ms);
  LogoArt::focused({.id = "2", .name = work});
  Clock::advance(300ms);
  EXPECT_TRUE(waitUntil([&] { return LogoArt::isWarm(peers.pictureUrl("title", work)); }));
  // Neither film 3, whose card was built in the light mode, nor film 1 may add a request.
  EXPECT_EQ(peers.count("/tmdb/"), 1);
}
