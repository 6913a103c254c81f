/*
 * Takes the mouse's wheel from a view and glides it to a target offset instead. The event filter
 * hands each notch to `turn`, which sets the target and starts the animation; its values go
 * through `follow` to the view. `_shown` remembers the offset last seen or set here: if the view
 * stands elsewhere, something else has moved it, and the glide gives way.
 */
#include "ui/lists/wheel_steps.h"

#include "ui/focus/navigator.h"
#include "ui/theme/perf.h"

#include <QGuiApplication>
#include <QPointingDevice>
#include <QStyleHints>
#include <QWheelEvent>

namespace {

constexpr qreal notch = 120;
constexpr int pixelsPerLine = 24; // as Qt's own lists have it

bool isOfFingers(const QWheelEvent& event) {
  // Not every platform reports phases, so the kind of device is asked as well.
  return event.phase() != Qt::NoScrollPhase ||
         event.pointingDevice()->type() == QInputDevice::DeviceType::TouchPad;
}

} // namespace

WheelSteps::WheelSteps(QObject* parent) : QObject(parent) {
  _glide.setEasingCurve(QEasingCurve::OutQuad);
  connect(&_glide, &QVariantAnimation::valueChanged, this, [this](const QVariant& offset) {
    if (_glide.state() == QAbstractAnimation::Running) follow(offset.toReal());
  });
  connect(&_glide, &QVariantAnimation::finished, this, [this] {
    if (_isRunning) follow(_target); // with reduced effects there was no step before
    setRunning(false);
  });
}

void WheelSteps::setView(QQuickItem* view) {
  if (_view == view) return;
  if (_view) _view->removeEventFilter(this);
  _view = view;
  if (view) view->installEventFilter(this);
  emit viewChanged();
}

bool WheelSteps::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::Wheel || !_view->property("interactive").toBool()) return false;
  auto& wheel = *static_cast<QWheelEvent*>(event);
  if (isOfFingers(wheel)) return false;
  const QPoint angle = wheel.angleDelta();
  // Vertical goes first, and sideways only gets its chance if that did nothing. Returning true
  // keeps the event from the view's own flick, while the accepted flag tells whether a list around
  // it may still have it.
  wheel.setAccepted(turn(Qt::Vertical, angle.y()) || turn(Qt::Horizontal, angle.x()));
  return true;
}

/// False at the end of the view: the list around it may move.
bool WheelSteps::turn(Qt::Orientation axis, int angle) {
  const auto view = Focus::viewportOf(_view, axis);
  // The check of the limits also protects `std::clamp` below, which needs them in order.
  if (angle == 0 || !view || view->limits.end - view->limits.begin < 1) return false;

  const bool isOurs = axis == _axis && _shown && std::abs(view->offset - *_shown) < 1;
  // A notch during a glide adds to the target, not to where the view happens to be. At 3 lines a
  // notch is 72 pixels: two quick ones downwards from 0 lead to 144, even if the view has only
  // reached 30.
  const qreal from = isOurs ? _target : view->offset;
  const qreal step =
      angle / notch * QGuiApplication::styleHints()->wheelScrollLines() * pixelsPerLine;
  const qreal to = std::clamp(from - step, view->limits.begin, view->limits.end);
  // At the end, notches still count as used while the glide runs, so that the list around doesn't
  // start to move under the same spin.
  if (to == from) return isOurs && _isRunning;

  _glide.stop();
  QMetaObject::invokeMethod(_view, "cancelFlick");
  QMetaObject::invokeMethod(_view, "movementStarted");
  _axis = axis;
  _target = to;
  _shown = view->offset;
  _glide.setStartValue(view->offset);
  _glide.setEndValue(to);
  _glide.setDuration(Perf::anim(180));
  // Before `start`: a glide without duration finishes at once, and `finished` makes its step only
  // while this is set. `_shown` has to be there by then too, as `follow` reads it unchecked.
  setRunning(true);
  _glide.start();
  return true;
}

void WheelSteps::follow(qreal offset) {
  const auto view = _view ? Focus::viewportOf(_view, _axis) : std::nullopt;
  if (!view || std::abs(view->offset - *_shown) >= 1) { // a key or a finger has moved it meanwhile
    // Cleared before the stop, so that `finished` can't step again. A glide stopped midway doesn't
    // send that signal, so nothing else would clear it.
    setRunning(false);
    return _glide.stop();
  }
  // The limits are read anew at each step, as a list may correct its size while it scrolls. Whole
  // pixels are remembered, exactly as they are set.
  _shown = std::round(std::clamp(offset, view->limits.begin, view->limits.end));
  Focus::scrollTo(_view, _axis, *_shown);
}

void WheelSteps::setRunning(bool running) {
  if (std::exchange(_isRunning, running) != running) emit runningChanged();
}
