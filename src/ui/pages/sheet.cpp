/*
 * Turns a description of a sheet into rows of a list model and carries the user's choice back.
 * `setContent` brings a `Sheet` or a script's object into one form for `show`, which replaces the
 * rows. `choose` then either reports the code and leaves the sheet open, or closes the page with
 * it, and that is what `answer` waits for.
 */
#include "ui/pages/sheet.h"

#include <QJSValue>
#include <algorithm>

#include "ui/pages/pages.h"

namespace {

Sheet sheetOf(const QVariantMap& members) {
  Sheet sheet{.title = members["title"].toString(),
              .subtitle = members["subtitle"].toString(),
              .focus = members["focus"].toString(),
              .closeButton = members["closeButton"].toBool()};
  const QMetaObject& type = SheetRow::staticMetaObject;
  for (const QVariant& entry : members["rows"].toList()) {
    SheetRow& row = sheet.rows.emplace_back();
    const QVariantMap fields = entry.toMap();
    // Each member is written to the property of the same name; one that `SheetRow` doesn't have is
    // ignored.
    for (auto field = fields.begin(); field != fields.end(); ++field)
      type.property(type.indexOfProperty(qPrintable(field.key()))).writeOnGadget(&row, *field);
  }
  return sheet;
}

bool canBeChosen(const SheetRow& row) { return !row.info && !row.heading; }

} // namespace

void SheetPanel::show(Sheet sheet) {
  // Rows without a code still need a key in the list.
  for (int number = 0; SheetRow & row : sheet.rows)
    if (row.code.isEmpty() && !canBeChosen(row)) row.code = u"#%1"_qs.arg(number++);
  // Must be found out before `_rows` takes the new rows. From the codes a, b to b, c the sheet
  // goes on, since b remains; to c, d it begins anew. The first content never counts as another.
  const bool isOther = _rows.count() > 0 && std::ranges::none_of(sheet.rows, [this](auto& row) {
                         return canBeChosen(row) && _rows.indexOf(row.code) >= 0;
                       });
  _sheet = std::move(sheet);
  _rows.show(_sheet.rows);
  emit changed();
  if (isOther) emit begunAnew();
}

void SheetPanel::setContent(const QVariant& content) {
  if (content.metaType() == QMetaType::fromType<Sheet>()) return show(content.value<Sheet>());
  const bool isScript = content.metaType() == QMetaType::fromType<QJSValue>();
  show(sheetOf((isScript ? content.value<QJSValue>().toVariant() : content).toMap()));
}

int SheetPanel::startRow() const {
  // Of equal ranks `max_element` takes the first. A heading, a plain row and a marked one rank 0,
  // 1, 2, so the marked one wins. A switch that is on stays at 1, as its mark is a state and not
  // the current choice.
  const auto rank = [this](const SheetRow& row) {
    if (!canBeChosen(row)) return 0;
    if (!_sheet.focus.isEmpty() && row.code == _sheet.focus) return 3;
    return row.marked && !row.isSwitch ? 2 : 1;
  };
  const auto best = std::ranges::max_element(_sheet.rows, {}, rank);
  return best == _sheet.rows.end() || !canBeChosen(*best) ? -1 : _rows.indexOf(best->code);
}

void SheetPanel::choose(int row) {
  if (row < 0 || row >= _rows.count()) return;
  // A copy, because whoever hears `chosen` may call `show` and replace the rows.
  const SheetRow picked = _rows.at(row);
  if (picked.stays)
    emit chosen(picked.code);
  else
    close(picked.code);
}

void SheetPanel::close(const QString& code) { Page::of(this)->close(code); }

QCoro::Task<QString> SheetPanel::answer() {
  co_return (co_await Page::of(this)->answer()).toString();
}

SheetPanel* openSheet(Sheet sheet) {
  const auto* page = Pages::get().push("sheet", {{"sheet", QVariant::fromValue(sheet)}});
  return page ? page->findChild<SheetPanel*>() : nullptr;
}
