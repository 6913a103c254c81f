/*
 * Turns keys, mouse buttons and hovering on one item into taps, menu requests and a highlight.
 * Presses that may grow long run from beginPress to endPress, which share one timer and the _down
 * flag; an OK that can't open a menu acts at once. Changes that affect whether the tile can be
 * used are passed to the keeper around it. Two static pointers, to the tile pointed at and the one
 * last focused, let tiles agree on who is highlighted.
 */
#include "ui/focus/focus_tile.h"

#include <QCursor>
#include <QMetaMethod>
#include <QPointer>

#include "ui/focus/focus_keeper.h"
#include "ui/focus/key_filter.h"
#include "ui/focus/remote_keys.h"
#include "ui/theme/fx.h"

namespace {

constexpr Millis bounceTime{90};

QPointer<FocusTile>& tileUnderPointer() {
  static QPointer<FocusTile> tile;
  return tile;
}

} // namespace

FocusTile::FocusTile(QQuickItem* parent) : QQuickItem(parent) {
  setAcceptedMouseButtons(Qt::LeftButton | Qt::RightButton);
  setAcceptHoverEvents(true);
  setCursor(Qt::PointingHandCursor);
}

FocusTile* FocusTile::around(QQuickItem* item) {
  for (; item; item = item->parentItem())
    if (auto* tile = dynamic_cast<FocusTile*>(item)) return tile;
  return nullptr;
}

FocusTile* FocusTile::pointedAt() { return tileUnderPointer(); }

bool FocusTile::isCalled(const QString& name) const {
  return name == _label || name == _debugLabel;
}

bool FocusTile::isUsable() const {
  return _focusable && isVisible() && isEnabled() && width() > 0 && height() > 0;
}

void FocusTile::setFocusable(bool focusable) {
  if (std::exchange(_focusable, focusable) == focusable) return;
  announce();
  emit focusableChanged();
}

void FocusTile::setAutofocus(bool autofocus) {
  if (std::exchange(_autofocus, autofocus) == autofocus) return;
  announce();
  emit autofocusChanged();
}

void FocusTile::take() {
  if (auto* keeper = FocusKeeper::around(this)) keeper->give(this);
}

void FocusTile::componentComplete() {
  QQuickItem::componentComplete();
  announce();
}

void FocusTile::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change == ItemActiveFocusHasChanged) {
    // A press must not outlive the focus, or the hold timer could still open the menu after the
    // focus has moved on.
    if (!data.boolValue) endPress();
    updateHighlight();
  } else if (change == ItemVisibleHasChanged || change == ItemEnabledHasChanged ||
             change == ItemSceneChange) {
    if (change == ItemEnabledHasChanged) updateHighlight();
    announce();
  }
}

void FocusTile::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  // isUsable only asks whether there is any size, so growing from 100 to 120 wide reports nothing,
  // but growing from 0 does.
  if (now.isEmpty() != before.isEmpty()) announce();
}

void FocusTile::announce() {
  // Setters and item changes arrive while QML is still filling in properties; componentComplete
  // makes up for them with one call.
  if (!isComponentComplete()) return;
  auto* keeper = FocusKeeper::around(this);
  if (!keeper) return;
  if (_autofocus && isUsable()) keeper->offer(this);
  keeper->settleSoon();
}

bool FocusTile::hasMenu() const {
  return _menuEnabled && isSignalConnected(QMetaMethod::fromSignal(&FocusTile::menu));
}

void FocusTile::keyPressEvent(QKeyEvent* event) {
  // Qt hands keys that a child ignored on to its parents, so the tile checks that the focus is its
  // own.
  const bool mine = hasActiveFocus() && RemoteKeys::isPlain(int(event->modifiers()));
  if (mine && RemoteKeys::isOk(event->key())) {
    pressOk(event->isAutoRepeat());
  } else if (mine && event->key() == Qt::Key_Menu && hasMenu()) {
    if (!event->isAutoRepeat()) emit menu();
  } else {
    event->ignore();
  }
}

