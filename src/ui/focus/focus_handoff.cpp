/*
 * Looks for a tile again and again until one can take the focus, the condition fails, the tries
 * run out or the user acts. Each of these ends in `cancel`, which clears the request.
 */
#include "ui/focus/focus_handoff.h"

#include "ui/focus/focus_tile.h"
#include "ui/focus/key_filter.h"
#include "ui/focus/navigator.h"

namespace {
// With 100 ms between them, 150 tries last about 15 s.
constexpr int mostTries = 150;
constexpr Millis retryTime{100};
} // namespace

FocusHandoff::FocusHandoff(QObject* parent) : QObject(parent) {
  const auto callOff = [this] {
    cancel();
    _calledOff = true;
  };
  connect(&KeyFilter::get(), &KeyFilter::keyComing, this, callOff);
  connect(&KeyFilter::get(), &KeyFilter::pointerActed, this, callOff);
}

void FocusHandoff::request(Finder finder, Condition condition) {
  cancel();
  _calledOff = false;
  _finder = std::move(finder);
  _condition = std::move(condition);
  QMetaObject::invokeMethod(
      this,
      [this] {
        // If `attempt` was called meanwhile and found nothing, its retry is already running, and a
        // second chain must not start.
        if (_tries == 0) attempt();
      },
      Qt::QueuedConnection);
}

void FocusHandoff::request(const QJSValue& finder, const QJSValue& condition) {
  // A result that isn't an item becomes null and counts as a failed try.
  request(Finder([finder] { return qobject_cast<QQuickItem*>(finder.call().toQObject()); }),
          [condition] { return !condition.isCallable() || condition.call().toBool(); });
}

void FocusHandoff::cancel() {
  _retry.stop();
  _finder = {};
  _condition = {};
  _tries = 0;
}

void FocusHandoff::attempt() {
  if (!_finder) return;
  if (_condition && !_condition()) return cancel();
  auto* target = _finder();
  if (auto* tile = target ? Focus::entryOf(target) : nullptr) {
    // Cancelled first, so that a request made by a handler of the new focus isn't wiped.
    cancel();
    tile->take();
  } else if (++_tries == mostTries) {
    cancel();
  } else {
    _retry.once(retryTime, [this] { attempt(); });
  }
}
