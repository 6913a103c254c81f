#include "settings/kids_categories.h"

#include "catalog/catalog.h"
#include "sources/human_error.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"

namespace {

Menu menuOf(const Profile& child, const QStringList& names) {
  ParentalRules& rules = Store::get().parental();
  const ParentalFilter filter = rules.kidsFilter(child.id);
  Menu menu{.title = I18n::l("Catégories permises", "Allowed categories"), .subtitle = child.name};
  for (const QString& name : names) {
    const bool isAllowed = filter.allowedCategory(name);
    menu.rows.push_back({{.text = name, .marked = isAllowed, .isSwitch = true, .stays = true},
                         [=, &rules] { rules.setKidsCatOverride(child.id, name, !isAllowed); }});
  }
  menu.rows.push_back(
      {{.icon = "restart_alt",
        .text = I18n::l("Revenir au choix automatique", "Back to the automatic choice"),
        .stays = true},
       [=, &rules] { rules.clearKidsCatOverrides(child.id); }});
  return menu;
}

} // namespace

QCoro::Task<> chooseKidsCategories(Profile child) {
  const Source* source = Store::get().sources().current();
  if (!source) co_return;
  const auto loaded = co_await runWithSpinner(Catalog(*source).categories(MediaKind::live));
  if (!loaded.value) co_return;
  if (!*loaded.value) co_return showToast(humanError(loaded.value->failure()));

  QStringList names;
  for (const Category& category : Audience::unrestricted().permitted(**loaded.value))
    names << category.name;
  names.removeDuplicates(); // a decision holds for the name
  co_await openMenu([&] { return menuOf(child, names); });
}
