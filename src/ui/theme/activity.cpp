/*
 * Filters the application's events to time the last input, and merges foreground, item visibility
 * and window state into one flag for periodic work. Two times are kept apart: one moves on
 * deliberate input and on coming to the front, the other on any input event. No timer runs, so
 * quiet is found only when somebody asks. UiActivity recomputes on signals from the item, its
 * window and the foreground tracker.
 */
#include "ui/theme/activity.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QQuickWindow>

namespace {

constexpr Millis quietTime = 180s;

/// Held keys and dragging may go on by themselves.
bool isDeliberate(const QEvent& event) {
  // A drag arrives as MouseMove with a button held, so only moves without a button count; the
  // press that began the drag has counted already.
  switch (event.type()) {
  case QEvent::KeyPress: return !static_cast<const QKeyEvent&>(event).isAutoRepeat();
  case QEvent::MouseMove: return static_cast<const QMouseEvent&>(event).buttons() == Qt::NoButton;
  case QEvent::MouseButtonPress:
  case QEvent::TouchBegin:
  case QEvent::Wheel: return true;
  default: return false;
  }
}

} // namespace

UserActivity::UserActivity() {
  qGuiApp->installEventFilter(this);
  connect(qGuiApp, &QGuiApplication::applicationStateChanged, this,
          [this](Qt::ApplicationState state) { setForeground(state == Qt::ApplicationActive); });
}

void UserActivity::note() {
  // Must be read before _last is overwritten: afterwards recent() would be true and onChange would
  // not run.
  const bool wasQuiet = !recent();
  get()._last = Clock::steady();
  if (wasQuiet && onChange) onChange();
}

bool UserActivity::recent() { return Clock::steady() - get()._last < quietTime; }

bool UserActivity::eventFilter(QObject* receiver, QEvent* event) {
  if (receiver->isWindowType() && isDeliberate(*event)) note();
  return false;
}

void UserActivity::setForeground(bool foreground) {
  if (std::exchange(_foreground, foreground) == foreground) return;
  // Refreshed before the signal, so that listeners that ask recent() get true.
  if (foreground) _last = Clock::steady();
  emit foregroundChanged();
  if (onChange) onChange();
}

UserIdle::UserIdle() { qGuiApp->installEventFilter(this); }

void UserIdle::poke() {
  get()._lastInput = Clock::steady();
  if (std::exchange(get()._idle, false)) emit get().idleChanged();
}

bool UserIdle::check() {
  auto& self = get();
  // The exchange runs only once the time is up, so idleChanged comes once per quiet spell, until
  // poke() clears the flag.
  if (Clock::steady() - self._lastInput >= quietTime && !std::exchange(self._idle, true))
    emit self.idleChanged();
  return self._idle;
}

bool UserIdle::eventFilter(QObject* receiver, QEvent* event) {
  // Items get hover events at every frame under a resting pointer; the window only gets real ones.
  if (receiver->isWindowType() && event->isInputEvent()) poke();
  return false;
}

UiActivity::UiActivity(QQuickItem* parent) : QQuickItem(parent) {
  connect(this, &QQuickItem::visibleChanged, this, &UiActivity::recompute);
  connect(&UserActivity::get(), &UserActivity::foregroundChanged, this, &UiActivity::recompute);
}

void UiActivity::componentComplete() {
  QQuickItem::componentComplete();
  recompute();
}

void UiActivity::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  // The window is null when the item leaves its scene. UniqueConnection keeps a return to the same
  // window from connecting twice.
  if (change != ItemSceneChange || !data.window) return;
  connect(data.window, &QWindow::visibilityChanged, this, &UiActivity::recompute,
          Qt::UniqueConnection);
  if (isComponentComplete()) recompute();
}

void UiActivity::recompute() {
  const bool isMinimised = window() && window()->visibility() == QWindow::Minimized;
  const bool active = isVisible() && UserActivity::foreground() && !isMinimised;
  if (std::exchange(_active, active) != active) emit activeChanged();
}
