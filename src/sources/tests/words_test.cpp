#include "sources/human_error.h"
#include "sources/source_input.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

namespace {

TEST(SourceInput, AddsASchemeToBareHostsAndMendsATornOne) {
  const std::pair<QString, QString> cases[] = {
      {" tv.example:8080/c ", "http://tv.example:8080/c"},
      {"https://tv.example", "https://tv.example"},
      {"my server/x", "my server/x"},
      {"http//tv.example/c", "http://tv.example/c"},
      {"https:/tv.example:8080", "https://tv.example:8080"},
      {"http://https://tv.example/a//b", "https://tv.example/a//b"},
      {"https.example/c", "http://https.example/c"},
  };
  for (const auto& [typed, address] : cases) EXPECT_EQ(SourceInput::withScheme(typed), address);
}

TEST(SourceInput, SplitsAProvidersLink) {
  using Link = SourceInput::XtreamLink;
  const std::pair<QString, std::optional<Link>> cases[] = {
      {"tv.example:8080/get.php?username=ann&password=a%26b+c%2B&type=m3u",
       Link{"http://tv.example:8080", "ann", "a&b c+"}},
      {"https://tv.example:443/iptv//Player_API.PHP?USERNAME=x&Username=%20ann&password=p=q",
       Link{"https://tv.example/iptv", "ann", "p=q"}},
      {"http://tv.example/get.php?username=ann", std::nullopt},
      {"http://tv.example/get.php", std::nullopt},
      {"?username=ann&password=p", std::nullopt},
  };
  for (const auto& [text, link] : cases) EXPECT_EQ(SourceInput::splitXtream(text), link) << text;
}

TEST(SourceInput, NamesASourceWithoutItsLogin) {
  const std::pair<QString, QString> cases[] = {
      {"https://tv.example/get.php?username=ann&password=secret", "tv.example/get.php"},
      {"http://ann:secret@tv.example:81/list.m3u", "tv.example:81/list.m3u"},
      {"http://tv.example/playlist/ann/secret/m3u_plus", "tv.example"},
      {"tv.example/c/", "tv.example/c/"},
      {"http//tv.example/c", "tv.example/c"},
  };
  for (const auto& [typed, name] : cases) EXPECT_EQ(SourceInput::defaultName(typed), name);
}

TEST(HumanError, NamesTheCause) {
  I18n::setLang(AppLang::en);
  const std::pair<Failure, QString> cases[] = {
      {Failure::ofStatus(401), "The source refused access"},
      {Failure::ofStatus(429), "Your source limits"},
      {Failure::ofStatus(503), "The source has a technical problem"},
      {Failure(Failure::Storage, "not found"), "Could not write to the disk"},
      {Failure(Failure::Other, "Not Found: Timed Out"), "The source is taking too long"},
      {Failure(Failure::Other, QString(121, u'x')),
       "Something went wrong (" + QString(120, u'x') + "…)"},
      {Failure(Failure::Other, "odd http://h/live/ann/secret/1.ts"), "Something went wrong (odd"},
  };
  for (const auto& [failure, beginning] : cases) {
    EXPECT_TRUE(humanError(failure).startsWith(beginning)) << humanError(failure);
    EXPECT_FALSE(humanError(failure).contains("secret"));
  }
}

} // namespace
