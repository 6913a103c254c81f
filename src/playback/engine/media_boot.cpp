/*
 * Prepares the process for libmpv once, and settles how pictures are decoded and drawn. A finding
 * against direct D3D11 decoding is kept in the settings as the program's version, which
 * `hardwareValue` consults on Windows. `shouldDemoteDecoder` only judges an outcome and stores
 * nothing.
 */
#include "playback/engine/media_boot.h"

#include "diagnostics/telemetry.h"
#include "playback/engine/engine_link.h"
#include "playback/engine/mpv_log.h"
#include "store/store.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <algorithm>
#include <clocale>

void ensureMediaEngine() {
  static bool ready = false;
  if (std::exchange(ready, true)) return;
  // The application object has set the user's locale; libmpv refuses to start with decimal commas.
  std::setlocale(LC_NUMERIC, "C");
  Telemetry::engineLog = MpvLog::tail;
  // Comes after the locale is set, since this call creates the first engine link.
  ffmpegLog();
}

EngineLink& ffmpegLog() {
  static auto* const link = new EngineLink({});
  return *link;
}

bool VideoPath::drawsPictures() {
  return QGuiApplication::platformName() != u"offscreen" &&
         QQuickWindow::graphicsApi() == QSGRendererInterface::OpenGL;
}

QString VideoPath::hardwareValue() {
#ifdef Q_OS_WIN
  if (!d3d11DirectBroken()) return u"d3d11va,d3d11va-copy,dxva2-copy"_qs;
#endif
  return u"auto-safe"_qs;
}

bool VideoPath::d3d11DirectBroken() {
  const auto version = Telemetry::appVersion();
  // A mark stored by version 1.4 no longer counts in 1.5. Without a version nothing counts as
  // broken.
  return !version.isEmpty() && Store::get().settings().get(setting::hwdecDirectBroken) == version;
}

void VideoPath::markD3d11DirectBroken() {
  Store::get().settings().set(setting::hwdecDirectBroken, Telemetry::appVersion());
}

void VideoPath::resetHardware() {
  Store::get().settings().remove(setting::hwdecZeroCopyBroken);
  Store::get().settings().remove(setting::hwdecDirectBroken);
  Telemetry::event(u"hwdec_reset"_qs);
}

bool shouldDemoteDecoder(const DecodeOutcome& outcome) {
  if (outcome.software || outcome.hwdec.isEmpty() || !outcome.opened || outcome.failed)
    return false;
  // These errors speak of the stream or its codec, so they prove nothing about the decoder.
  const auto blamesTheStream = std::ranges::any_of(
      std::array{u"could not open codec", u"failed to open", u"failed to recognize"},
      [&](QStringView sign) { return outcome.error.contains(sign, Qt::CaseInsensitive); });
  if (blamesTheStream || outcome.broken || outcome.version.isEmpty()) return false;
  // "dxva2-copy" gives true, as D3D11 was passed over; "d3d11va-copy" contains the name and gives
  // false.
  return !outcome.hwdec.contains(u"d3d11va");
}
