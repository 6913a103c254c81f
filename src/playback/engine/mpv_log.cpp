/*
 * Keeps the latest log lines in memory, oldest first, each masked and stamped with its time.
 */
#include "playback/engine/mpv_log.h"

#include "base/app_log.h"
#include "base/clock.h"
#include "base/pattern.h"

namespace {

constexpr int mostLines = 160;
constexpr int longestText = 240;

QStringList ring;

} // namespace

QString MpvLog::masked(const QString& line) {
  static const Pattern anyAddress(uR"((://)(?:[^/\s]*@)?([^/?#\s]*)\S*)");
  // The pattern turns "://me:pw@host:80/live/1" into "://host:80/…", so a port stays with its
  // host.
  return anyAddress.replaced(AppLog::scrub(line), u"$1$2/…");
}

void MpvLog::add(const QString& line) {
  // Masked before it is cut: a cut could remove the "@" that marks a login, and leave the login
  // standing.
  ring.append(Clock::now().toString(u"HH:mm:ss ") + masked(line).left(longestText));
  if (ring.size() > mostLines) ring.removeFirst();
}

QStringList MpvLog::tail(int count) { return ring.last(std::min<qsizetype>(count, ring.size())); }

bool MpvLog::isProbeNoise(const QString& prefix, const QString& text) {
  // The engine tries each kind of hardware decoder in turn, and plays on without those that fail.
  static const QStringList hardware{"vaapi", "vdpau", "cuda"};
  if (hardware.contains(prefix) || text.startsWith(u"AVHWDeviceContext:")) return true;
  return prefix.startsWith(u"libmpv_render/") && text.contains(u"Failed to create EGL surface");
}
