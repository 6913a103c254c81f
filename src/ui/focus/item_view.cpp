/*
 * Reads and steers a Qt list or grid by the names of its properties and methods. Positions run
 * from -1 for the header to count for the footer; step yields such a position, build turns one
 * into an item and indexOf goes the other way. An ItemView holds a bare pointer and owns nothing,
 * so it must not outlive the view.
 */
#include "ui/focus/item_view.h"

#include <algorithm>

namespace {
constexpr int containMode = 4; // ItemView.Contain
constexpr int headerIndex = -1;
} // namespace

std::optional<ItemView> ItemView::of(QQuickItem* item) {
  if (item && item->isFocusScope() && item->inherits("QQuickItemView")) return ItemView(item);
  return std::nullopt;
}

std::vector<ItemView> ItemView::around(QQuickItem* item) {
  std::vector<ItemView> views;
  // Starts at the parent, so an item that is a view itself is not in its own list.
  for (auto* outer = item->parentItem(); outer; outer = outer->parentItem())
    if (const auto view = of(outer)) views.push_back(*view);
  return views;
}

QQuickItem* ItemView::part(const char* name) const {
  return _view->property(name).value<QQuickItem*>();
}

QQuickItem* ItemView::currentItem() const { return part("currentItem"); }

int ItemView::count() const { return _view->property("count").toInt(); }

QQuickItem* ItemView::itemAt(int index) const {
  QQuickItem* delegate = nullptr;
  QMetaObject::invokeMethod(_view, "itemAtIndex", Q_RETURN_ARG(QQuickItem*, delegate),
                            Q_ARG(int, index));
  return delegate;
}

// Climbs to the direct child of the content item; an item outside the view ends as null.
QQuickItem* ItemView::delegateOf(QQuickItem* inner) const {
  const auto* content = part("contentItem");
  while (inner && inner->parentItem() != content) inner = inner->parentItem();
  return inner;
}

std::optional<int> ItemView::indexOf(QQuickItem* delegate) const {
  const int current = _view->property("currentIndex").toInt();
  if (delegate == currentItem()) return current;
  if (delegate == part("headerItem")) return headerIndex;
  if (delegate == part("footerItem")) return count();

  int index = -1;
  QMetaObject::invokeMethod(_view, "indexAt", Q_RETURN_ARG(int, index),
                            Q_ARG(qreal, delegate->x() + delegate->width() / 2),
                            Q_ARG(qreal, delegate->y() + delegate->height() / 2));
  // The spot may belong to another row while delegates move, so the answer counts only if it names
  // this very delegate.
  if (index >= 0 && itemAt(index) == delegate) return index;

  // During a transition, or before its row is laid out, a delegate is not at its place.
  constexpr int reach = 40;
  // With the current row at 10 this tries 0 to 50; an index without a delegate gives null and
  // matches nothing.
  for (index = std::max(0, current - reach); index <= current + reach; ++index)
    if (itemAt(index) == delegate) return index;
  return std::nullopt;
}

std::optional<int> ItemView::step(int index, Way way) const {
  if (_view->inherits("QQuickGridView")) return stepInGrid(index, way);
  const bool runsDown = _view->property("orientation").toInt() == Qt::Vertical;
  if (runsDown != (way == Way::Up || way == Way::Down)) return std::nullopt;
  const int next = index + (way == Way::Down || way == Way::Right ? 1 : -1);
  // In a list of 5, one step on from 4 gives 5, the footer, even if the view has none; build then
  // returns null.
  return next >= headerIndex && next <= count() ? std::optional(next) : std::nullopt;
}

std::optional<int> ItemView::stepInGrid(int index, Way way) const {
  const auto real = [this](const char* name) { return _view->property(name).toReal(); };
  const qreal room = _view->width() - real("leftMargin") - real("rightMargin");
  // A room of 960 with cells 200 wide holds 4 columns. At least one is assumed, as the index is
  // divided by this.
  const int columns = std::max(1, int(room / real("cellWidth")));
  const int size = count();
  const bool isRow = index > headerIndex && index < size;
  switch (way) {
  case Way::Left:
    if (isRow && index % columns > 0) return index - 1;
    break;
  case Way::Right:
    if (isRow && index % columns < columns - 1 && index + 1 < size) return index + 1;
    break;
  case Way::Up:
    // From the footer up leads to the last cell, from the first line to the header: with 4
    // columns, 2 - 4 is raised to -1.
    if (index > headerIndex) return isRow ? std::max(index - columns, headerIndex) : size - 1;
    break;
  case Way::Down:
    if (index == headerIndex) return 0;
    if (!isRow) break;
    // With 10 cells in 4 columns, 7 leads to 9 because the last line is short, and 8, already in
    // that line, leads to the footer.
    return index / columns == (size - 1) / columns ? size : std::min(index + columns, size - 1);
  }
  return std::nullopt;
}

QQuickItem* ItemView::build(int index) const {
  if (index == headerIndex) return part("headerItem");
  if (index == count()) return part("footerItem");
  if (auto* delegate = itemAt(index)) return delegate;
  // Scrolling makes the view create the delegate, so it is asked for again afterwards.
  QMetaObject::invokeMethod(_view, "positionViewAtIndex", Q_ARG(int, index),
                            Q_ARG(int, containMode));
  return itemAt(index);
}

void ItemView::makeCurrent(QQuickItem* inner) const {
  // Also stops for the header, the footer and items outside the view, so currentIndex is not set
  // to -1 or count and indexOf gets no null.
  if (isCurrent(inner)) return;
  if (const auto index = indexOf(delegateOf(inner))) _view->setProperty("currentIndex", *index);
}

bool ItemView::isCurrent(QQuickItem* inner) const {
  const auto* delegate = delegateOf(inner);
  return !delegate || delegate == currentItem() || delegate == part("headerItem") ||
         delegate == part("footerItem");
}

void ItemView::layOut() const { QMetaObject::invokeMethod(_view, "forceLayout"); }
