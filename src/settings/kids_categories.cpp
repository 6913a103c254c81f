#include "settings/kids_categories.h"

#include "catalog/catalog.h"
#include "sources/human_error.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/sheet.h"
#include "ui/texts/i18n.h"

namespace {

const QString resetCode = u"reset"_qs;
const QString categoryPrefix = u"category:"_qs;

Sheet sheetOf(const Profile& child, const QStringList& names) {
  const ParentalFilter filter = Store::get().parental().kidsFilter(child.id);
  Sheet sheet{.title = I18n::l("Catégories permises", "Allowed categories"),
              .subtitle = child.name};
  for (const QString& name : names)
    sheet.rows.push_back({.code = categoryPrefix + name,
                          .text = name,
                          .marked = filter.allowedCategory(name),
                          .isSwitch = true,
                          .stays = true});
  sheet.rows.push_back(
      {.code = resetCode,
       .icon = "restart_alt",
       .text = I18n::l("Revenir au choix automatique", "Back to the automatic choice"),
       .stays = true});
  sheet.focus = sheet.rows.front().code;
  return sheet;
}

void apply(const QString& childId, const QString& code) {
  ParentalRules& rules = Store::get().parental();
  if (code == resetCode) return rules.clearKidsCatOverrides(childId);
  const QString name = code.sliced(categoryPrefix.size());
  rules.setKidsCatOverride(childId, name, !rules.kidsFilter(childId).allowedCategory(name));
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
  SheetPanel* panel = openSheet(sheetOf(child, names));
  if (!panel) co_return;
  QObject::connect(panel, &SheetPanel::chosen, panel, [=](const QString& code) {
    apply(child.id, code);
    panel->show(sheetOf(child, names));
  });
}
