/*
 * Keeps `seen` up to date by testing all its conditions again whenever something that can alter
 * them reports a change: the item's own geometry and visibility, its page, or the position of an
 * ancestor.
 */
#include "ui/controls/sight.h"

#include "ui/focus/navigator.h"
#include "ui/pages/page.h"

void Sight::componentComplete() {
  QQuickItem::componentComplete();
  // Queued, because `watch` walks the ancestors only once and they should be in place by then.
  QMetaObject::invokeMethod(this, &Sight::watch, Qt::QueuedConnection);
}

void Sight::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  check();
}

void Sight::watch() {
  connect(this, &QQuickItem::visibleChanged, this, &Sight::check);
  if (auto* page = Page::of(this)) connect(page, &Page::coveredChanged, this, &Sight::check);
  // A list scrolls by moving its content, which is one of the ancestors.
  for (auto* outer = parentItem(); outer; outer = outer->parentItem()) {
    connect(outer, &QQuickItem::xChanged, this, &Sight::check);
    connect(outer, &QQuickItem::yChanged, this, &Sight::check);
  }
  check();
}

void Sight::check() {
  const auto* page = Page::of(this);
  const bool seen =
      isVisible() && !(page && page->isCovered()) && !Focus::visiblePartOf(this).isEmpty();
  // The new value is stored before the signal, so handlers already read it.
  if (std::exchange(_seen, seen) != seen) emit seenChanged();
}
