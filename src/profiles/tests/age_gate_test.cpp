#include "profiles/age_gate.h"
#include "profiles/profiles_pages.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"

namespace {

struct AgeGateTest : testing::Test {
  AgeGateTest() {
    wait(store.init());
    addProfilesPages(Pages::get());
    EXPECT_TRUE(wait(store.profiles().add({.id = "lea", .name = "Lea", .kids = true})));
    window.open("profile_select");
    window.press("OK");
    store.parental().setAgeLimit("lea", 12);
  }

  Store& store = Store::get();
  TestWindow window;
  const MediaItem film{.id = "7", .name = "Night Shift"};
};

TEST_F(AgeGateTest, AnAdultsPinUnlocksThatTitleAlone) {
  ASSERT_TRUE(
      wait(store.profiles().add({.id = "anna", .name = "Anna", .pin = Profile::hashPin("1234")})));
  EXPECT_TRUE(wait(AgeGate::allow(film, "12")));
  EXPECT_TRUE(wait(AgeGate::allow(film, "")));

  auto asked = AgeGate::allow(film, "16");
  ASSERT_TRUE(window.choose("Enter the PIN"));
  window.press("1 2 3 4");
  EXPECT_TRUE(wait(std::move(asked)));
  EXPECT_TRUE(wait(AgeGate::allow(film, "16")));

  const MediaItem series{.kind = MediaKind::series, .id = film.id};
  for (const auto& [title, source] : {std::pair(series, ""), std::pair(film, "other")}) {
    auto ofSameId = AgeGate::allow(title, "16", source);
    ASSERT_TRUE(window.choose("Enter the PIN"));
    window.press("9 9 9 9 Back");
    EXPECT_FALSE(wait(std::move(ofSameId)));
  }
}

TEST_F(AgeGateTest, RefusesWhenNoAdultHasAPin) {
  auto asked = AgeGate::allow(film, "16");
  EXPECT_TRUE(window.sees("No adult has a PIN"));
  window.press("OK");
  EXPECT_FALSE(wait(std::move(asked)));
}

} // namespace