void FocusTile::pressOk(bool isRepeat) {
  if (isRepeat && !_allowRepeat) return;
  // With a menu, the tap has to wait for the release, as only then is the press known to be short.
  // This comes before the check for inert, so an inert tile can still open its menu.
  if (hasMenu() && _menuOnHeldOk && !_allowRepeat) return beginPress(true);
  if (_inert) return;
  if (isRepeat && isSignalConnected(QMetaMethod::fromSignal(&FocusTile::repeated))) {
    emit repeated();
    return;
  }
  setPressed(true);
  _pressTimer.once(bounceTime, [this] { setPressed(false); });
  activate();
}

void FocusTile::keyReleaseEvent(QKeyEvent* event) {
  // _down is false once the hold has opened the menu or the focus has left, so the late release
  // doesn't tap as well.
  if (!RemoteKeys::isOk(event->key()) || !_down) return event->ignore();
  if (!event->isAutoRepeat() && endPress()) activate();
}

void FocusTile::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) return beginPress(hasMenu());
  if (!hasMenu()) return event->ignore();
  take();
  emit menu();
}

void FocusTile::mouseReleaseEvent(QMouseEvent* event) {
  // endPress comes first so that the press also ends when the button is released outside the tile.
  if (!endPress() || !contains(event->position())) return;
  take();
  activate();
}

void FocusTile::mouseUngrabEvent() { endPress(); }

void FocusTile::beginPress(bool leadsToMenu) {
  _down = true;
  setPressed(true);
  _pressTimer.stop();
  if (!leadsToMenu) return;
  _pressTimer.once(holdTime, [this] {
    // Clears _down before the menu opens; the release that follows then finds no press to turn
    // into a tap.
    endPress();
    take();
    Fx::pressFeedback();
    emit menu();
  });
}

bool FocusTile::endPress() {
  _pressTimer.stop();
  setPressed(false);
  return std::exchange(_down, false);
}

void FocusTile::activate() {
  if (_inert) return;
  const Millis now = Clock::steady();
  // With taps at 1000, 1300 and 1340 ms the second is dropped and the third counts: a dropped one
  // doesn't move _activatedAt.
  if (!_allowRepeat && _activatedAt && now - *_activatedAt < debounceTime) return;
  _activatedAt = now;
  Fx::pressFeedback();
  emit tapped();
}

void FocusTile::hoverEnterEvent(QHoverEvent* event) {
  _underPointer = true;
  // Only tiles under the pointer listen, and a repeated enter adds no second connection.
  connect(&KeyFilter::get(), &KeyFilter::pointerLeadsChanged, this, &FocusTile::updateHighlight,
          Qt::UniqueConnection);
  updateHighlight();
  event->ignore(); // what lies around the tile may follow the pointer too
}

void FocusTile::hoverLeaveEvent(QHoverEvent* event) {
  _underPointer = false;
  KeyFilter::get().disconnect(this);
  updateHighlight();
  event->ignore();
}

void FocusTile::setPressed(bool pressed) {
  if (std::exchange(_pressed, pressed) != pressed) emit pressedChanged();
}

void FocusTile::updateHighlight() {
  static QPointer<FocusTile> focused;
  QPointer<FocusTile>& pointedAt = tileUnderPointer();
  const bool hovered = _underPointer && isEnabled() && KeyFilter::get().pointerLeads();
  const bool pointerCameOrWent = std::exchange(_hovered, hovered) != hovered;
  if (pointerCameOrWent && hovered)
    pointedAt = this;
  else if (pointerCameOrWent && pointedAt == this)
    pointedAt = nullptr;
  if (hasActiveFocus()) focused = this;

  // The focused tile gives up its highlight only to a usable tile under the mouse.
  const bool isOutshone = pointedAt && pointedAt != this && pointedAt->isUsable();
  const bool highlighted = hovered || (hasActiveFocus() && !isOutshone);
  if (std::exchange(_highlighted, highlighted) != highlighted) emit highlightedChanged();
  if (!pointerCameOrWent) return;
  // The focused tile's highlight depends on pointedAt, which has just changed. The nested call
  // finds itself in `focused`, so it goes no deeper.
  if (focused && focused != this) focused->updateHighlight();
  emit hoveredChanged();
}
