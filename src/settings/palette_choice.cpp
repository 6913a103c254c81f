#include "settings/palette_choice.h"

#include "sources/human_error.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/theme/palette.h"

PaletteChoice::PaletteChoice() {
  connect(&Store::get(), &Store::lookChanged, this, &PaletteChoice::changed);
}

QVariantList PaletteChoice::swatches() {
  QVariantList swatches;
  for (const auto& [name, colors] : C::palettes())
    swatches << QVariantMap{{"name", name},
                            {"colors", QVariantList{colors.first, colors.second, colors.third}}};
  return swatches;
}

QString PaletteChoice::current() { return Store::get().display().look().palette; }

void PaletteChoice::choose(const QString& name) {
  whenDone(Store::get().display().setActiveTheme(name), [](const Result<>& saved) {
    if (!saved) showToast(humanError(saved.failure()));
  });
}
