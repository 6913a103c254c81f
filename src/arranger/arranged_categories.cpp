/*
 * Lays the stored preferences of the household over the provider's list of categories. Readers
 * fetch the preferences through `prefs()` and apply them to `_ofProvider`; writers derive a
 * changed copy from them and hand it to `save`. `_ofProvider` itself is never altered, so the
 * provider's names stay at hand as keys, whatever names the caller passes in.
 */
#include "arranger/arranged_categories.h"

#include "store/store.h"
#include "ui/texts/i18n.h"

namespace {

// Whether preferences go by a category's name and not its id. Without a current source the answer
// is no.
bool byName() {
  const Source* source = Store::get().sources().current();
  return source && source->categoriesByName();
}

void save(MediaKind kind, const CategoryPrefs& prefs) {
  Store::get().arrangements().setCategoryPrefs(kind, prefs);
}

// Works on a copy. The marker `leftOver` stays in `_ofProvider`, so a key made from a name doesn't
// change with the language.
QList<Category> inOwnLanguage(QList<Category> categories) {
  for (Category& category : categories) category.name = shownName(category);
  return categories;
}

} // namespace

ArrangedCategories::ArrangedCategories(MediaKind kind, QList<Category> ofProvider)
    : _kind(kind), _ofProvider(std::move(ofProvider)) {}

CategoryPrefs ArrangedCategories::prefs() const {
  return Store::get().arrangements().categoryPrefs(_kind).asWrittenIn(_ofProvider, byName());
}

QList<Category> ArrangedCategories::visible() const {
  return inOwnLanguage(prefs().apply(_ofProvider, byName()));
}

QList<Category> ArrangedCategories::all() const {
  return inOwnLanguage(prefs().arrange(_ofProvider, byName()));
}

QSet<QString> ArrangedCategories::hiddenIds() const {
  return prefs().hiddenIds(_ofProvider, byName());
}

Category ArrangedCategories::originalCategory(const Category& category) const {
  // An unknown id gives place -1, for which `value` returns the fallback, here the category as
  // given.
  return _ofProvider.value(placeOfCategory(_ofProvider, category.id), category);
}

bool ArrangedCategories::isRenamed(const Category& category) const {
  // The key needs the provider's name: if "Action" is shown as "Fights", a key made from "Fights"
  // would find nothing.
  return prefs().names.contains(CategoryPrefs::keyOf(originalCategory(category), byName()));
}

void ArrangedCategories::setHidden(const Category& category, bool hidden) const {
  const CategoryPrefs now = prefs();
  const Category original = originalCategory(category);
  save(_kind, hidden ? now.hide(original, byName()) : now.unhide(original, byName()));
}

void ArrangedCategories::rename(const Category& category, const QString& name) const {
  save(_kind, prefs().rename(originalCategory(category), name, byName()));
}

void ArrangedCategories::move(const Category& category, int step, QList<Category> among) const {
  // Entries may carry the user's names, so each is turned back before it serves as a key.
  for (Category& other : among) other = originalCategory(other);
  // `among` decides what counts as one step. With 1 and 3 visible and 2 hidden between them,
  // moving 3 up puts it before 1.
  save(_kind, prefs().move(among, originalCategory(category), step, byName(), _ofProvider));
}

QString shownName(const Category& category) {
  return category.name == Category::leftOver ? I18n::l("Autres", "Others") : category.name;
}

int placeOfCategory(const QList<Category>& categories, const QString& id) {
  const auto found = std::ranges::find(categories, id, &Category::id);
  return found == categories.end() ? -1 : int(found - categories.begin());
}
