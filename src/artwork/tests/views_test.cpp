/*
 * Drives the channel logo and the avatar picker in a real test window. The logo test serves both
 * pictures from a local host whose replies are held back until the test resolves them, so each
 * stage can be seen by itself. The picker test walks with keys and reads the outcome from a
 * property of the page.
 */
#include "base/endpoints.h"
#include "base/http_server.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"

TEST(ChannelLogo, triesEachAddressOnceAndEndsWithTheMonogram) {
  QStringList asked;
  Pending<ServedReply> ofOwn, ofGuessed;
  HttpServer host([&](HttpCall& call) {
    asked << call.request().path().section('/', -1);
    // The first request waits for `ofOwn` and later ones for `ofGuessed`, so the order of requests
    // decides which reply they get.
    return asTask(asked.size() == 1 ? ofOwn : ofGuessed);
  });
  ASSERT_TRUE(host.listen());
  Endpoints::set({.logos = host.address()});

  TestWindow window;
  const auto view = uR"(import Tavlo.Artwork
    Page { ChannelLogo { width: 60; height: 40; name: "FR: Canal+ Sport"; cover: "%1/own.png" } })"_qs
                        .arg(host.address());
  const auto* logo = window.openQml(view)->childItems().last();
  ofOwn.resolve(ServedReply::empty(404));
  ASSERT_TRUE(window.waitFor("CS")) << "before the public repository has answered";
  ofGuessed.resolve(ServedReply::empty(404));
  ASSERT_TRUE(waitUntil([&] { return logo->property("failed").toBool(); }));
  EXPECT_EQ(asked.join(' '), "own.png canal-plus-sport-fr.png");

  const auto* again = window.openQml(view);
  // Read without waiting: both addresses were refused with 404 above, so no candidate is left for
  // the new view.
  EXPECT_TRUE(again->childItems().last()->property("failed").toBool()) << "without a request";
}

TEST(ProfileAvatarPicker, isEnteredAtTheSelectedAvatarAndAnswersAnAddress) {
  TestWindow window;
  const auto* page = window.openQml(R"(import Tavlo.Artwork
    Page {
      property alias selected: picker.selected
      TFocus { label: "Name"; width: 50; height: 50 }
      ProfileAvatarPicker {
        id: picker; y: 100; compact: true; selected: "rio"
        onChosen: address => selected = address
      } })");
  // The first Down enters at "Rio", the selected avatar, the second moves on to "Poppy", and OK
  // chooses it.
  EXPECT_EQ(window.walk("Down Down OK"), "Rio > Poppy > Poppy");
  EXPECT_EQ(page->property("selected").toString(), "/avatars/tavlo-v1-poppy.png");
}
