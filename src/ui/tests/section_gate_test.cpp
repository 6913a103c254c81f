/*
 * Checks that callbacks wait while their section is hidden or resting, and then run once for
 * whatever was missed.
 */
#include "ui/pages/section_gate.h"

#include "support/testing.h"
#include "ui/pages/section.h"

namespace {

TEST(SectionGate, AHiddenSectionCatchesUpOnceOnWhatItMissed) {
  QQuickItem store;
  Section section;
  QObject controller;
  SectionGate gate(controller);
  QString told;
  gate.follow(store, {&QQuickItem::xChanged, &QQuickItem::yChanged}, [&] { told += u'p'; });
  gate.follow(store, {&QQuickItem::widthChanged}, [&] { told += u'w'; });
  // The controller joins the section after following, so the gate has to notice this later parent.
  controller.setParent(&section);

  store.setPosition({1, 1});
  EXPECT_EQ(told, "");
  section.setActive(true);
  // Both x and y changed, yet the group is told once.
  EXPECT_EQ(told, "p");
  store.setWidth(1);
  section.setActive(false);
  section.setActive(true);
  // Hiding and showing with nothing missed adds no second call.
  EXPECT_EQ(told, "pw");

  section.setResting(true);
  store.setWidth(2);
  EXPECT_EQ(told, "pw");
  section.setResting(false);
  EXPECT_EQ(told, "pww");
}

} // namespace
