/*
 * Checks what counts as user activity and how long the splash stays. Most tests freeze `Clock` and
 * advance it by hand, so minutes pass at once and limits can be tested to the millisecond. Keys go
 * straight to a bare window or through TestWindow.
 */
#include "support/testing.h"
#include "ui/splash/splash_timing.h"
#include "ui/testing/test_window.h"
#include "ui/theme/activity.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickWindow>
#include <QWindow>

namespace {

struct KeyCounter : QWindow {
  void keyPressEvent(QKeyEvent*) override { ++presses; }
  void press(bool repeat = false) {
    QKeyEvent event(QEvent::KeyPress, Qt::Key_Return, {}, {}, repeat);
    QCoreApplication::sendEvent(this, &event);
  }
  int presses = 0;
};

} // namespace

TEST(UserActivity, tellsOnlyTheFirstDeliberateInputAfterThreeMinutes) {
  Clock::freeze();
  KeyCounter window;
  int changes = 0;
  UserActivity::onChange = [&] { ++changes; };
  UserActivity::install();

  // 179 s are too short to report, but the press restarts the count. After 180 s more a repeat
  // isn't deliberate and reports nothing; the next press does, and the one right after it doesn't.
  // All four still reach the window.
  Clock::advance(179s);
  window.press();
  Clock::advance(180s);
  window.press(true);
  EXPECT_EQ(changes, 0);
  window.press();
  window.press();
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(window.presses, 4);
}

TEST(UserIdle, beginsAfterThreeMinutesAndEndsWithAnyKey) {
  Clock::freeze();
  KeyCounter window;
  UserIdle::start();
  Clock::advance(179900ms);
  EXPECT_FALSE(UserIdle::check());
  Clock::advance(100ms);
  EXPECT_TRUE(UserIdle::check());
  // Here a repeat is enough, unlike in the test above.
  window.press(true);
  EXPECT_FALSE(UserIdle::idle());
}

TEST(UiActivity, needsToBeVisibleInAProgramThatIsInFront) {
  QQmlEngine engine;
  QQmlComponent component(&engine);
  component.setData("import QtQuick; import Tavlo.Ui; Item { UiActivity {} }", {});
  const std::unique_ptr<QObject> section(component.create());
  const auto& activity = *section->findChild<UiActivity*>();

  EXPECT_TRUE(activity.isActive());
  section->setProperty("visible", false);
  EXPECT_FALSE(activity.isActive());
  // The state is only announced by the signal, so the test needs no other program in front.
  emit qGuiApp->applicationStateChanged(Qt::ApplicationInactive);
  section->setProperty("visible", true);
  EXPECT_FALSE(activity.isActive());
  emit qGuiApp->applicationStateChanged(Qt::ApplicationActive);
  EXPECT_TRUE(activity.isActive());

  QQuickWindow window;
  qobject_cast<QQuickItem*>(section.get())->setParentItem(window.contentItem());
  window.show();
  EXPECT_TRUE(activity.isActive());
  window.showMinimized();
  EXPECT_FALSE(activity.isActive());
}

struct SplashCase {
  Millis readyAt, overAt;
};
class SplashLength : public testing::TestWithParam<SplashCase> {};
// Ready at 0.4 s waits for the minimum, at 5 s ends at once, at 60 s is cut off by the maximum. A
// splash plays once in a process, so each case needs its own.
INSTANTIATE_TEST_SUITE_P(Splash, SplashLength,
                         testing::Values(SplashCase{400ms, 1600ms}, SplashCase{5s, 5s},
                                         SplashCase{60s, 10s}));

TEST_P(SplashLength, waitsForStartUpWithinItsLimits) {
  Clock::freeze();
  SplashTiming splash;
  Timer startUp;
  startUp.once(GetParam().readyAt, [&] { splash.setReady(true); });
  Clock::advance(GetParam().overAt - 1ms);
  EXPECT_FALSE(splash.isOver());
  Clock::advance(1ms);
  EXPECT_TRUE(splash.isOver());
}

TEST(Splash, theKeyThatSkipsItDoesNothingElseAndItNeverPlaysAgain) {
  TestWindow window;
  // With `allowRepeat` the repeats of a held key would count as taps, so whatever slips past the
  // splash shows up in `taps`.
  const auto* page = window.openQml(R"(Page { property int taps
    TFocus { width: 50; height: 50; allowRepeat: true; onTapped: ++taps } })");
  const SplashTiming splash;
  window.hold("OK");
  EXPECT_TRUE(splash.isOver());
  EXPECT_EQ(page->property("taps"), 0);
  window.press("OK");
  EXPECT_EQ(page->property("taps"), 1);
  EXPECT_FALSE(SplashTiming().plays());
}
