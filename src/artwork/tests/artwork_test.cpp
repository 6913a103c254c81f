#include "artwork/avatars.h"
#include "artwork/channel_logos.h"
#include "artwork/hooks.h"
#include "artwork/logo_art.h"
#include "base/endpoints.h"
#include "support/testing.h"
#include "ui/pictures/pictures.h"
#include "ui/theme/palette.h"

#include <map>

using testing::ElementsAre;

TEST(ChannelLogos, guessesTheAddressFromCountryAndName) {
  EXPECT_EQ(ChannelLogos::guess("FR: TF1 HD"), "");
  Endpoints::set({.logos = "http://logos.test"});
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

TEST(ChannelLogos, makesInitials) {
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
    EXPECT_EQ(Avatars::picture(choice.id), key.address);
    wait(Pictures::get().warm(key));
    EXPECT_EQ(Pictures::get().want(key)->image.size(), QSize(32, 32)) << choice.id;
  }
}

class LogoLookups : public testing::Test {
protected:
  LogoLookups() {
    Clock::freeze();
    artworkHooks::logoOf = [this](const MediaItem& item) {
      asked.push_back(item.id.toInt());
      return asTask(answers[asked.back()] = {});
    };
  }
  ~LogoLookups() override {
    for (size_t next = 0; next < asked.size(); ++next) answer(asked[next], QString());
  }

  static MediaItem film(int id) { return {.id = QString::number(id)}; }
  void answer(int id, Result<QString> address) {
    answers.at(id).resolve(std::move(address));
    settle();
  }

  std::vector<int> asked;
  std::map<int, Pending<Result<QString>>> answers;
};

TEST_F(LogoLookups, runTwoAtATimeNewestFirstAndForgetWhatOverflows) {
  for (int id = 1; id <= 27; ++id) LogoArt::prefetch(film(id), false);
  LogoArt::prefetch(film(4), false); // still waits
  answer(1, QString());
  LogoArt::prefetch(film(1), false); // answered
  LogoArt::prefetch(film(3), false); // fell out of the queue
  answer(2, QString());
  answer(3, QString());
  EXPECT_THAT(asked, ElementsAre(1, 2, 27, 3, 26));
}

TEST_F(LogoLookups, areTriedAgainAfterAFailureOrATimeOut) {
  LogoArt::prefetch(film(1), false);
  LogoArt::prefetch(film(2), false);
  answer(1, Failure(Failure::Server));
  Clock::advance(15s);
  answer(2, QString());
  LogoArt::prefetch(film(1), false);
  LogoArt::prefetch(film(2), false);
  EXPECT_THAT(asked, ElementsAre(1, 2, 1, 2));
}

TEST_F(LogoLookups, warmOnlyTheTitleOnWhichTheFocusRestsAndNoneInTheLightMode) {
  LogoArt::focused(film(1));
  Clock::advance(299ms);
  LogoArt::focused(film(2));
  Clock::advance(300ms);
  answer(2, u"qrc:/assets/branding/mark.svg"_qs);
  EXPECT_TRUE(LogoArt::isWarm("qrc:/assets/branding/mark.svg"));

  C::applyMode(true);
  LogoArt::prefetch(film(3), true);
  EXPECT_THAT(asked, ElementsAre(2));
}
