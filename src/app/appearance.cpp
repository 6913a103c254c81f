#include "app/appearance.h"

#include "base/system_info.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"
#include "ui/texts/i18n.h"
#include "ui/theme/fx.h"
#include "ui/theme/palette.h"
#include "ui/theme/perf.h"
#include "ui/theme/ui.h"

namespace {

void applyLook() {
  const DisplayState::Look& look = Store::get().display().look();
  C::applyMode(look.light);
  if (look.accent)
    C::applyAccent(*look.accent);
  else
    C::applyTheme(look.palette);
}

void applySettings() {
  const Settings& settings = Store::get().settings();
  I18n::setLang(I18n::resolve(settings.text("lang")));
  const bool degradedInThisVersion = settings.text("perf_degraded") == Telemetry::appVersion();
  Perf::applyMode(settings.text("perf_mode", "auto"), false, degradedInThisVersion,
                  SystemInfo::isTv());
  Perf::setComfort(settings.flag("comfort_mode"));
  Ui::setTextScale(settings.number("text_scale", 1));
  Ui::setStrongFocus(settings.flag("focus_strong"));
  Fx::init(settings.flag("ui_sounds"), settings.flag("ui_haptics", true));
}

} // namespace

Appearance::Appearance() {
  connect(&Store::get(), &Store::lookChanged, this, applyLook);
  connect(&Store::get(), &Store::settingChanged, this, applySettings);
  applyLook();
  applySettings();
}
