/*
 * Joins the system's accessibility wishes with comfort mode. Windows is asked at construction and
 * at each foreground change; elsewhere the wishes stay false unless apply() sets them.
 */
#include "ui/theme/platform_hints.h"

#include "ui/theme/perf.h"

#ifdef Q_OS_WIN
#include "ui/theme/activity.h"

#include <windows.h>

namespace {

PlatformHints::Wishes wishesOfWindows() {
  HIGHCONTRASTW contrast{.cbSize = sizeof(HIGHCONTRASTW)};
  SystemParametersInfoW(SPI_GETHIGHCONTRAST, contrast.cbSize, &contrast, 0);
  // Starts as TRUE, so a failed query does not count as a wish for reduced motion.
  BOOL animates = TRUE;
  SystemParametersInfoW(SPI_GETCLIENTAREAANIMATION, 0, &animates, 0);
  return {.highContrast = (contrast.dwFlags & HCF_HIGHCONTRASTON) != 0, .reducedMotion = !animates};
}

} // namespace
#endif

// The first wishes are assigned directly: apply() calls get(), whose static object is still being
// initialised while this constructor runs.
PlatformHints::PlatformHints() {
  connect(&Perf::get(), &Perf::changed, this, &PlatformHints::changed);
#ifdef Q_OS_WIN
  // They are changed in another window, so it is enough to ask again on coming back.
  _wishes = wishesOfWindows();
  connect(&UserActivity::get(), &UserActivity::foregroundChanged, this,
          [] { apply(wishesOfWindows()); });
#endif
}

bool PlatformHints::highContrast() { return get()._wishes.highContrast || Perf::comfort(); }

bool PlatformHints::reducedMotion() { return get()._wishes.reducedMotion || Perf::comfort(); }

void PlatformHints::apply(Wishes wishes) {
  if (std::exchange(get()._wishes, wishes) != wishes) emit get().changed();
}
