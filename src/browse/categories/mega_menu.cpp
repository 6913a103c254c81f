/*
 * Fills the menu in two steps: at once with what was last listed for the same source and kind,
 * then with what the snapshot, the database or, failing these, the provider gives. Both go through
 * `show`, which narrows the list to the current audience. The remembered lists are shared by the
 * menus and kept as they were before that narrowing.
 */
#include "browse/categories/mega_menu.h"

#include "catalog/catalog.h"
#include "catalog/catalog_import.h"
#include "store/store.h"
#include "ui/pages/page.h"

namespace {

/// What the menus listed last, so that they open filled; by source and kind.
std::map<std::pair<QString, MediaKind>, CountedCategories> lastListed;

/// While an import writes, the database keeps its readers waiting. Not yet for any profile.
QCoro::Task<CountedCategories> storedCategories(QString sourceId, MediaKind kind) {
  if (CatalogImport::get().busy(sourceId)) {
    const auto snapshot = co_await CatalogCache::readHome(sourceId, kind, Audience::unrestricted());
    co_return snapshot ? CatalogContent::of(*snapshot).categories : CountedCategories();
  }
  // A failed read becomes an empty list, which sends `load` on to the remembered list and then to
  // the provider.
  co_return (co_await CountedCategories::read(sourceId, kind, Audience::current())).valueOr({});
}

} // namespace

MegaMenu::MegaMenu(QObject* parent) : QObject(parent) {
  connect(&_categories, &CategoryEntries::chosen, this, [this](const CategoryOpener::Choice& id) {
    Page::of(this)->close();
    CategoryOpener::get().open(kind(), id);
  });
}

QCoro::Task<> MegaMenu::load() {
  const auto alive = _life.now();
  const Source* current = Store::get().sources().current();
  const Source source = current ? *current : Source();
  const std::pair key(source.id, kind());
  show(lastListed[key]);

  CountedCategories found = co_await storedCategories(source.id, key.second);
  if (found.list.isEmpty()) found = lastListed[key];
  if (found.list.isEmpty() && current)
    found.list = (co_await Catalog(source).categories(key.second)).valueOr({});
  // Remembered before the check below, so that an answer that comes after the page has closed
  // still fills the next menu.
  lastListed[key] = found;
  if (!alive() || !Page::of(this)->isOpen()) co_return;
  show(found);
  if (_loading) Page::of(this)->close(true);
}

void MegaMenu::show(const CountedCategories& categories) {
  _categories.show(kind(), categories.permitted(Audience::current()));
  _loading = !_categories.hasAny();
  emit changed();
}
