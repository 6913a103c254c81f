/*
 * Checks reminders from storage to playback: when one counts as due, what the toggle stores, and
 * how ReminderWatcher asks and acts on the answer. The fixture freezes the clock, so time moves
 * only when a test sets or advances it, and rings() itself costs 30 seconds. The reminders set by
 * the fixture start at 20:00, and the tests place the clock around that hour. A reminder leaves
 * the due list once it is offered, which is how the tests tell asked from waiting.
 */
#include "guide/reminders/reminder_watcher.h"
#include "guide/tests/fixture.h"
#include "ui/testing/test_window.h"

namespace {

const QString key = "tavlo_program_reminders_v1";

struct Reminders : GuideTest {
  Reminders() {
    window.openQml("Page {}");
    Clock::freeze();
  }
  // This toggles: a second call for the same channel removes the reminder, as the start time is
  // the same.
  void remind(const MediaItem& channel, const QString& title = "The film") {
    wait(toggleProgramReminder(channel, {.title = title, .start = march(20)}));
  }
  /// Lets the watcher look once, and tells whether it asks.
  bool rings() {
    Clock::advance(30s);
    window.frame();
    return Pages::get().find("confirm");
  }
  void addChild() {
    ASSERT_TRUE(wait(store.profiles().add({.id = "leo", .name = "Leo", .kids = true})));
  }
  static qsizetype due() { return ProgramReminders::instance().due(Clock::now()).size(); }

  TestWindow window;
  const Source panel = add(peers.panel());
  const int kidsChannel = 48;
};

} // namespace

TEST_F(Reminders, AreDueAroundTheirStartAndDroppedAtALaterStart) {
  Preferences preferences;
  const MediaItem one{.kind = MediaKind::live, .id = "1", .name = "One"};
  const qint64 start = march(20).toMSecsSinceEpoch();
  const Json stored{{"src", "s"}, {"ch", one.toStored()}, {"title", "T"}, {"start", start}};
  // The first entry lacks a source and a title. It must be skipped without harming its neighbour,
  // and it is gone from the stored list afterwards.
  preferences.setJson(key, Json::array({{{"ch", 1}, {"start", start}}, stored}));

  ProgramReminders reminders(preferences);
  EXPECT_TRUE(reminders.has("s", "1", march(20).addSecs(30)));
  EXPECT_FALSE(reminders.has("other", "1", march(20)));
  // Due runs from 60 seconds before the start up to, but not including, 900 seconds after it.
  for (const auto& [seconds, due] : {std::pair{-61, 0}, {-60, 1}, {899, 1}, {900, 0}})
    EXPECT_EQ(reminders.due(march(20).addSecs(seconds)).size(), due) << seconds;

  EXPECT_FALSE(wait(reminders.add({"s", one, "T", march(20)})));
  EXPECT_EQ(preferences.json(key), Json::array({stored}));
  Clock::set(march(20, 15));
  // At 20:15 the 900 seconds are over. Constructing the object is enough to drop the reminder, and
  // with the last one the key goes too.
  const ProgramReminders nextRun(preferences);
  EXPECT_FALSE(preferences.contains(key));
}

TEST_F(Reminders, TheToggleSaysWhatWillHappenAndStoresNoLogin) {
  MediaItem withLogin = channel(0);
  // The logo's address carries a login in its path, which must not end up in the preferences with
  // the channel.
  withLogin.cover = "http://host/" + Login::of(Account::Good).inPath() + "/logo.png";
  remind(withLogin);
  EXPECT_TRUE(window.waitFor("if Tavlo is open"));
  EXPECT_FALSE(store.preferences().text(key)->contains(panel.pass));

  remind(withLogin);
  EXPECT_TRUE(window.waitFor("Reminder removed."));
  EXPECT_FALSE(store.preferences().contains(key));
}

TEST_F(Reminders, AreOfferedOnceEachAndLeadToTheirOwnSource) {
  remind(channel(0), "First");
  remind(channel(1), "Second");
  add(peers.playlist());
  window.openQml("Page {}");
  const ReminderWatcher watcher;
  EXPECT_FALSE(rings());

  Clock::set(march(19, 59));
  ASSERT_TRUE(rings());
  EXPECT_TRUE(window.sees("First\nFR| Solenne HD · 20:00"));
  // The same question still stands, since nobody has answered it. The second reminder has to stay
  // due meanwhile instead of opening another dialog.
  EXPECT_TRUE(rings());
  EXPECT_EQ(due(), 1) << "the second waits for the answer";
  ASSERT_TRUE(window.choose("Later"));

  ASSERT_TRUE(rings());
  EXPECT_EQ(window.focused(), "Watch");
  window.press("OK");
  ASSERT_TRUE(waitUntil([&] { return played.size() == 1; }));
  EXPECT_EQ(played[0].url, peers.liveUrl(1));
  EXPECT_EQ(played[0].item->id, channel(1).id);
  EXPECT_EQ(played[0].sourceId, panel.id);
  EXPECT_EQ(Pages::get().names().size(), 1);
  EXPECT_FALSE(rings());
}

TEST_F(Reminders, OfARemovedSourceSaySo) {
  remind(channel(0));
  store.sources().remove(panel.id);
  Clock::set(march(20));
  const ReminderWatcher watcher;
  ASSERT_TRUE(rings());
  window.press("OK");
  EXPECT_TRUE(window.waitFor("This channel is unavailable right now."));
}

TEST_F(Reminders, WaitForAProfileAndOfferAChildOnlyItsOwnChannels) {
  remind(channel(0), "Harmless name in a closed category");
  remind(channel(kidsChannel), "Cartoon");
  addChild();
  store.profiles().resetSelection();
  Clock::set(march(19, 59));
  const ReminderWatcher watcher;
  EXPECT_FALSE(rings());
  // With no profile chosen nothing is asked, and nothing is used up either.
  EXPECT_EQ(due(), 2);

  store.profiles().select("leo");
  ASSERT_TRUE(waitUntil([&] {
    // The clock moves only while a reminder is still due. Once both are taken the loop just waits
    // for the dialog, which must be the one for the cartoon.
    if (due() > 0) Clock::advance(100ms);
    return Pages::get().find("confirm") != nullptr;
  }));
  EXPECT_TRUE(window.waitFor("Cartoon"));
}

TEST_F(Reminders, NeverLeadAChildPastItsCurfew) {
  remind(channel(kidsChannel));
  remind(channel(kidsChannel + 1));
  addChild();
  store.profiles().select("leo");
  store.settings().set("kids_curfew", 20);
  Clock::set(march(19, 59));
  const ReminderWatcher watcher;
  Clock::advance(30s);
  ASSERT_TRUE(window.waitForFocus("Watch"));

  // The question was put before the curfew at 20:00 and is answered after it, so nothing may play.
  // The second reminder is dropped unasked, although at 20:01 it is well within its 15 minutes.
  Clock::set(march(20, 1));
  window.press("OK");
  EXPECT_FALSE(rings());
  EXPECT_EQ(due(), 0);
  EXPECT_TRUE(played.empty());
}
