/*
 * Tells QML which decorations are wanted now, and lays out particles. The getters keep no state
 * but read settings, effects and clock on each call; the constructor passes on the signals that
 * make QML ask again.
 */
#include "ambience/backgrounds/decor.h"

#include "store/store.h"
#include "ui/theme/perf.h"

#include <QRandomGenerator>

Decor::Decor() {
  connect(&Store::get(), &Store::settingsChanged, this, &Decor::changed);
  connect(&Perf::get(), &Perf::changed, this, &Decor::changed);
}

bool Decor::hasGrain() {
  return !Perf::reduced() && Store::get().settings().get(setting::filmGrain);
}

QString Decor::particle() {
  const bool isWanted = !Perf::reduced() && Store::get().settings().get(setting::seasonalFx);
  return isWanted ? emojiFor(Clock::now().date()) : QString();
}

QString Decor::emojiFor(QDate day) {
  if (day.month() == 12 || day.month() == 1) return u"❄"_qs;
  if (day.month() == 10 && day.day() >= 15) return u"🎃"_qs;
  // 1 to 14 October end here too, as do September and November.
  return day.month() >= 9 ? u"🍂"_qs : QString();
}

QVariantList Decor::scatter(int seed, int count) {
  // A generator of its own, seeded alike, repeats the same draws.
  QRandomGenerator dice(seed);
  QVariantList particles;
  while (particles.size() < count) {
    QVariantList draws;
    while (draws.size() < 5) draws << dice.generateDouble();
    particles << QVariant(draws);
  }
  return particles;
}
