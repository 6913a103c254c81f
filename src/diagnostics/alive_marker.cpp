/*
 * Keeps one record in the preferences, replaced whole by each write, and words the report on a run
 * that left its record behind.
 */
#include "diagnostics/alive_marker.h"

#include "base/clock.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"

namespace {

const QString key = u"tavlo_watchdog_v1"_qs;

qint64 timeAt(const Json& marker, const char* member) {
  return json::integer(json::at(marker, member)).value_or(0);
}

} // namespace

const Json& AliveMarker::previous() {
  static const Json marker = Store::get().preferences().json(key);
  return marker;
}

void AliveMarker::write(bool alive, const QStringList& crumbs) {
  // Caches the old record before the first write replaces it; without this, a later `previous`
  // would return this run's own marker.
  previous();
  const Json marker = {{"alive", alive},
                       {"ts", Clock::nowMs()},
                       {"ver", Telemetry::appVersion()},
                       {"sid", Telemetry::sessionId()},
                       {"crumbs", crumbs}};
  Store::get().preferences().setJson(key, marker);
}

QString AliveMarker::describeDeath(const Json& marker, const Json& freeze) {
  const qint64 written = timeAt(marker, "ts");
  // A marker without a time gives "?", one written 90,000 ms ago "1.5".
  const QString minutes =
      written < 1 ? u"?"_qs : QString::number((Clock::nowMs() - written) / 60'000.0, 'f', 1);
  QString text =
      u"Process died in the foreground without a caught crash: killed, aborted in native code, "
      "or out of memory. Last alive marker: %1 min before this launch."_qs.arg(minutes);
  const qint64 since = timeAt(freeze, "since"), seen = timeAt(freeze, "seen");
  // Both times must be there and in order: 1000 and 8000 give "~7s".
  if (0 < since && since < seen)
    text += u" UI was FROZEN for ~%1s on \"%2\" when the process died."_qs.arg(
        QString::number((seen - since) / 1000.0, 'f', 0), json::text(json::at(freeze, "screen")));
  return text;
}
