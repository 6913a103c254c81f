/*
 * Runs reminders against a real session bus with a frozen clock that starts at 7:00. Each test
 * schedules, moves the clock, and compares what the desktop then shows; the last one has no
 * Desktop of its own and expects refusals. Notices is one object for the whole process, so
 * reminders left over from one test would reach the next.
 */
#include "notices/notices.h"
#include "notices/testing/desktop.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

using testing::ElementsAre;

namespace {

class SystemNotices : public testing::Test {
protected:
  SystemNotices() {
    Clock::freeze();
    Clock::set({today, {7, 0}});
    I18n::setLang(AppLang::en);
  }
  bool remind(const char* title, QTime start, int id) {
    return wait(notices.scheduleProgramReminder(title, "Solenne", {today, start}, id));
  }
  /// The bus keeps the order of calls, and a notice takes two: after two more it has arrived.
  void pass(Millis span) {
    Clock::advance(span);
    for (int call = 0; call < 2; ++call) wait(desk->isOpen());
  }

  const QDate today{2026, 5, 4};
  const std::unique_ptr<NoticeDesk> desk = NoticeDesk::ofThisSystem();
  Notices& notices = Notices::get();
};

TEST_F(SystemNotices, remindTenMinutesBeforeOrSoonAndCanBeTakenBack) {
  const Desktop desktop;
  ASSERT_TRUE(remind("News", {9, 5}, 1));
  ASSERT_TRUE(remind("Dropped", {8, 0}, 2));
  // Ten minutes before 7:04 is already past at 7:00, so this one is due at 7:00:05, just when the
  // next step arrives.
  ASSERT_TRUE(remind("<b>Tom & Jo", {7, 4}, 3));
  notices.cancelReminder(2);
  pass(5s);
  EXPECT_THAT(desktop.shown(),
              ElementsAre("Starting soon 📺: &lt;b&gt;Tom &amp; Jo — 7:04 on Solenne"));

  // It is now 8:54:05, with News due at 8:55: the screen can be seen empty before the last minute
  // brings it.
  pass(1h + 54min);
  notices.cancelReminder(3);
  pass(0s);
  EXPECT_THAT(desktop.shown(), ElementsAre());
  pass(1min);
  EXPECT_THAT(desktop.shown(), ElementsAre("Starting soon 📺: News — 9:05 on Solenne"));
}

TEST_F(SystemNotices, followTheDateWhenTheComputerHasSlept) {
  const Desktop desktop;
  ASSERT_TRUE(remind("Missed", {8, 0}, 1));
  ASSERT_TRUE(remind("News", {9, 5}, 2));
  // The clock jumps past both moments: Missed was due at 7:50 and is 66 minutes late, News was due
  // at 8:55 and is one minute late.
  Clock::set({today, {8, 56}});
  pass(1min);
  EXPECT_THAT(desktop.shown(), ElementsAre("Starting soon 📺: News — 9:05 on Solenne"));
}

TEST_F(SystemNotices, promiseNothingWithoutADesktop) {
  EXPECT_FALSE(remind("News", {9, 5}, 1));
  EXPECT_FALSE(wait(notices.show({1, "Title", "Body"})));
}

} // namespace
