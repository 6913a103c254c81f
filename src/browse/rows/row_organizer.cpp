/*
 * Applies the profile's stored arrangement to the named rows and lets the sheet edit it. The edits
 * change only the sheet's model until save writes order and hidden ids back to the profile notes.
 */
#include "browse/rows/row_organizer.h"

#include "store/store.h"
#include "ui/pages/page.h"
#include "ui/pages/pages.h"

std::vector<OrganizedRow> RowOrganizer::arranged(std::vector<OrganizedRow> rows) {
  const ProfileNotes::Rows stored = Store::get().profileNotes().catalogRows();
  for (OrganizedRow& row : rows) row.shown = !stored.hidden.contains(row.id);
  // Ids without a stored place all get the key after the last one and keep their default order.
  // With the order gone, d, b the rows a, b, c, d get the keys 3, 2, 3, 1 and become d, b, a, c.
  std::ranges::stable_sort(rows, {}, [&](const OrganizedRow& row) {
    return stored.order.contains(row.id) ? stored.order.indexOf(row.id) : stored.order.size();
  });
  return rows;
}

void RowOrganizer::open(std::vector<OrganizedRow> rows) {
  if (const Page* sheet = Pages::get().push("row_organizer"))
    sheet->findChild<RowOrganizer*>()->_rows.show(std::move(rows));
}

void RowOrganizer::toggle(int row) {
  OrganizedRow toggled = _rows.at(row);
  toggled.shown = !toggled.shown;
  _rows.update(row, toggled);
}

void RowOrganizer::move(int from, int to) {
  // The target is the place after the row was taken out, so moving 0 to 2 turns a, b, c into b, c,
  // a.
  to = std::clamp(to, 0, _rows.count() - 1);
  std::vector<OrganizedRow> rows = _rows.rows();
  const OrganizedRow moved = rows.at(from);
  rows.erase(rows.begin() + from);
  rows.insert(rows.begin() + to, moved);
  _rows.show(std::move(rows));
}

void RowOrganizer::save() {
  ProfileNotes& notes = Store::get().profileNotes();
  // A hidden row that has nothing to show just now stays hidden.
  ProfileNotes::Rows next{.hidden = notes.catalogRows().hidden};
  for (const OrganizedRow& row : _rows.rows()) {
    next.order << row.id;
    // Removing the id first keeps it from being listed twice, and it also brings back a row that
    // was switched on again.
    next.hidden.removeAll(row.id);
    if (!row.shown) next.hidden << row.id;
  }
  notes.setCatalogRows(next);
}
