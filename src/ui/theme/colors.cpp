/*
 * Converts colours to and from hex text, and changes lightness through HSL while keeping hue,
 * saturation and alpha.
 */
#include "ui/theme/colors.h"

#include <algorithm>

namespace {

QColor withLightness(const QColor& color, float lightness) {
  const auto changed = QColor::fromHslF(color.hslHueF(), color.hslSaturationF(),
                                        std::clamp(lightness, 0.0F, 1.0F), color.alphaF());
  // Back to RGB form, because QColor compares an HSL and an RGB colour as unequal even when they
  // look the same.
  return QColor::fromRgba(changed.rgba());
}

} // namespace

std::optional<QColor> hexToColor(QString text) {
  if (const auto hash = text.indexOf(u'#'); hash >= 0) text.remove(hash, 1);
  text = text.trimmed();
  // Six digits get full alpha: "29C5E8" becomes "FF29C5E8". Otherwise fromRgba would read alpha 0,
  // fully transparent.
  if (text.size() == 6) text.prepend(u"FF");
  bool readable = false;
  const auto number = text.toULongLong(&readable, 16);
  if (!readable) return std::nullopt;
  return QColor::fromRgba(static_cast<QRgb>(number));
}

QString colorToHex(const QColor& color) { return color.name(QColor::HexRgb).toUpper(); }

QColor lighten(const QColor& color, float amount) {
  return withLightness(color, color.lightnessF() + amount);
}

QColor capLightness(const QColor& color, float limit) {
  return color.lightnessF() <= limit ? color : withLightness(color, limit);
}
