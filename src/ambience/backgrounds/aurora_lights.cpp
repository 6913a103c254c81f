/*
 * Moves three coloured lights along slow closed paths and hands them to QML as a list. A timer
 * calls step(), which advances one shared angle and fades one shared colour; lights() works out
 * the positions from these two on each read and keeps nothing. startOrStop() alone decides whether
 * the timer runs, and is called when one of its three conditions changes.
 */
#include "ambience/backgrounds/aurora_lights.h"

#include "backdrop/ambient.h"
#include "ui/theme/activity.h"
#include "ui/theme/palette.h"

#include <cmath>
#include <numbers>

namespace {

constexpr Millis stepTime = 90ms;
constexpr Millis roundTime = 46s;

struct Orbit {
  QColor color;
  qreal start;
  qreal across;
  qreal down;
  qreal radius;
};

QColor dayTint() {
  // The bands are 22 to 5, 6 to 10, 11 to 16 and 17 to 21. The first passes midnight, hence the
  // "or".
  const int hour = Clock::now().time().hour();
  if (hour < 6 || hour >= 22) return 0x7E57C2;
  return hour <= 10 ? 0x64B5F6 : hour <= 16 ? 0x4DD0E1 : 0xFFB74D;
}

std::array<Orbit, 3> orbitsFor(const std::optional<QColor>& artwork) {
  if (!artwork)
    return {{{C::accent(), 0, 0.28, 0.22, 0.34},
             {C::accent3(), 2.2, 0.24, 0.26, 0.28},
             {dayTint(), 4.1, 0.30, 0.20, 0.26}}};
  // Hue 350 gives 390 % 360 = 30. A grey has hue -1, which becomes 39, but its saturation of 0
  // keeps the neighbour grey too.
  const QColor neighbour =
      QColor::fromHsl((artwork->hslHue() + 40) % 360, artwork->hslSaturation(), 107).toRgb();
  return {{{*artwork, 0, 0.30, 0.24, 0.46},
           {neighbour, 2.4, 0.26, 0.28, 0.40},
           {*artwork, 4.1, 0.32, 0.20, 0.34}}};
}

std::optional<QColor> ambientColor() {
  return Ambient::isSet() ? std::optional(Ambient::color()) : std::nullopt;
}

// Covers 8% of the gap at each step, so after a second, or eleven steps, about 40% of it is left.
// Alpha isn't carried over, as lights() sets it.
QColor stepTowards(const QColor& from, const QColor& to) {
  const auto near = [](float one, float other) { return one + (other - one) * 0.08F; };
  return QColor::fromRgbF(near(from.redF(), to.redF()), near(from.greenF(), to.greenF()),
                          near(from.blueF(), to.blueF()));
}

} // namespace

AuroraLights::AuroraLights(QObject* parent) : QObject(parent) {
  connect(this, &AuroraLights::seenChanged, this, &AuroraLights::startOrStop);
  connect(&UserIdle::get(), &UserIdle::idleChanged, this, &AuroraLights::startOrStop);
  connect(&Perf::get(), &Perf::changed, this, &AuroraLights::startOrStop);
  connect(&C::get(), &C::changed, this, &AuroraLights::moved);
}

QVariantList AuroraLights::lights() const {
  // Before the first step there is no drifting colour, so the artwork's own is taken.
  const auto artwork = _drift ? _drift : ambientColor();
  const qreal angle = _rounds * 2 * std::numbers::pi;
  QVariantList lights;
  for (Orbit orbit : orbitsFor(artwork)) {
    orbit.color.setAlphaF(artwork ? 0.2F : 0.1F);
    // The vertical swing has 0.8 of the angle: five rounds are 5 turns across and 4 down, both
    // whole. Were `_rounds` wrapped sooner, the lights would jump.
    lights << QVariantMap{{"x", 0.5 + orbit.across * std::cos(angle + orbit.start)},
                          {"y", 0.4 + orbit.down * std::sin(0.8 * angle + orbit.start)},
                          {"radius", orbit.radius},
                          {"color", orbit.color}};
  }
  return lights;
}

void AuroraLights::startOrStop() {
  if (_seen && !Perf::reduced() && !UserIdle::idle())
    _ticks.every(stepTime, [this] { step(); });
  else
    _ticks.stop();
}

void AuroraLights::step() {
  if (UserIdle::check()) return;
  // Only after five rounds do the paths close.
  _rounds = std::fmod(_rounds + qreal(stepTime.count()) / roundTime.count(), 5);
  const auto goal = ambientColor();
  // Fades only from one artwork to another. The first colour, or the lack of one, is taken at
  // once.
  _drift = _drift && goal ? stepTowards(*_drift, *goal) : goal;
  emit moved();
}
