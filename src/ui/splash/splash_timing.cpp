/*
 * Ends the splash by whichever comes first: readiness once the minimum time has passed, the
 * maximum time, or a key press. Every way leads to finish().
 */
#include "ui/splash/splash_timing.h"

#include "ui/focus/key_filter.h"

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
  KeyFilter::get().subscribe(this, KeyFilter::Rank::Curtain, [this](const QKeyEvent& event) {
    if (_over || event.type() != QEvent::KeyPress) return false;
    finish();
    return true;
  });
}

void SplashTiming::setReady(bool ready) {
  if (std::exchange(_ready, ready) != ready) emit readyChanged();
  maybeFinish();
}

void SplashTiming::maybeFinish() {
  if (_minimumPassed && _ready) finish();
}

void SplashTiming::finish() {
  // Timers, keys and QML may all call this; only the first call emits overChanged.
  if (std::exchange(_over, true)) return;
  _minimum.stop();
  _maximum.stop();
  emit overChanged();
}
