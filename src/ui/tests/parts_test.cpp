/*
 * Checks three small parts inside a page of their own: an overlay built on demand, digits of even
 * width and an opening splash that a key ends. Each page exposes what happens through QML
 * properties, which the C++ side reads back.
 */
#include "support/testing.h"
#include "ui/testing/test_window.h"

TEST(Melt, buildsItsContentWhenFirstShownAndGivesUpTheFocusAtOnce) {
  TestWindow window;
  auto* page = window.openQml(R"(Page {
    property alias shown: overlay.shown
    property bool built: false
    TFocus { label: "Below"; width: 50; height: 50 }
    Melt {
      id: overlay; y: 100; width: 50; height: 50
      builder: TFocus { label: "Overlay"; Component.onCompleted: overlay.parent.built = true }
    } })");
  // The builder's item sets this flag when it is complete, so false here shows that nothing has
  // been built yet.
  EXPECT_FALSE(page->property("built").toBool());
  page->setProperty("shown", true);
  EXPECT_EQ(window.press("Down"), "Overlay");
  page->setProperty("shown", false);
  // There is no wait after hiding: the focus has to leave the overlay in the same moment.
  EXPECT_EQ(window.press("Down"), "Below");
}

TEST(Digits, keepTheirWidthWhileTheTimeRuns) {
  TestWindow window;
  auto* page = window.openQml(R"(Page {
    readonly property real difference: wide.width - narrow.width
    readonly property real plainDifference: plainWide.width - plainNarrow.width
    Digits { id: wide; text: "20:08" }  Digits { id: narrow; text: "11:17" }
    TText { id: plainWide; text: "20:08" }  TText { id: plainNarrow; text: "11:17" } })");
  // Plain text must differ in width first, or equal digits would prove nothing.
  EXPECT_GT(page->property("plainDifference").toReal(), 5) << "the typeface is loaded";
  EXPECT_NEAR(page->property("difference").toReal(), 0, 0.01);
}

TEST(SplashReveal, partsAfterAKey) {
  TestWindow window;
  auto* page = window.openQml(R"(Page {
    id: page
    property int gone: 0
    SplashReveal { width: 320; height: 180; onGone: ++page.gone } })");
  window.press("OK");
  EXPECT_TRUE(waitUntil([&] { return page->property("gone") == 1; }));
}
