/*
 * Keeps the subtitle look in the shared settings and changes it by preset or by step. Nothing is
 * cached: look reads the settings anew, the setters write them, and the constructor turns a change
 * to a "sub_" key into the changed signal. The current preset isn't stored but found by comparing
 * looks.
 */
#include "player/tracks/subtitle_style.h"

#include "store/store.h"
#include "ui/texts/i18n.h"

#include <algorithm>
#include <cmath>

namespace {

QList<SubtitlePreset> presets() {
  return {
      {I18n::l("Classique", "Classic"), {}},
      {I18n::l("Cinéma", "Cinema"), {.scale = 0.9, .color = QRgb(0xF5F1E6), .weight = 500}},
      {I18n::l("Grand contraste", "High contrast"), {.scale = 1.25, .boxed = true, .weight = 700}},
  };
}

/// Missing digits are zeros in front; eight digits bring their own opacity.
QColor hexColor(QString text) {
  bool isNumber = false;
  // With eight digits the number has ten, and the cast to 32 bits cuts off the added FF:
  // FF80FFFFFF becomes 80FFFFFF.
  const auto value =
      (u"FF"_qs + text.remove(u'#').rightJustified(6, u'0')).toULongLong(&isNumber, 16);
  return isNumber ? QColor::fromRgba(QRgb(value)) : QColor(Qt::white);
}

Settings& settings() { return Store::get().settings(); }

void setScale(double scale) {
  // Rounding to hundredths keeps repeated steps from piling up floating-point error in the stored
  // value.
  settings().set(setting::subScale, std::round(std::clamp(scale, 0.6, 2.2) * 100) / 100);
}

} // namespace

bool SubtitleLook::resembles(const SubtitleLook& other) const {
  // Opacity is left out of the comparison, and the scale may differ by just under 0.01.
  return std::abs(scale - other.scale) < 0.01 && color.rgb() == other.color.rgb() &&
         boxed == other.boxed && weight == other.weight;
}

SubtitleStyle::SubtitleStyle(QObject* parent) : QObject(parent) {
  connect(&Store::get(), &Store::settingChanged, this, [this](const QString& key) {
    if (key.startsWith(u"sub_")) emit changed();
  });
}

SubtitleLook SubtitleStyle::look() {
  return {.scale = settings().get(setting::subScale),
          .color = hexColor(settings().get(setting::subColor)),
          .boxed = settings().get(setting::subBg),
          .weight = settings().get(setting::subWeight)};
}

double SubtitleStyle::bottom() { return settings().get(setting::subPos); }

int SubtitleStyle::presetIndex() {
  const auto all = presets();
  const auto found = std::ranges::find_if(
      all, [current = look()](const auto& preset) { return preset.look.resembles(current); });
  return found == all.end() ? -1 : int(found - all.begin());
}

QVariantList SubtitleStyle::presetList() {
  QVariantList list;
  for (const SubtitlePreset& preset : presets()) list << QVariant::fromValue(preset);
  return list;
}

QVariantList SubtitleStyle::swatches() {
  QVariantList list;
  for (const QRgb rgb : {0xFFFFFF, 0xF7E14C, 0x7FE7FF, 0x8CFF9E, 0xFF8A8A, 0xFFB454, 0x11141C})
    list << QColor(rgb);
  return list;
}

void SubtitleStyle::applyPreset(int index) {
  // An index outside the list gives the default look, the same as index 0.
  const SubtitleLook preset = presets().value(index).look;
  setScale(preset.scale);
  setColor(preset.color);
  setBoxed(preset.boxed);
  // Each of the four values is its own write, so listeners may see a half-applied preset in
  // between.
  settings().set(setting::subWeight, preset.weight);
}

void SubtitleStyle::stepScale(int steps) { setScale(look().scale + 0.1 * steps); }

void SubtitleStyle::stepBottom(int steps) {
  // Steps of 16 stop at the limits: two down from 30 would be -2 and become 8.
  settings().set(setting::subPos, std::clamp(bottom() + 16 * steps, 8.0, 260.0));
}

void SubtitleStyle::setColor(const QColor& color) {
  // HexRgb has no opacity, so that is lost here; sliced drops the leading "#".
  settings().set(setting::subColor, color.name(QColor::HexRgb).sliced(1));
}

void SubtitleStyle::setBoxed(bool boxed) { settings().set(setting::subBg, boxed); }
