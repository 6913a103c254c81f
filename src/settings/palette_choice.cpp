#include "settings/palette_choice.h"

#include "sources/human_error.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/theme/colors.h"
#include "ui/theme/palette.h"

namespace {

void tellIfRejected(QCoro::Task<Result<>> change) {
  whenDone(std::move(change), [](const Result<>& saved) {
    if (!saved) showToast(humanError(saved.failure()));
  });
}

} // namespace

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

QStringList PaletteChoice::accents() {
  QStringList accents;
  for (const auto& [saturation, lightness] : {std::pair(185, 148), {200, 182}, {105, 135}})
    for (int hue = 0; hue < 360; hue += 30)
      accents << colorToHex(QColor::fromHsl(hue, saturation, lightness));
  return accents;
}

QString PaletteChoice::accent() {
  const auto color = Store::get().display().customAccent();
  return color ? colorToHex(*color) : QString();
}

void PaletteChoice::choose(const QString& name) {
  tellIfRejected(Store::get().display().setActiveTheme(name));
}

void PaletteChoice::chooseAccent(const QString& hex) {
  if (const auto color = hexToColor(hex))
    tellIfRejected(Store::get().display().setCustomAccent(*color));
}
