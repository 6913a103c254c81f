#include "settings/kids_categories.h"

#include "arranger/arranged_categories.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "sources/human_error.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"

namespace {

/// The categories of one kind, by name: a decision holds for the name.
struct Shelf {
  MediaKind kind;
  QString title;
  QStringList names;  ///< that are offered
  QStringList listed; ///< by the provider
};

/// Those of films and series as their screens have them: a provider's answer may lack some for
/// once.
QCoro::Task<Result<QList<Category>>> categoriesOf(Source source, MediaKind kind) {
  auto stored = co_await CatalogDb::catsOf(source.id, kind);
  if (stored && !stored->isEmpty()) co_return stored;
  co_return co_await Catalog(source).categories(kind);
}

/// Fails only when no kind could be read: many portals have no series.
QCoro::Task<Result<std::vector<Shelf>>> shelvesOf(Source source) {
  const std::pair<MediaKind, QString> kinds[] = {
      {MediaKind::live, I18n::l("TV en direct", "Live TV")},
      {MediaKind::vod, I18n::l("Films", "Films")},
      {MediaKind::series, I18n::l("Séries", "Series")}};
  std::vector<Shelf> shelves;
  std::optional<Failure> failure;
  for (const auto& [kind, title] : kinds) {
    const auto categories = co_await categoriesOf(source, kind);
    if (!categories) {
      failure = categories.failure();
      continue;
    }
    Shelf& shelf = shelves.emplace_back(Shelf{kind, title, {}, {}});
    for (const Category& category : *categories) shelf.listed << category.name;
    for (const Category& category : Audience::unrestricted().permitted(*categories))
      if (category.id != u"*") shelf.names << category.name; // a portal's own "all"
    shelf.names.removeDuplicates();
  }
  if (shelves.empty() && failure) co_return *failure;
  std::erase_if(shelves, [](const Shelf& shelf) { return shelf.names.isEmpty(); });
  co_return shelves;
}

/// The names of all categories that some source has today, as far as that is stored here.
QCoro::Task<QStringList> namesInUse() {
  QStringList names;
  const QList<Source> sources = Store::get().sources().all();
  for (const Source& source : sources) {
    QList<Category> categories = co_await Catalog(source).lastLiveCategories();
    for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
      categories += (co_await CatalogDb::catsOf(source.id, kind)).valueOr({});
    for (const Category& category : std::as_const(categories)) names << category.name;
  }
  co_return names;
}

struct Choice {
  std::vector<Shelf> shelves;
  QStringList namesInUse;
};

QCoro::Task<Result<Choice>> choiceIn(Source source) {
  auto shelves = co_await shelvesOf(source);
  if (!shelves) co_return shelves.failure();
  QStringList names = co_await namesInUse();
  for (const Shelf& shelf : *shelves) names += shelf.listed;
  co_return Choice{std::move(*shelves), std::move(names)};
}

/// A switch that is off keeps the category's content from the child. One that merely doesn't look
/// like children's is on for films and series, since their titles can be found.
MenuRow categoryRow(const ParentalFilter& filter, MediaKind kind, const QString& name,
                    const std::function<void(bool)>& open) {
  const bool isListed = filter.allowedCategory(name);
  const bool isOpen = isListed || (kind != MediaKind::live && !filter.forbidsTitlesOf(name));
  SheetRow look{.text = shownName({{}, name}), .marked = isOpen, .isSwitch = true, .stays = true};
  if (isOpen && !isListed) look.value = I18n::l("Sans rangée à elle", "No row of its own");
  return {look, [=] { open(!isOpen); }};
}

Menu menuOf(const Profile& child, const Choice& choice) {
  ParentalRules& rules = Store::get().parental();
  Menu menu{.title = I18n::l("Catégories permises", "Allowed categories"), .subtitle = child.name};
  for (const auto& [kind, title, names, listed] : choice.shelves) {
    menu.rows.push_back({{.text = title, .heading = true}});
    const ParentalFilter filter = rules.kidsFilter(child.id).amid(listed);
    for (const QString& name : names)
      menu.rows.push_back(categoryRow(filter, kind, name, [=, &rules, &choice](bool isOpen) {
        rules.setKidsCatOverride(child.id, name, isOpen, choice.namesInUse);
      }));
  }
  menu.rows.push_back(
      {{.icon = "restart_alt",
        .text = I18n::l("Revenir au choix automatique", "Back to the automatic choice"),
        .stays = true},
       [=] { Store::get().parental().clearKidsCatOverrides(child.id); }});
  return menu;
}

} // namespace

QCoro::Task<> chooseKidsCategories(Profile child) {
  const Source* source = Store::get().sources().current();
  if (!source)
    co_return showToast(I18n::l("Ajoute d'abord une source : ses catégories seront ici.",
                                "Add a source first: its categories will be here."));
  const auto loaded = co_await runWithSpinner(choiceIn(*source));
  if (!loaded.value) co_return;
  if (!*loaded.value) co_return showToast(humanError(loaded.value->failure()));
  co_await openMenu([&] { return menuOf(child, **loaded.value); });
}
