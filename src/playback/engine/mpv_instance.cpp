#include "playback/engine/mpv_instance.h"

MpvInstance createMpv() {
  MpvInstance instance(mpv_create());
  // Versions of the library differ in the options they know: an unknown one is no failure.
  if (instance)
    for (const char* const extra : {"config", "load-scripts", "load-stats-overlay",
                                    "load-osd-console", "load-auto-profiles", "ytdl", "osc"})
      mpv_set_option_string(instance.get(), extra, "no");
  return instance;
}
