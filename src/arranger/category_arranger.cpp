/*
 * Lets the user arrange categories, either one at a time in a quick menu or all together in the
 * organiser's sheet. `showCategoryMenu` builds a `CategoryMenu`, waits until the menu has closed
 * and returns what its rows have noted in `done`. `showCategoryOrganizer` pushes the sheet, fills
 * its controller and waits for it to close. Both turn a child's profile away first, and changes go
 * through `ArrangedCategories`.
 */
#include "arranger/category_arranger.h"

#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

constexpr int longestName = 60;

/// Tells a child that this is not for them.
bool turnsChildAway() {
  if (!Store::get().profiles().currentIsKids()) return false;
  showToast(I18n::l("Réservé aux profils adultes : ça change la liste pour toute la maison.",
                    "For adult profiles only: it changes the list for the whole household."));
  return true;
}

/// A category's menu, and what the user has done in it.
struct CategoryMenu {
  // The rows capture `this`, so the object must outlive the open menu and mustn't be moved after
  // this call. `showCategoryMenu` keeps it in its coroutine for that long.
  Menu build(const QString& hideNote) {
    using enum CategoryAction;
    // This row bypasses `add`, which would note its action at once: a rename may still be
    // cancelled, and then `done` has to stay `None`.
    MenuRows rows{
        {{.icon = "edit", .text = I18n::l("Renommer…", "Rename…")}, [this] { return rename(); }}};
    // The row outlives this call, so it takes copies of `change` and `action`; a reference to
    // either would dangle by the time it is chosen.
    const auto add = [&](SheetRow look, CategoryAction action, std::function<void()> change) {
      rows.push_back({std::move(look), [=, this] {
                        change();
                        done = action;
                      }});
    };
    // A step goes among the visible categories, so that it never seems to do nothing by landing
    // beside a hidden one.
    const auto move = [this](int by) {
      return [=, this] { categories.move(category, by, categories.visible()); };
    };
    // `first()` and `last()` need a list that isn't empty. `showCategoryMenu` makes sure of it: it
    // has already found the category there.
    const QList<Category> visible = categories.visible();
    if (categories.isRenamed(category))
      add({.icon = "undo",
           .text = I18n::l("Reprendre le nom d’origine", "Use the original name"),
           .subtitle = categories.originalCategory(category).name},
          Restore, [this] { categories.rename(category, {}); });
    // The first category gets no row for up and the last none for down, so a lone category gets
    // neither.
    if (category.id != visible.first().id)
      add({.icon = "arrow_upward", .text = I18n::l("Monter", "Move up")}, Up, move(-1));
    if (category.id != visible.last().id)
      add({.icon = "arrow_downward", .text = I18n::l("Descendre", "Move down")}, Down, move(1));
    add({.icon = "visibility_off", .text = I18n::l("Masquer", "Hide"), .subtitle = hideNote}, Hide,
        [this] { categories.setHidden(category, true); });
    add({.icon = "tune",
         .text = I18n::l("Organiser les catégories…", "Organize categories…"),
         .subtitle = categories.hiddenIds().isEmpty()
                         ? QString()
                         : I18n::l("Les catégories masquées y reviennent.",
                                   "Hidden categories come back from there.")},
        Organize, [] {});
    return {.title = shownName, .rows = std::move(rows)};
  }

  QCoro::Task<> rename() {
    const auto name = co_await askCategoryName(shownName);
    // The caller may have moved on while the dialog was open, hence the second look at `wanted`.
    // An empty text is not the same as none: it goes on to `rename` and brings the provider's name
    // back.
    if (!name || !wanted()) co_return;
    categories.rename(category, *name);
    done = CategoryAction::Rename;
  }

  ArrangedCategories categories;
  Category category;
  QString shownName;
  std::function<bool()> wanted;
  CategoryAction done = CategoryAction::None;
};

} // namespace

QCoro::Task<CategoryAction> showCategoryMenu(ArrangedCategories categories, Category category,
                                             QString hideNote, std::function<bool()> wanted) {
  const QList<Category> visible = categories.visible();
  // Looked up by id only, so the caller may leave the name empty; the title comes from the visible
  // list.
  const int place = placeOfCategory(visible, category.id);
  // The child's check comes first, so that a child gets the message even for a category that has
  // no place. A hidden or vanished one gives -1 and no menu.
  if (turnsChildAway() || place < 0) co_return CategoryAction::None;
  CategoryMenu menu{categories, category, visible.at(place).name, wanted};
  co_await openMenu(menu.build(hideNote), wanted);
  co_return menu.done;
}

QCoro::Task<> showCategoryOrganizer(ArrangedCategories categories, QString hint,
                                    OrganizerSection more) {
  if (turnsChildAway()) co_return;
  const Page* page = Pages::get().push("category_organizer", {{"subtitle", hint}});
  if (!page) co_return;
  // The controller is created by the sheet's QML, so it can only be fetched once the page exists,
  // and has to be filled before the wait below.
  page->findChild<CategoryOrganizer*>()->open(std::move(categories), std::move(more));
  co_await page->answer();
}

QCoro::Task<std::optional<QString>> askArrangedName(QString initial, QString title) {
  return promptText({.title = title, .value = initial, .hint = initial, .maxLength = longestName});
}

QCoro::Task<std::optional<QString>> askCategoryName(QString initial) {
  return askArrangedName(initial, I18n::l("Nom de la catégorie", "Category name"));
}

// With three hidden the label reads "Organize categories (3)"; with none the number is left out.
QString organizeCategoriesLabel(int hiddenCount) {
  const QString label = I18n::l("Organiser les catégories", "Organize categories");
  return hiddenCount == 0 ? label : u"%1 (%2)"_qs.arg(label).arg(hiddenCount);
}
