#include "onboarding/tour/app_tour.h"

#include "diagnostics/telemetry.h"

AppTour::AppTour(QObject* parent) : QObject(parent) {
  turn(0);
  Telemetry::event("onboarding_tour", {{"phase", "open"}});
}

bool AppTour::turn(int by) {
  if (_isLeft || _slide + by < 0 || _slide + by > lastSlide) return false;
  _slide += by;
  _timer.once(slideTime, [this] { turn(1); });
  emit slideShown();
  return true;
}

void AppTour::next() {
  if (!turn(1)) leave(true);
}

void AppTour::leave(bool goesOn) {
  if (std::exchange(_isLeft, true)) return;
  Telemetry::event("onboarding_tour", {{"phase", goesOn ? "continue" : "quit"},
                                       {"slide", _slide + 1},
                                       {"s", (Clock::steady() - _openedAt) / 1s}});
  emit finished(goesOn);
}
