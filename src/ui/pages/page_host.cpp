#include "ui/pages/page_host.h"

#include <QQuickWindow>

#include "ui/focus/key_filter.h"
#include "ui/pages/pages.h"
#include "ui/theme/responsive.h"

PageHost::PageHost(QQuickItem* parent) : QQuickItem(parent) { Pages::get().attach(this); }

PageHost::~PageHost() {
  disconnect(_focusWatch);
  disconnect(_frameWatch);
  KeyFilter::get().watch(nullptr);
  Pages::get().detach();
}

void PageHost::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change != ItemSceneChange) return;
  KeyFilter::get().watch(data.window);
  disconnect(_focusWatch);
  disconnect(_frameWatch);
  if (!data.window) return;
  Responsive::watch(*data.window);
  _focusWatch = connect(data.window, &QQuickWindow::activeFocusItemChanged, this, [] {
    if (auto* page = Pages::get().keyHolder()) page->settleSoon();
  });
  // A list that lays itself out for this frame may have taken the focus from its tile, and on a
  // busy machine the frame stays for long.
  _frameWatch = connect(data.window, &QQuickWindow::afterAnimating, this, [] {
    if (auto* page = Pages::get().keyHolder()) page->settleIfDue();
  });
}

void PageHost::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  for (auto* page : childItems()) page->setSize(now.size());
}

void PageHost::keyPressEvent(QKeyEvent* event) {
  event->setAccepted(Pages::get().handleKey(*event));
}
