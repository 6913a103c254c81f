/*
 * Builds the list of categories to choose from: "all" first, then the visible categories in their
 * arranged order, and last the entry that opens the organizer. show() stores what was loaded, and
 * rearrange() rebuilds the entries from that, the user's arrangement and the opener's current
 * choice. A choice leaves through a signal; the menu and the organizer are awaited, and the list
 * is rebuilt after them.
 */
#include "browse/categories/category_entries.h"

#include "arranger/category_arranger.h"
#include "ui/texts/i18n.h"

void CategoryEntries::show(MediaKind kind, CountedCategories categories) {
  _kind = kind;
  _categories = std::move(categories);
  // A portal lists an "all" of its own.
  _categories.list.removeIf([](const Category& category) { return category.id == u"*"; });
  rearrange();
}

void CategoryEntries::rearrange() {
  // Kept beside the entries because rowOf() derives its rows from it; both must change together.
  _shown = arranged().visible();
  _hiddenIds = arranged().hiddenIds();
  const CategoryOpener::Choice current = CategoryOpener::get().current(_kind);
  const auto titlesOf = [this](const CategoryOpener::Choice& id) {
    const int count = countOf(id);
    // A zero is believed only once the categories are counted; until then -1 tells "not known"
    // from "empty".
    return count > 0 || _categories.areCounted ? count : -1;
  };

  std::vector<CatalogCategory> entries{{.key = "all",
                                        .name = I18n::l("Tout", "All"),
                                        .titles = titlesOf({}),
                                        .isCurrent = !current}};
  for (const auto& [id, name] : _shown)
    entries.push_back({.key = "cat-" + id,
                       .id = id,
                       .name = name,
                       .titles = titlesOf(id),
                       .isCategory = true,
                       .isCurrent = current == id});
  entries.push_back(
      {.key = "organize", .name = organizeCategoriesLabel(hiddenCount()), .isOrganizer = true});
  _entries.show(std::move(entries));
  emit changed();
}

void CategoryEntries::choose(int row) {
  // By value, since a listener of `chosen` can lead back to rearrange(), which replaces the
  // entries during the signal.
  const CatalogCategory entry = _entries.at(row);
  if (entry.isOrganizer) return organize();
  emit chosen(entry.isCategory ? CategoryOpener::Choice(entry.id) : std::nullopt);
}

void CategoryEntries::showMenu(int row) {
  const CatalogCategory& entry = _entries.at(row);
  // The id and name are copied into the coroutine, which outlives this entry if the list is
  // rebuilt while the menu is open. "All" and the organizer have no menu.
  if (entry.isCategory) detach(askAbout({entry.id, entry.name}));
}

void CategoryEntries::organize() { detach(showOrganizer()); }

QCoro::Task<> CategoryEntries::askAbout(Category category) {
  const auto alive = _life.now();
  // Taken before the menu opens, because a category that gets hidden is no longer among the shown
  // ones.
  const int row = rowOf(category.id);
  const CategoryAction action = co_await showCategoryMenu(
      arranged(), category,
      I18n::l("Ses titres quittent aussi « Tout », les rangées et la recherche.",
              "Its titles also leave \"All\", the rows and search."),
      alive);
  // The owner may have gone while the menu was open; no member may be touched before this check.
  if (!alive()) co_return;
  rearrange();
  // The next category moves up into the freed row: hiding row 3 focuses row 3 again, but if
  // shownCount() is now 2, row 2.
  if (action == CategoryAction::Hide) emit focusWanted(std::min(row, shownCount()));
  if (action == CategoryAction::Organize) co_await showOrganizer();
}

QCoro::Task<> CategoryEntries::showOrganizer() {
  const auto alive = _life.now();
  co_await showCategoryOrganizer(
      arranged(),
      I18n::l("Pour cette source. OK montre ou masque une catégorie, le crayon la renomme, les "
              "flèches la déplacent.",
              "For this source. OK shows or hides a category, the pencil renames it, the arrows "
              "move it."));
  if (!alive()) co_return;
  rearrange();
  // The organizer's entry is the last one, so the focus returns to where the sheet is opened from.
  emit focusWanted(_entries.count() - 1);
}

QString CategoryEntries::nameOf(const QString& id) const {
  // Looks among all categories, so a hidden one still has its name. For a place outside the list
  // value() gives an empty category, hence an empty name.
  const QList<Category> all = arranged().all();
  return all.value(placeOfCategory(all, id)).name;
}

int CategoryEntries::countOf(const CategoryOpener::Choice& id) const {
  // No id asks for the total, which is stored under a key of its own. A missing count reads as 0.
  return _categories.counts.value(id.value_or(CountedCategories::all.toString()));
}

int CategoryEntries::rowOf(const CategoryOpener::Choice& id) const {
  // Row 0 is "all", so the first visible category, at place 0, is row 1.
  return id ? placeOfCategory(_shown, *id) + 1 : 0;
}
