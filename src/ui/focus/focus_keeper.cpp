#include "ui/focus/focus_keeper.h"

#include <QQuickWindow>
#include <algorithm>

#include "ui/focus/focus_tile.h"
#include "ui/focus/item_view.h"
#include "ui/focus/key_filter.h"
#include "ui/focus/navigator.h"

namespace {

/// Whether a remembered tile still stands for the same row: a delegate that is no longer current
/// may have been reused for another.
bool keepsItsRow(FocusTile* tile) {
  return tile && tile->isUsable() &&
         std::ranges::all_of(ItemView::around(tile),
                             [tile](const ItemView& view) { return view.isCurrent(tile); });
}

QPointer<FocusKeeper>& activeKeeper() {
  static QPointer<FocusKeeper> keeper;
  return keeper;
}

int lastNumber = 0;

QMetaMethod notifierOf(const QObject* object, const char* property) {
  const auto* type = object->metaObject();
  return type->property(type->indexOfProperty(property)).notifySignal();
}

} // namespace

FocusKeeper::FocusKeeper(QQuickItem* parent) : QQuickItem(parent), _number(++lastNumber) {
  setFlag(ItemIsFocusScope);
  connect(this, &FocusKeeper::seeksTileChanged, this, &FocusKeeper::settleSoon);
  connect(&KeyFilter::get(), &KeyFilter::pointerActed, this, &FocusKeeper::letScroll);
  connect(&KeyFilter::get(), &KeyFilter::keyComing, this, [this] {
    if (!_active) return;
    settle();
    takeHighlighted();
    if (!_tile) return;
    _claim = Claim::Chosen;
    _chosen = _tile;
  });
}

FocusKeeper* FocusKeeper::around(QQuickItem* item) {
  // Not qobject_cast: that still answers for a QML object that is half destroyed.
  for (; item; item = item->parentItem())
    if (auto* keeper = item->isFocusScope() ? dynamic_cast<FocusKeeper*>(item) : nullptr)
      return keeper;
  return nullptr;
}

FocusKeeper* FocusKeeper::active() { return activeKeeper(); }

int FocusKeeper::newestNumber() { return lastNumber; }

FocusTile* FocusKeeper::focusedTile() const { return _tile; }

QQuickItem* FocusKeeper::focusedItem() const { return _tile; }

void FocusKeeper::setActive(bool active) {
  if (active) activeKeeper() = this;
  if (std::exchange(_active, active) != active) settle();
}

void FocusKeeper::give(FocusTile* tile) {
  if (!tile || !tile->isFocusable()) return;
  _reveals = !tile->isHovered(); // a list must not move under the mouse
  place(tile, Claim::Chosen);
  settleSoon();
}

void FocusKeeper::dropFocus() {
  if (auto* inner = scopedFocusItem()) inner->setFocus(false);
  _claim = Claim::Makeshift;
  _chosen = nullptr;
  follow(nullptr);
}

bool FocusKeeper::move(Way way) {
  if (!_tile) return false;
  auto* tile = Focus::next(this, _tile, way);
  give(tile);
  return tile;
}

void FocusKeeper::offer(FocusTile* tile) {
  if (std::ranges::find(_offers, tile, &QPointer<FocusTile>::data) == _offers.end())
    _offers.emplace_back(tile);
}

/// What is highlighted is what a key acts on, and that may be a tile under the mouse.
void FocusKeeper::takeHighlighted() {
  auto* tile = FocusTile::pointedAt();
  if (!tile || !isAncestorOf(tile) || !tile->isUsable()) return;
  auto* holder = window()->activeFocusItem();
  const auto* around = FocusTile::around(holder);
  if (around && around != holder) return; // a text is being edited
  give(tile);
  emit tile->aimed();
}

void FocusKeeper::settleSoon() {
  if (!_active || std::exchange(_settleQueued, true)) return;
  QMetaObject::invokeMethod(
      this,
      [this] {
        _settleQueued = false;
        settle();
      },
      Qt::QueuedConnection);
}

void FocusKeeper::settle() {
  if (!_active) return;
  layOutLists();
  auto* held = holder();
  if (held && held != _tile) {
    place(held, Claim::Chosen); // a list, or code of the page, has moved the focus
  } else if (auto* better = !held || _claim == Claim::Makeshift ? betterClaim() : nullptr) {
    place(better, Claim::Chosen);
  } else if (held) {
    place(held, _claim);
  } else if (auto* tile = substitute()) {
    _reveals = true;
    place(tile, Claim::Makeshift);
  } else {
    if (auto* inner = scopedFocusItem()) inner->setFocus(false);
    _claim = Claim::Makeshift;
    follow(nullptr);
  }
  _offers.clear();
  setFocus(true);
  emit settled();
}

