/*
 * Turns the performance and comfort switches into animation lengths; Motion passes on Perf's
 * signal, since its own property is computed from Perf.
 */
#include "ui/theme/perf.h"

int Perf::anim(int milliseconds) {
  follow();
  return reduced() ? 0 : milliseconds;
}

void Perf::applyMode(const QString& mode, bool degraded, bool sticky, bool startLightOnTv) {
  auto& self = get();
  const bool provedSlow = degraded || sticky;
  const bool low = mode == u"low" || (mode != u"high" && (provedSlow || startLightOnTv));
  // Needs the "auto" mode and no proof of slowness: with `degraded` set, low mode stays on but is
  // no longer a trial.
  self._probation = mode == u"auto" && !provedSlow && startLightOnTv;
  if (std::exchange(self._low, low) != low) emit self.changed();
}

void Perf::setComfort(bool on) {
  if (std::exchange(get()._comfort, on) != on) emit get().changed();
}

Motion::Motion() { connect(&Perf::get(), &Perf::changed, this, &Motion::changed); }

int Motion::guide(int milliseconds) {
  follow();
  return rich() ? milliseconds : qRound(milliseconds * 0.6);
}
