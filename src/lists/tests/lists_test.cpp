/*
 * Drives the sheet and the list page through a test window, with a child's profile selected, and
 * checks the store after each step. Changes are saved asynchronously, so their effects are polled
 * for.
 */
#include "catalog/catalog_db.h"
#include "lists/add_to_list.h"
#include "lists/list_detail.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/pages/pages.h"
#include "ui/testing/test_window.h"

namespace {

struct Lists : testing::Test {
  Lists() {
    wait(store.init());
    EXPECT_TRUE(wait(store.profiles().add({.id = "milo", .name = "Milo", .kids = true})));
    store.profiles().select("milo");
    addListsPages(Pages::get());
    window.openQml("Page {}");
  }

  Store& store = Store::get();
  CustomLists& lists = store.lists();
  TestWindow window;
  const MediaItem film{.id = "7", .name = "Ice Chart"};
};

TEST_F(Lists, TheSheetTicksAListAndMakesANewOne) {
  detach(showAddToListSheet(film));
  // The household's list has the focus when the sheet opens, so OK ticks it. The rows stay open
  // after a choice, which lets the test go on to "New list" in the same sheet.
  EXPECT_EQ(window.press("OK"), "🏠 Watch together");
  EXPECT_TRUE(waitUntil([&] { return lists.contains(MediaList::sharedId, film); }));

  ASSERT_TRUE(window.choose("New list"));
  window.fill(" Sundays ");
  ASSERT_TRUE(window.choose("Create"));
  // The new list already holds the film, and its name has lost the blanks around it. Choosing its
  // row once more therefore takes the film off.
  ASSERT_TRUE(
      waitUntil([&] { return lists.all().last().items.size() == 1 && lists.all().size() == 2; }));
  ASSERT_TRUE(window.waitFor("Sundays"));
  ASSERT_TRUE(window.choose("Sundays"));
  EXPECT_TRUE(waitUntil([&] { return lists.all().last().items.isEmpty(); }));
}

TEST_F(Lists, AListShowsWhatTheViewerMaySeeAndLetsGoOfATitle) {
  store.sources().add({.id = "own"});
  // Only the film is in the catalog. "Night" is on the list but not there, and the child must not
  // see it.
  ASSERT_TRUE(wait(CatalogDb::replaceAll("own", MediaKind::vod, {}, {{film, {film}}})));
  ASSERT_TRUE(wait(lists.addAll(MediaList::sharedId, {{.id = "8", .name = "Night"}, film})));
  window.open("list_detail", {{"listId", MediaList::sharedId}});
  ASSERT_TRUE(window.waitForFocus("Ice Chart"));
  EXPECT_FALSE(window.sees("Night"));
  window.press("Menu");
  ASSERT_TRUE(window.choose("Remove from the list"));
  EXPECT_TRUE(window.waitFor("This list is empty"));
  EXPECT_TRUE(window.waitForFocus("Back"));
  // The page says the list is empty although "Night" is still stored: removing a title must not
  // touch those that are hidden from the viewer.
  EXPECT_EQ(lists.all().first().items.size(), 1);
}

} // namespace