void FocusKeeper::layOutLists() {
  const auto around = _around; // laying out runs the page's own handlers
  for (auto outer = around.rbegin(); outer != around.rend(); ++outer)
    if (const auto view = ItemView::of(*outer)) view->layOut();
}

// Not the window's active focus item: a covered page and an inactive window have none.
QQuickItem* FocusKeeper::innermostFocus() const {
  QQuickItem* item = scopedFocusItem();
  while (item && item->isFocusScope() && item->scopedFocusItem()) item = item->scopedFocusItem();
  return item;
}

FocusTile* FocusKeeper::holder() const {
  auto* tile = FocusTile::around(innermostFocus());
  return (tile == _tile ? keepsItsRow(tile) : Focus::isAlive(tile)) ? tile : nullptr;
}

FocusTile* FocusKeeper::betterClaim() const {
  if (keepsItsRow(_chosen) && isAncestorOf(_chosen) && _chosen != holder()) return _chosen;
  const auto offer = std::ranges::find_if(_offers, Focus::isAlive);
  return offer == _offers.end() ? nullptr : offer->data();
}

FocusTile* FocusKeeper::substitute() {
  if (keepsItsRow(_tile) && isAncestorOf(_tile)) return _tile;
  if (!_seeksTile) return nullptr;
  for (const auto& outer : _around) {
    const auto view = ItemView::of(outer);
    // A plain ancestor may be a delegate that shows another row by now; its list knows better.
    QQuickItem* within = view && view->currentItem() ? view->currentItem() : outer.data();
    if (!within || !isAncestorOf(within)) continue;
    auto* tile = Focus::closest(within, _place);
    if (tile && (view || keepsItsRow(tile))) return tile;
  }
  return _place.isNull() ? Focus::entryOf(this) : Focus::closest(this, _place);
}

void FocusKeeper::place(FocusTile* tile, Claim claim) {
  const QPointer alive(tile);
  _claim = claim;
  if (claim == Claim::Chosen) _chosen = tile;
  // A new current index gives the focus to its delegate, so the indexes come first.
  for (const auto& view : ItemView::around(tile))
    if (alive) view.makeCurrent(tile);
  if (alive && FocusTile::around(innermostFocus()) != tile) {
    tile->setFocus(true);
    for (auto* outer = alive ? tile->parentItem() : nullptr; outer && outer != this;
         outer = outer->parentItem())
      if (outer->isFocusScope()) outer->setFocus(true);
  }
  // A handler of the focus may have passed it on already.
  if (!alive || (claim == Claim::Chosen && _chosen != tile)) return;
  follow(tile);
  if (_reveals) Focus::reveal(tile);
  _place = Focus::placeOf(tile);
}

void FocusKeeper::follow(FocusTile* tile) {
  if (tile == _tile && (tile || _watches.empty())) return;
  _tile = tile;
  for (const auto& watch : std::exchange(_watches, {})) disconnect(watch);
  if (tile) _around.clear();

  static const QMetaMethod resettle =
      staticMetaObject.method(staticMetaObject.indexOfSlot("settleSoon()"));
  const auto watch = [this](const QQuickItem* item, std::initializer_list<const char*> names) {
    for (const char* name : names)
      if (const auto notifier = notifierOf(item, name); notifier.isValid())
        _watches.push_back(connect(item, notifier, this, resettle));
  };
  if (tile) _watches.push_back(connect(tile, &QObject::destroyed, this, &FocusKeeper::settleSoon));
  for (QQuickItem* item = tile; item && item != this; item = item->parentItem()) {
    if (item != tile) _around.emplace_back(item);
    if (Focus::scrolls(item)) {
      watch(item, {"width", "height", "contentWidth", "contentHeight", "currentItem"});
    } else if (!item->parentItem() || !Focus::scrolls(item->parentItem())) {
      _watches.push_back(connect(item, &QQuickItem::xChanged, this, &FocusKeeper::settleSoon));
      _watches.push_back(connect(item, &QQuickItem::yChanged, this, &FocusKeeper::settleSoon));
    }
  }
  emit focusedTileChanged();
}
