/*
 * Owns one mpv handle, from its options and start to its destruction on a separate thread. If mpv
 * can't be created or started, the handle stays null and claimOutput() refuses. The output goes
 * from None to Claimed to Ready and back to None, and the last two steps wake whoever waits for
 * mpv's events.
 */
#include "playback/engine/engine_core.h"

#include "base/app_log.h"
#include "base/heap.h"
#include "base/worker.h"
#include "playback/engine/media_boot.h"
#include "playback/engine/mpv_instance.h"

namespace {

/// Never destroyed: an instance may be let go while the process ends.
Worker& teardownThread() {
  static auto* const worker = new Worker(u"engine-teardown"_qs);
  return *worker;
}

std::vector<std::pair<const char*, QByteArray>> creationOptions(const EngineOptions& options) {
  // Used for the data ahead and again for the data behind, so 64 MiB can come to 128 in all.
  const auto cacheBytes = QByteArray::number(options.cacheBytes);
  return {
      {"osd-level", "0"},
      {"audio-client-name", "Tavlo"},
      // Else the sound server would show the address, credentials included, as the stream's name.
      {"title", "Tavlo"},
      {"force-media-title", "Tavlo"},

      {"idle", "yes"},
      {"pause", "yes"},
      {"keep-open", "yes"},
      {"audio-display", "no"},
      {"audio-fallback-to-null", "yes"}, // `SoundReturn` looks for a device that comes later
      {"volume-max", "200"},
      {"tls-verify", "yes"},
      {"network-timeout", "5"},
      {"cache", "yes"},
      {"cache-on-disk", "no"},
      {"demuxer-max-bytes", cacheBytes},
      {"demuxer-max-back-bytes", cacheBytes},
      {"hr-seek", "yes"},
      {"hr-seek-framedrop", "no"},

      {"vo", VideoPath::drawsPictures() ? "libmpv" : "null"},
      {"hwdec", VideoPath::hardwareValue().toUtf8()},
      {"video-timing-offset", "0"},
      {"scale", "bilinear"},
      {"dscale", "bilinear"},
      {"dither", "no"},
      {"dither-depth", "no"},
      {"correct-downscaling", "no"},
      {"linear-downscaling", "no"},
      {"sigmoid-upscaling", "no"},
      {"hdr-compute-peak", "no"},

      // The interface draws the subtitles.
      {"subs-fallback", "yes"},
      {"subs-with-matching-audio", "yes"},
      {"sub-ass", "no"},
      {"sub-visibility", "no"},
      {"secondary-sub-visibility", "no"},
  };
}

} // namespace

EngineCore::EngineCore(const EngineOptions& options) {
  ensureMediaEngine();
  _handle = createMpv().release();
  if (!_handle) return;

  for (const auto& [name, value] : creationOptions(options))
    mpv_set_option_string(_handle, name, value.constData());
  // Set only if the variable has a value, such as the `null` of the benchmark, which then plays
  // without a sound device.
  if (const auto output = qgetenv("TAVLO_AUDIO_OUTPUT"); !output.isEmpty())
    mpv_set_option_string(_handle, "ao", output.constData());

  if (const int error = mpv_initialize(_handle); error < 0) {
    AppLog::add(u"mpv"_qs, u"could not start: %1"_qs.arg(mpv_error_string(error)));
    // The handle is emptied in the same step, so the destructor doesn't destroy it a second time.
    mpv_terminate_destroy(std::exchange(_handle, nullptr));
    return;
  }
  mpv_request_log_messages(_handle, options.logLevel.toUtf8().constData());
}

EngineCore::~EngineCore() {
  // mpv_terminate_destroy waits until the core has shut down, which would hold up the calling
  // thread. The handle and the promise are copied into the task because this object is gone when
  // it runs. The promise is resolved even without a handle.
  teardownThread().post([handle = _handle, destroyed = _destroyed] {
    if (handle) mpv_terminate_destroy(handle);
    onMainThread([destroyed] { destroyed.resolve(); });
    Heap::giveBack();
  });
}

bool EngineCore::claimOutput() {
  // The comparison and the change are one atomic step, so of two callers at once only one gets the
  // output.
  auto expected = Output::None;
  return _handle && _output.compare_exchange_strong(expected, Output::Claimed);
}

void EngineCore::outputReady() {
  // The state is changed before the wake-up, so whoever wakes finds it Ready. This belongs after a
  // successful claimOutput(), which also ensures that there is a handle.
  _output = Output::Ready;
  ++_outputsMade;
  mpv_wakeup(_handle);
}

void EngineCore::releaseOutput() {
  _output = Output::None;
  mpv_wakeup(_handle);
}
