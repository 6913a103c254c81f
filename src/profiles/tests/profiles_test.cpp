#include "base/files.h"
#include "profiles/kids_curfew.h"
#include "profiles/profile_editor.h"
#include "profiles/profiles_pages.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"

#include <QDir>
#include <QTest>

namespace {

struct Profiles : testing::Test {
  Profiles() {
    wait(store.init());
    addProfilesPages(Pages::get());
  }

  void add(const QString& name, const QString& pin = {}, bool kids = false) {
    ASSERT_TRUE(
        wait(profiles.add({.id = name, .name = name, .kids = kids, .pin = Profile::hashPin(pin)})));
  }
  static QString top() { return Pages::get().top()->name(); }
  static bool isBackAtThePicker() {
    return waitUntil([] { return top() == u"profile_select"; });
  }

  Store& store = Store::get();
  ProfileList& profiles = store.profiles();
  TestWindow window;
};

TEST_F(Profiles, APinOfAnyLengthCanBeGivenWithoutDigitKeys) {
  add("Marco", "55888");
  window.open("profile_select");
  window.press("OK OK OK Down OK OK");
  EXPECT_EQ(profiles.current(), nullptr);
  window.press("OK");
  EXPECT_EQ(profiles.currentId(), "Marco");
}

TEST_F(Profiles, TheFirstProfileIsMadeOnThePicker) {
  window.open("profile_select");
  window.press("OK");
  ASSERT_TRUE(window.choose("Save"));
  EXPECT_TRUE(window.sees("Give this profile a name."));

  ASSERT_TRUE(window.goTo("Name"));
  window.fill(" Theo ");
  ASSERT_TRUE(window.choose("Kids profile"));
  ASSERT_TRUE(window.choose("PIN"));
  window.press("1 2 3 OK");
  EXPECT_TRUE(window.sees("must contain"));
  window.press("1 2 3 4 OK 1 2 3 5 OK");
  EXPECT_TRUE(window.sees("isn't the same"));
  window.press("1 2 3 4");
  ASSERT_TRUE(window.choose("Save"));
  ASSERT_TRUE(isBackAtThePicker());

  const Profile theo = profiles.all().value(0);
  EXPECT_EQ(theo.name, "Theo");
  EXPECT_TRUE(theo.kids);
  EXPECT_TRUE(theo.verifyPin("1234"));
  EXPECT_TRUE(window.waitForFocus("Theo"));
}

TEST_F(Profiles, ManagingTakesAnAdultsPinWhichOpensAllButOtherAdults) {
  add("Elise", "1111");
  add("Marco", "2222");
  add("Theo", "3333", true);
  add("Leo", "4444");
  store.parental().setAgeLimit("Leo", 14);
  window.open("profile_select");
  ASSERT_TRUE(window.choose("Manage profiles"));
  window.press("3 3 3 3 OK");
  EXPECT_TRUE(window.sees("Wrong PIN."));
  window.press("1 1 1 1");

  ASSERT_TRUE(window.choose("Marco"));
  window.press("1 1 1 1");
  EXPECT_EQ(top(), "pin_entry");
  window.press("Back");

  ASSERT_TRUE(window.choose("Leo") && window.sees("Edit profile"));
  window.press("Back");
  ASSERT_TRUE(window.choose("Theo"));
  ASSERT_TRUE(window.choose("Delete"));
  window.press("Right OK");
  ASSERT_TRUE(isBackAtThePicker());
  EXPECT_EQ(profiles.byId("Theo"), nullptr);
  window.press("Back");
  EXPECT_TRUE(window.sees("Who's watching?"));
}

TEST_F(Profiles, TheOkAfterAPinsLastDigitGoesNowhere) {
  add("Elise", "1111");
  Clock::freeze();
  window.open("profile_select");
  ASSERT_TRUE(window.choose("Manage profiles"));
  window.press("1 1 1 1");
  Clock::advance(1s);
  const QString reached = window.focused();
  EXPECT_EQ(window.press("OK"), reached);
  EXPECT_EQ(top(), "profile_select");
  EXPECT_FALSE(window.sees("Who's watching?"));
  ASSERT_TRUE(window.choose("Elise"));
  EXPECT_EQ(top(), "profile_editor");
}

TEST_F(Profiles, TheMouseHasAWayOutOfThePin) {
  add("Elise", "1111");
  window.open("profile_select");
  window.press("OK");
  ASSERT_EQ(top(), "pin_entry");
  ASSERT_TRUE(waitUntil([] { return Pages::get().top()->presence() >= 1; }));
  QTest::mouseClick(&window.window(), Qt::LeftButton, {}, {74, 66}); // no key leads to that arrow
  EXPECT_EQ(top(), "profile_select");
}

TEST_F(Profiles, BackInTheEditorAsksAboutChanges) {
  add("Elise");
  window.open("profile_select");
  const auto editAndGoBack = [this] {
    detach(editProfile(*profiles.byId("Elise")));
    window.frame();
    ASSERT_TRUE(window.choose("Kids profile"));
    window.press("Back");
  };
  detach(editProfile(*profiles.byId("Elise")));
  window.frame();
  window.press("Back");
  ASSERT_EQ(top(), "profile_select");

  editAndGoBack();
  EXPECT_EQ(window.press("Back"), "Kids profile");
  window.press("Back");
  ASSERT_TRUE(window.choose("Leave without saving") && isBackAtThePicker());
  EXPECT_FALSE(profiles.byId("Elise")->kids);

  editAndGoBack();
  Profile elsewhere = *profiles.byId("Elise");
  elsewhere.pin = Profile::hashPin("1234");
  ASSERT_TRUE(wait(profiles.update(elsewhere)));
  window.press("OK");
  ASSERT_TRUE(isBackAtThePicker());
  EXPECT_TRUE(profiles.byId("Elise")->kids);
  EXPECT_EQ(profiles.byId("Elise")->pin, elsewhere.pin)
      << "which another device has given meanwhile";
}

TEST_F(Profiles, ARejectedSaveSaysSoAndKeepsTheForm) {
  window.open("profile_select");
  window.press("OK");
  window.fill("Noor");
  ASSERT_TRUE(wait(store.flush()));
  QDir().mkpath(Paths::data("shared_preferences.json.tmp"));
  ASSERT_TRUE(window.choose("Save"));
  EXPECT_TRUE(window.waitFor("couldn't be saved"));
  EXPECT_TRUE(window.sees("Noor"));
  EXPECT_TRUE(profiles.all().isEmpty());
}

TEST_F(Profiles, OnlyMinutesThatAChildMayWatchAreCounted) {
  add("Theo", {}, true);
  Clock::freeze();
  Clock::set({{2024, 3, 5}, {15, 0}});
  store.settings().set("kids_daily_minutes", 30);
  const KidsCurfewGate gate;
  Clock::advance(5min);
  profiles.select("Theo");
  settle();
  Clock::advance(29min);
  EXPECT_FALSE(KidsCurfewGate::isBlocked());
  Clock::advance(10min);
  EXPECT_EQ(store.screenTime().minutesToday(), 30);
  window.open("curfew");
  EXPECT_TRUE(window.sees("Your 30 minutes"));
}

} // namespace
