/*
 * Gives QML static access to the focus code: it finds the tile or the keeper for an item and
 * passes the call on. Null items are accepted, and answered with false, null or an empty
 * rectangle.
 */
#include "ui/focus/focus_nav.h"

#include "ui/focus/focus_keeper.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/key_filter.h"
#include "ui/focus/navigator.h"

FocusNav::FocusNav(QObject* parent) : QObject(parent) {
  connect(&KeyFilter::get(), &KeyFilter::pointerLeadsChanged, this, &FocusNav::pointerLeadsChanged);
}

bool FocusNav::pointerLeads() { return KeyFilter::get().pointerLeads(); }

bool FocusNav::give(QQuickItem* item) {
  auto* tile = item ? Focus::entryOf(item) : nullptr;
  if (tile) tile->take();
  // True means that a tile was found and asked to take the focus.
  return tile;
}

bool FocusNav::move(QQuickItem* item, int key) {
  auto* keeper = FocusKeeper::around(item);
  const auto way = RemoteKeys::wayOf(key);
  // A key that stands for no direction moves nothing and gives false.
  return keeper && way && keeper->move(*way);
}

FocusKeeper* FocusNav::pageOf(QQuickItem* item) { return FocusKeeper::around(item); }

void FocusNav::letScroll(QQuickItem* item) {
  if (auto* keeper = FocusKeeper::around(item)) keeper->letScroll();
}

bool FocusNav::holds(QQuickItem* outer, QQuickItem* inner) {
  return outer && inner && (outer == inner || outer->isAncestorOf(inner));
}

QQuickItem* FocusNav::around(QQuickItem* item, const QString& name) {
  // The search starts at the parent, so the item's own name never matches.
  do item = item ? item->parentItem() : nullptr;
  while (item && item->objectName() != name);
  return item;
}

QRectF FocusNav::placeIn(QQuickItem* frame, QQuickItem* item) {
  // `placeOf` answers in scene coordinates, which are mapped into the frame's own.
  return frame && item ? frame->mapRectFromScene(Focus::placeOf(item)) : QRectF();
}
