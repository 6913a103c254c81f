/*
 * Runs the organiser's sheet: it turns the categories, and any further entries of the calling
 * screen, into one flat list of rows. Each action works on the row's number in that list, saves
 * through `_categories` or `_more`, and then calls `show`, which builds all rows anew from the
 * stored state.
 */
#include "arranger/category_organizer.h"

#include "arranger/category_arranger.h"
#include "base/waiting.h"

void CategoryOrganizer::open(ArrangedCategories categories, OrganizerSection more) {
  _categories = std::move(categories);
  _more = std::move(more);
  show();
}

void CategoryOrganizer::toggle(int row) {
  const OrganizerRow chosen = _rows.at(row);
  // `shown` is the state before the press, which is just what `setHidden` needs: a row that was
  // shown gets hidden, and the reverse.
  if (chosen.isCategory)
    _categories.setHidden(chosen.category(), chosen.shown);
  else
    _more.toggle(chosen.id);
  show();
}

void CategoryOrganizer::rename(int row) { detach(askName(_rows.at(row).category())); }

void CategoryOrganizer::move(int row, int step) {
  // Hidden categories have rows here too, so a step counts them, unlike in the quick menu.
  _categories.move(_rows.at(row).category(), step, _categories.all());
  show();
}

QCoro::Task<> CategoryOrganizer::askName(Category category) {
  // Taken before the wait, so that it can tell afterwards whether this object still exists.
  // Without it, the lines below could touch a closed sheet's members.
  const auto alive = _life.now();
  const auto name = co_await askCategoryName(category.name);
  if (!name || !alive()) co_return;
  _categories.rename(category, *name);
  show();
}

void CategoryOrganizer::show() {
  std::vector<OrganizerRow> rows;
  const QList<Category> all = _categories.all();
  const QSet<QString> hidden = _categories.hiddenIds();
  // Must loop by reference: the first and last rows are told by their addresses, and a copy would
  // match neither.
  for (const Category& category : all)
    rows.push_back({.key = "category " + category.id,
                    .id = category.id,
                    .name = category.name,
                    .shown = !hidden.contains(category.id),
                    .isCategory = true,
                    .canMoveUp = &category != &all.first(),
                    .canMoveDown = &category != &all.last()});
  // A screen without further entries leaves `entries` unset. The heading goes to the first entry,
  // and `exchange` leaves it empty for the others.
  if (_more.entries)
    for (QString heading = _more.heading; const auto& entry : _more.entries())
      rows.push_back({.key = "entry " + entry.id,
                      .id = entry.id,
                      .name = entry.name,
                      .heading = std::exchange(heading, {}),
                      .shown = entry.shown});
  _rows.show(std::move(rows));
}
