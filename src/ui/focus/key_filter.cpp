/*
 * Filters the window's events and decides which keys and clicks reach the items. A key goes
 * through mendsRepeat, which may hold back a release or join it to the press that follows, then
 * through takes, where curtains, shortcuts and the guard for held keys have their say. What
 * mendsRepeat sends again comes back through the same filter. Clicks pass the guard for
 * double-clicks, and both kinds of input settle whether the pointer leads.
 */
#include "ui/focus/key_filter.h"

#include <QGuiApplication>
#include <QQuickItem>
#include <QQuickWindow>
#include <QScopedValueRollback>
#include <QStyleHints>
#include <algorithm>

#include "ui/focus/focus_keeper.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/remote_keys.h"

namespace {

bool isOkOrBack(const QKeyEvent& event) {
  return RemoteKeys::isOk(event.key()) || RemoteKeys::isBack(event.key());
}

} // namespace

bool HeldOkGuard::swallows(const QKeyEvent& event, QObject* focused) {
  if (!isOkOrBack(event)) return false;
  if (event.type() == QEvent::KeyPress && !event.isAutoRepeat()) {
    _pressedOn[event.key()] = focused;
    return false;
  }
  // Repeats and releases pass only to the item that got the press. If it has died, the pointer is
  // null and a newly focused item doesn't match.
  return _pressedOn.value(event.key()) != focused;
}

bool DoubleClickGuard::swallows(const QMouseEvent& event, const QObject* tile,
                                const FocusKeeper* page) {
  if (event.button() != Qt::LeftButton) return false;
  // The release shares the fate of its press, so no item gets half a click.
  if (event.type() != QEvent::MouseButtonPress) return _isSwallowing;
  const QStyleHints& hints = *QGuiApplication::styleHints();
  // Time and place are stored even for a click that gets swallowed, so a third one is measured
  // from the second.
  const quint64 before = std::exchange(_clickedAt, event.timestamp());
  const QPointF way = event.globalPosition() - std::exchange(_place, event.globalPosition());
  const bool isSecond = event.timestamp() - before < quint64(hints.mouseDoubleClickInterval()) &&
                        way.manhattanLength() <= hints.mouseDoubleClickDistance();
  // On the same page, another tile under the mouse counts as opened. Another page counts only if
  // it is newer than the first click: with 3 as the newest then, page 4 swallows the click and
  // page 2 lets it through.
  const bool hasOpened = page == _page ? tile != _tile : page && page->number() > _newestPage;
  _isSwallowing = isSecond && hasOpened;
  if (_isSwallowing) return true;
  _tile = tile;
  _page = page;
  _newestPage = FocusKeeper::newestNumber();
  return false;
}

KeyFilter::KeyFilter() {
  _releaseTimer.setSingleShot(true);
  // A genuine release thus arrives about 10 ms late, or sooner if another key event pushes it out.
  _releaseTimer.setInterval(10);
  connect(&_releaseTimer, &QTimer::timeout, this, &KeyFilter::sendHeldRelease);
}

KeyFilter& KeyFilter::get() {
  static KeyFilter filter;
  return filter;
}

void KeyFilter::watch(QQuickWindow* window) {
  if (_window) _window->removeEventFilter(this);
  // A release held for the old window must not be sent to the new one.
  _releaseTimer.stop();
  _heldRelease.reset();
  _window = window;
  if (window) window->installEventFilter(this);
}

void KeyFilter::subscribe(QObject* owner, Rank rank, Subscriber subscriber) {
  // Entries of dead owners stay until the next subscription; isTakenBy skips them meanwhile.
  std::erase_if(_subscriptions, [](const Subscription& one) { return !one.owner; });
  _subscriptions.push_back({owner, rank, std::move(subscriber)});
}

bool KeyFilter::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
  case QEvent::KeyPress:
  case QEvent::KeyRelease: {
    const auto& key = *static_cast<QKeyEvent*>(event);
    return mendsRepeat(key) || takes(key);
  }
  case QEvent::MouseMove: {
    const QPointF at = static_cast<QMouseEvent*>(event)->globalPosition();
    // A move event at an unchanged position is no use of the mouse and must not take the lead from
    // the keys.
    if (std::exchange(_pointerAt, at) != at) setPointerLeads(true);
    return false;
  }
  case QEvent::MouseButtonPress:
    setPointerLeads(true);
    emit pointerActed();
    [[fallthrough]];
  case QEvent::MouseButtonDblClick:
  case QEvent::MouseButtonRelease:
    return _clickGuard.swallows(*static_cast<QMouseEvent*>(event), FocusTile::pointedAt(),
                                FocusKeeper::active());
  case QEvent::TouchBegin:
  case QEvent::Wheel:
    setPointerLeads(true);
    emit pointerActed();
    return false;
  default: return false;
  }
}

// X11 sends a held key as pairs of release and press with the same time, and Qt marks them as
// repeats only when it happens to read both at once. So a release waits a moment for its twin.
bool KeyFilter::mendsRepeat(const QKeyEvent& event) {
  // Events being resent pass, or a release would be held again and again. Those without a time
  // can't be paired.
  if (_resending || event.timestamp() == 0) return false;
  if (_heldRelease && event.type() == QEvent::KeyPress && event.key() == _heldRelease->key() &&
      event.timestamp() == _heldRelease->timestamp()) {
    _heldRelease.reset();
    QKeyEvent repeat(QEvent::KeyPress, event.key(), event.modifiers(), event.text(), true);
    resend(repeat);
    return true;
  }
  // Any other key event first pushes out the held release, which keeps the order of events.
  sendHeldRelease();
  if (event.type() != QEvent::KeyRelease || event.isAutoRepeat()) return false;
  _heldRelease.reset(event.clone());
  _releaseTimer.start();
  return true;
}

void KeyFilter::sendHeldRelease() {
  // The member is emptied before sending, so a nested call finds nothing to send twice.
  if (const auto release = std::move(_heldRelease)) resend(*release);
}

void KeyFilter::resend(QKeyEvent& event) {
  if (!_window) return;
  const QScopedValueRollback resending(_resending, true);
  QCoreApplication::sendEvent(_window, &event);
}

bool KeyFilter::isTakenBy(Rank rank, const QKeyEvent& event) const {
  const auto subscriptions = _subscriptions; // a subscriber may subscribe another
  return std::ranges::any_of(subscriptions, [&](const Subscription& one) {
    return one.rank == rank && one.owner && one.subscriber(event);
  });
}

bool KeyFilter::takes(const QKeyEvent& event) {
  const bool curtained = isTakenBy(Rank::Curtain, event);
  if (!curtained && event.type() == QEvent::KeyPress) {
    // A held OK asks for nothing new: what its press opened may still be on its way to the focus.
    if (!event.isAutoRepeat() || !isOkOrBack(event)) emit keyComing();
    // Follows the signal because this makes the hovered tile let go, after which
    // FocusTile::pointedAt gives null.
    setPointerLeads(false);
  }
  const bool taken = curtained || isTakenBy(Rank::Shortcut, event);
  // A press that a subscriber took belongs to no item, and so does the rest of it.
  QObject* receiver = taken || !_window ? nullptr : _window->activeFocusItem();
  // The guard is asked first so that it also records a press that was taken, with no receiver;
  // later repeats then don't match the focused item.
  return _guard.swallows(event, receiver) || taken;
}

void KeyFilter::setPointerLeads(bool leads) {
  if (std::exchange(_pointerLeads, leads) != leads) emit pointerLeadsChanged();
}
