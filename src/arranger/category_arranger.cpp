#include "arranger/category_arranger.h"

#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/pages/sheet.h"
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

Sheet menuOf(const ArrangedCategories& categories, const QList<Category>& visible, int place,
             const QString& hideNote) {
  const Category& category = visible.at(place);
  std::vector<SheetRow> rows{
      {.code = "rename", .icon = "edit", .text = I18n::l("Renommer…", "Rename…")}};
  if (categories.isRenamed(category))
    rows.push_back({.code = "restore",
                    .icon = "undo",
                    .text = I18n::l("Reprendre le nom d’origine", "Use the original name"),
                    .subtitle = categories.originalCategory(category).name});
  if (place > 0)
    rows.push_back({.code = "up", .icon = "arrow_upward", .text = I18n::l("Monter", "Move up")});
  if (place < visible.size() - 1)
    rows.push_back(
        {.code = "down", .icon = "arrow_downward", .text = I18n::l("Descendre", "Move down")});
  rows.push_back({.code = "hide",
                  .icon = "visibility_off",
                  .text = I18n::l("Masquer", "Hide"),
                  .subtitle = hideNote});
  rows.push_back({.code = "organize",
                  .icon = "tune",
                  .text = I18n::l("Organiser les catégories…", "Organize categories…"),
                  .subtitle = categories.hiddenIds().isEmpty()
                                  ? QString()
                                  : I18n::l("Les catégories masquées y reviennent.",
                                            "Hidden categories come back from there.")});
  return {.title = category.name, .rows = std::move(rows)};
}

} // namespace

QCoro::Task<CategoryAction> showCategoryMenu(ArrangedCategories categories, Category category,
                                             QString hideNote, std::function<bool()> wanted) {
  using enum CategoryAction;
  const QList<Category> visible = categories.visible();
  const int place = placeOfCategory(visible, category.id);
  if (turnsChildAway() || place < 0) co_return None;
  const QString code = co_await showSheet(menuOf(categories, visible, place, hideNote));
  if (!wanted()) co_return None;

  if (code == "rename") {
    const auto name = co_await askCategoryName(visible.at(place).name);
    if (!name || !wanted()) co_return None;
    categories.rename(category, *name);
    co_return Rename;
  }
  if (code == "restore") {
    categories.rename(category, {});
    co_return Restore;
  }
  if (code == "up" || code == "down") {
    categories.move(category, code == "up" ? -1 : 1, categories.visible());
    co_return code == "up" ? Up : Down;
  }
  if (code == "hide") {
    categories.setHidden(category, true);
    co_return Hide;
  }
  co_return code == "organize" ? Organize : None;
}

QCoro::Task<> showCategoryOrganizer(ArrangedCategories categories, QString hint,
                                    OrganizerSection more) {
  if (turnsChildAway()) co_return;
  const Page* page = Pages::get().push("category_organizer", {{"subtitle", hint}});
  if (!page) co_return;
  page->findChild<CategoryOrganizer*>()->open(std::move(categories), std::move(more));
  co_await page->answer();
}

QCoro::Task<std::optional<QString>> askArrangedName(QString initial, QString title) {
  return promptText({.title = title, .value = initial, .hint = initial, .maxLength = longestName});
}

QCoro::Task<std::optional<QString>> askCategoryName(QString initial) {
  return askArrangedName(initial, I18n::l("Nom de la catégorie", "Category name"));
}

QString organizeCategoriesLabel(int hiddenCount) {
  const QString label = I18n::l("Organiser les catégories", "Organize categories");
  return hiddenCount == 0 ? label : u"%1 (%2)"_qs.arg(label).arg(hiddenCount);
}
