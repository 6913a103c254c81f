/*
 * Edits a working copy of the profile's rows. Every change goes into `_layout`, from which `show`
 * then builds all lines anew; only `save` stores it. Line numbers count the offered rows alone.
 */
#include "home/layout/home_layout_editor.h"

#include "home/home_rows.h"

HomeLayoutEditor::HomeLayoutEditor(QObject* parent) : QObject(parent) { show(); }

void HomeLayoutEditor::toggle(int line) {
  const QString id = _lines.at(line).id;
  if (_layout.hidden.removeAll(id) == 0) _layout.hidden << id;
  show();
}

void HomeLayoutEditor::move(int line, int step) {
  if (line + step < 0 || line + step >= _lines.count()) return;
  QStringList& order = _layout.order;
  // Neighbours on the screen may be apart in the order, so both are sought by id. With A, B, C and
  // B not offered, moving C up gives C, B, A.
  order.swapItemsAt(order.indexOf(_lines.at(line).id), order.indexOf(_lines.at(line + step).id));
  show();
}

void HomeLayoutEditor::reset() {
  _layout = HomeLayout::standard();
  show();
}

void HomeLayoutEditor::show() {
  std::vector<LayoutLine> lines;
  for (const QString& id : std::as_const(_layout.order))
    if (HomeRows::isOffered(id))
      lines.push_back({.id = id,
                       .name = HomeLayout::labelOf(id),
                       .shown = !_layout.hidden.contains(id),
                       .canMoveUp = !lines.empty(),
                       .canMoveDown = true});
  lines.back().canMoveDown = false;
  _lines.show(std::move(lines));
}
