/*
 * Drives the category menu and the organiser by remote keys in a test window, then checks the
 * resulting order and names through `ArrangedCategories`. The fixture sets up a playlist source
 * and three film categories. Menus and sheets are detached, as their tasks end only when the user
 * is done.
 */
#include "arranger/arranger_pages.h"
#include "arranger/category_arranger.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"

namespace {

struct Arranger : testing::Test {
  Arranger() {
    wait(store.init());
    store.sources().add({.id = "list", .type = SourceType::m3u, .url = "http://example.test/a"});
    addArrangerPages(Pages::get());
    tv.openQml("Page {}");
  }

  void openMenuOf(const QString& id) {
    // The name is left empty on purpose of the check: the menu has to find it by id. `tv.frame()`
    // then gives the menu time to appear.
    detach(showCategoryMenu(categories, {id, {}}, "note", [] { return true; }));
    tv.frame();
  }

  static QString namesOf(const QList<Category>& list) {
    QStringList names;
    for (const Category& category : list) names << category.name;
    return names.join(u' ');
  }

  Store& store = Store::get();
  TestWindow tv;
  const ArrangedCategories categories{MediaKind::vod,
                                      {{"1", "Action"}, {"2", "Drama"}, {"3", "War"}}};
};

TEST_F(Arranger, TheMenuMovesPastHiddenCategoriesAndOffersOnlyWhatIsPossible) {
  openMenuOf("2");
  ASSERT_TRUE(tv.choose("Hide"));
  openMenuOf("3");
  // Focus starts on Rename. War is the last visible category, so no "Move down" comes between
  // "Move up" and "Hide".
  EXPECT_EQ(tv.walk("Down Down Down Up Up"),
            "Move up > Hide > Organize categories… > Hide > Move up");
  tv.press("OK");
  // Drama is hidden between the two, and one step has carried War past it.
  EXPECT_EQ(namesOf(categories.visible()), "War Action");
}

TEST_F(Arranger, APlaylistsNamesOutliveItsIdsAndCanBeTakenBack) {
  openMenuOf("1");
  tv.press("OK Ctrl+A");
  tv.type(" Fights ");
  tv.press("OK OK");
  // The same category under a new id, 7 for 1: the name given before is found by "Action", as the
  // arrangement of a playlist goes by name.
  const ArrangedCategories reloaded(MediaKind::vod, {{"7", "Action"}});
  EXPECT_EQ(namesOf(reloaded.visible()), "Fights");

  // The change is made through the old list, yet `reloaded` sees it, since it reads the store at
  // each call.
  openMenuOf("1");
  ASSERT_TRUE(tv.choose("Use the original name"));
  EXPECT_EQ(namesOf(reloaded.visible()), "Action");
}

TEST_F(Arranger, InTheOrganiserAHiddenRowStaysAndAMovedRowKeepsTheFocus) {
  detach(showCategoryOrganizer(categories, "hint"));
  tv.frame();
  EXPECT_EQ(tv.walk("Down OK"), "Drama > Drama");
  EXPECT_EQ(namesOf(categories.visible()), "Action War");
  // Action is the first row and can't move up, so the second Right lands on "Move down". After OK
  // the focus goes along with the moved row.
  EXPECT_EQ(tv.walk("Up Right Right OK"), "Action > Rename > Move down > Move down");
  EXPECT_EQ(namesOf(categories.all()), "Drama Action War");
  tv.press("OK");
  EXPECT_EQ(namesOf(categories.all()), "Drama War Action");
  // Action is last by now, so the first OK changes nothing. Left goes to "Move up", two presses
  // bring it to the top, and the third has no effect.
  EXPECT_EQ(tv.walk("OK Left OK OK OK"), "Move down > Move up > Move up > Move up > Move up");
  EXPECT_EQ(namesOf(categories.all()), "Action Drama War");
}

TEST_F(Arranger, AChildOnlyGetsAMessage) {
  ASSERT_TRUE(wait(store.profiles().add({.id = "leo", .name = "Léo", .kids = true})));
  store.profiles().select("leo");
  openMenuOf("1");
  detach(showCategoryOrganizer(categories, "hint"));
  tv.frame();
  // Only the fixture's own page is on the stack: neither the menu nor the sheet has opened.
  EXPECT_EQ(Pages::get().names().size(), 1);
  EXPECT_TRUE(tv.waitFor("For adult profiles only"));
}

} // namespace
