#include "ui/splash/splash_timing.h"

#include <QCoreApplication>
#include <QKeyEvent>

namespace {

bool shown = false;

} // namespace

SplashTiming::SplashTiming(QObject* parent) : QObject(parent), _plays(!std::exchange(shown, true)) {
  if (!_plays) return;
  _minimum.once(1600ms, [this] {
    _minimumPassed = true;
    maybeFinish();
  });
  _maximum.once(10s, [this] { finish(); });
  QCoreApplication::instance()->installEventFilter(this);
}

void SplashTiming::setReady(bool ready) {
  if (std::exchange(_ready, ready) != ready) emit readyChanged();
  maybeFinish();
}

void SplashTiming::maybeFinish() {
  if (_minimumPassed && _ready) finish();
}

void SplashTiming::finish() {
  if (std::exchange(_over, true)) return;
  _minimum.stop();
  _maximum.stop();
  if (!_skippingKey) QCoreApplication::instance()->removeEventFilter(this);
  emit overChanged();
}

bool SplashTiming::eventFilter(QObject*, QEvent* event) {
  const bool pressed = event->type() == QEvent::KeyPress;
  if (!pressed && event->type() != QEvent::KeyRelease) return false;
  const auto& key = static_cast<QKeyEvent&>(*event);
  if (pressed && !_over) {
    _skippingKey = key.key();
    finish();
    return true;
  }
  if (key.key() != _skippingKey) return false;
  if (key.isAutoRepeat()) return true;
  QCoreApplication::instance()->removeEventFilter(this);
  return !pressed;
}
