#include "settings/kids_categories.h"

#include "catalog/catalog.h"
#include "sources/human_error.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"

namespace {

/// The categories of one kind, by name: a decision holds for the name.
struct Shelf {
  QString title;
  QStringList names;
};

/// Fails only when no kind could be read: many portals have no series.
QCoro::Task<Result<std::vector<Shelf>>> shelvesOf(Source source) {
  const std::pair<MediaKind, QString> kinds[] = {
      {MediaKind::live, I18n::l("TV en direct", "Live TV")},
      {MediaKind::vod, I18n::l("Films", "Films")},
      {MediaKind::series, I18n::l("Séries", "Series")}};
  std::vector<Shelf> shelves;
  std::optional<Failure> failure;
  for (const auto& [kind, title] : kinds) {
    const auto categories = co_await Catalog(source).categories(kind);
    if (!categories) {
      failure = categories.failure();
      continue;
    }
    Shelf& shelf = shelves.emplace_back(Shelf{title, {}});
    for (const Category& category : Audience::unrestricted().permitted(*categories))
      shelf.names << category.name;
    shelf.names.removeDuplicates();
  }
  if (shelves.empty() && failure) co_return *failure;
  std::erase_if(shelves, [](const Shelf& shelf) { return shelf.names.isEmpty(); });
  co_return shelves;
}

Menu menuOf(const Profile& child, const std::vector<Shelf>& shelves) {
  ParentalRules& rules = Store::get().parental();
  const ParentalFilter filter = rules.kidsFilter(child.id);
  Menu menu{.title = I18n::l("Catégories permises", "Allowed categories"), .subtitle = child.name};
  for (const auto& [title, names] : shelves) {
    menu.rows.push_back({{.text = title, .heading = true}});
    for (const QString& name : names) {
      const bool isAllowed = filter.allowedCategory(name);
      menu.rows.push_back({{.text = name, .marked = isAllowed, .isSwitch = true, .stays = true},
                           [=, &rules] { rules.setKidsCatOverride(child.id, name, !isAllowed); }});
    }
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
  const auto loaded = co_await runWithSpinner(shelvesOf(*source));
  if (!loaded.value) co_return;
  if (!*loaded.value) co_return showToast(humanError(loaded.value->failure()));
  co_await openMenu([&] { return menuOf(child, **loaded.value); });
}
