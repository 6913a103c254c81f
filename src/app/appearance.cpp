/*
 * Pushes the stored look and settings into the global theme, language, performance and effect
 * switches, once at construction and again at each signal of the store. `applyLook` and
 * `applySettings` reapply their whole group, so neither needs to know which value has changed.
 */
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
  I18n::setLang(I18n::resolve(settings.get(setting::lang)));
  // The setting holds a version, so a degradation noted under one version no longer counts after
  // an update.
  const bool degradedInThisVersion = settings.get(setting::perfDegraded) == Telemetry::appVersion();
  Perf::applyMode(settings.get(setting::perfMode), false, degradedInThisVersion,
                  SystemInfo::isTv());
  Perf::setComfort(settings.get(setting::comfortMode));
  Ui::setTextScale(settings.get(setting::textScale));
  Ui::setStrongFocus(settings.get(setting::focusStrong));
  Fx::init(settings.get(setting::uiSounds), settings.get(setting::uiHaptics));
}

} // namespace

Appearance::Appearance() {
  connect(&Store::get(), &Store::lookChanged, this, applyLook);
  connect(&Store::get(), &Store::settingChanged, this, applySettings);
  applyLook();
  applySettings();
}
