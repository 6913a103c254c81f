/*
 * Finds a file's length by loading it, paused and without picture or sound output, into an mpv
 * instance of its own. The options are set before `mpv_initialize`, and the length is asked for
 * only once the file has loaded. The instance is destroyed on every return.
 */
#include "playback/engine/media_length.h"

#include "playback/engine/mpv_instance.h"

namespace {

// Seconds for each wait, not for the whole load: every other event that arrives starts them anew.
constexpr double longestWait = 10;

/// The file has come from outside, and leads to no other.
constexpr std::pair<const char*, const char*> options[] = {
    {"autoload-files", "no"},
    {"access-references", "no"},
    {"ordered-chapters", "no"},
    {"demuxer-lavf-o", "protocol_whitelist=[file]"},
    {"vo", "null"},
    {"ao", "null"},
    {"pause", "yes"},
};

} // namespace

std::optional<double> mediaSeconds(const QString& path) {
  const MpvInstance engine = createMpv();
  if (!engine) return std::nullopt;
  for (const auto& [name, value] : options) mpv_set_option_string(engine.get(), name, value);
  const QByteArray file = path.toUtf8();
  const char* load[] = {"loadfile", file.constData(), nullptr};
  if (mpv_initialize(engine.get()) < 0 || mpv_command(engine.get(), load) < 0) return std::nullopt;
  for (;;) {
    const mpv_event_id event = mpv_wait_event(engine.get(), longestWait)->event_id;
    // `MPV_EVENT_NONE` means that the wait ran out.
    if (event == MPV_EVENT_NONE || event == MPV_EVENT_END_FILE || event == MPV_EVENT_SHUTDOWN)
      return std::nullopt;
    if (event != MPV_EVENT_FILE_LOADED) continue;
    double seconds = 0;
    const int error = mpv_get_property(engine.get(), "duration", MPV_FORMAT_DOUBLE, &seconds);
    return error < 0 ? std::nullopt : std::optional(seconds);
  }
}
