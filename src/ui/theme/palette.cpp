/*
 * Keeps the chosen accents apart from the shown ones and derives the second from the first. A
 * theme or a single colour replaces the chosen triple, the mode decides how far it is darkened,
 * and show() publishes the result with one signal for all properties. Artwork tints go straight to
 * show(), so the choice survives them. The remaining functions compute colours; those that depend
 * on the mode and take an argument call follow() to keep bindings current.
 */
#include "ui/theme/palette.h"

#include "ui/theme/colors.h"

#include <algorithm>
#include <cmath>

// _accents can copy _base because _base is declared, and so initialised, before it.
C::C() : _base(palettes().first().colors), _accents(_base) {}

const QList<NamedPalette>& C::palettes() {
  static const QList<NamedPalette> all{
      {u"cyan"_qs, {0x29C5E8, 0x4FD6F2, 0x8BE7FA}},
      {u"aurore"_qs, {0x22D3EE, 0x6366F1, 0xA78BFA}},
      {u"ocean"_qs, {0x2563EB, 0x06B6D4, 0x5EEAD4}},
      {u"neon"_qs, {0xD946EF, 0xE879F9, 0xF5D0FE}},
      {u"galaxie"_qs, {0x6366F1, 0x9333EA, 0xE879F9}},
      {u"lavande"_qs, {0x8B5CF6, 0xC084FC, 0xF9A8D4}},
      {u"rose"_qs, {0xFF4D8D, 0xFB7185, 0xFDA4AF}},
      {u"sunset"_qs, {0xFB7185, 0xFB923C, 0xFBBF24}},
      {u"flamme"_qs, {0xEF4444, 0xF97316, 0xFBBF24}},
      {u"or"_qs, {0xD97706, 0xF59E0B, 0xFDE047}},
      {u"foret"_qs, {0x059669, 0x22C55E, 0xBEF264}},
      {u"menthe"_qs, {0x0D9488, 0x2DD4BF, 0x99F6E4}},
      {u"kids"_qs, {0xFF7A00, 0xFF4FB0, 0xFFD43B}},
  };
  return all;
}

QColor C::onTint() {
  return isLight() ? capLightness(get()._base.first, 0.26F) : QColor(Qt::white);
}

QColor C::ink(qreal opacity) {
  follow();
  return alpha(byMode(0xFFFFFF, 0x17141D), opacity);
}

QColor C::veil(qreal opacity) {
  follow();
  // A light veil is made a little denser: 0.6 becomes 0.69, while 0.9 would give 1.035 and stops
  // at 0.96.
  return isLight() ? alpha(bg(), std::min(opacity * 1.15, 0.96)) : alpha(0x070C18, opacity);
}

QColor C::alpha(QColor color, qreal opacity) {
  color.setAlphaF(static_cast<float>(std::clamp(opacity, 0.0, 1.0)));
  return color;
}

QColor C::mix(const QColor& from, const QColor& to, qreal share) {
  const auto between = [t = static_cast<float>(std::clamp(share, 0.0, 1.0))](float a, float b) {
    return std::lerp(a, b, t);
  };
  return QColor::fromRgbF(between(from.redF(), to.redF()), between(from.greenF(), to.greenF()),
                          between(from.blueF(), to.blueF()), between(from.alphaF(), to.alphaF()));
}

QColor C::over(const QColor& top, const QColor& under) {
  const qreal opacity = top.alphaF() + under.alphaF() * (1 - top.alphaF());
  // The share is the part of the joint opacity that comes from `top`. With both at 0.5 the opacity
  // is 0.5 + 0.5 * 0.5 = 0.75 and the share 2/3. The test avoids dividing by zero when both are
  // fully transparent.
  return opacity > 0 ? alpha(mix(under, top, top.alphaF() / opacity), opacity) : under;
}

void C::applyMode(bool light) {
  auto& self = get();
  if (self._light == light) return;
  // Set before accentsOfPalette(), which reads it to choose the caps.
  self._light = light;
  self.show(self.accentsOfPalette());
}

void C::applyTheme(const QString& name) {
  const auto& all = palettes();
  const auto found = std::ranges::find(all, name, &NamedPalette::name);
  get().setAccent((found == all.end() ? all.first() : *found).colors);
}

void C::applyAccent(const QColor& color) {
  get().setAccent({color, lighten(color, 0.12F), lighten(color, 0.26F)});
}

AccentTriple C::accentsOfPalette() const {
  if (!_light) return _base;
  // The pale third colour can't be read on a light ground.
  return {capLightness(_base.first, 0.42F), capLightness(_base.second, 0.36F),
          capLightness(_base.first, 0.32F)};
}

void C::setAccent(const AccentTriple& base) {
  if (_base == base) return;
  _base = base;
  show(accentsOfPalette());
}

void C::show(const AccentTriple& accents) {
  _accents = accents;
  emit changed();
}

void AmbientAccent::push(const QColor& color) {
  ++_depth;
  const auto vivid = QColor::fromHslF(std::max(color.hslHueF(), 0.0F),
                                      std::clamp(color.hslSaturationF(), 0.45F, 1.0F),
                                      std::clamp(color.lightnessF(), 0.42F, 0.62F));
  // Starts from the palette and not from the shown accents, so nested pushes replace each other's
  // tint instead of adding up.
  const auto accent = C::mix(C::get().accentsOfPalette().first, vivid, 0.55);
  C::get().show({accent, lighten(accent, 0.10F), lighten(accent, 0.22F)});
}

void AmbientAccent::pop() {
  // Only the pop that brings the depth to 0 restores the palette; inner pops leave the latest
  // tint. A surplus pop does nothing, so the depth stays at 0 or above.
  if (_depth > 0 && --_depth == 0) C::get().show(C::get().accentsOfPalette());
}
