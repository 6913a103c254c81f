/*
 * Paints the landscape behind a title. The constructor chooses palette and weather from the title,
 * and `paint` then picks a motif, which builds its picture from back to front out of shared parts
 * such as sky, ridges, trees and water. Positions are measured from `_focus`, where the subject
 * stands, so one motif serves canvases of different widths. The parts draw from a common Dice, so
 * their order belongs to the result, while clouds, waves and mist read the shared noise field,
 * shifted by `_weather`.
 */
#include "peers/art/scene.h"

#include "peers/art/noise.h"
#include "peers/household/words.h"

#include <QPainterPath>
#include <algorithm>
#include <array>
#include <cmath>

namespace {

/// Zenith, haze, light and foreground.
constexpr std::array<QRgb, 4> palettes[] = {
    {0x2b1b3d, 0xf08a4b, 0xffe2a8, 0x1a0f1f}, {0x0b1e3f, 0x6f8fd6, 0xeaf1ff, 0x070d1f},
    {0x06262e, 0x35c4a8, 0xdcfff2, 0x031417}, {0x3a0709, 0xe5391f, 0xffd9a0, 0x150304},
    {0x25104d, 0xe0569b, 0xffe08a, 0x12082a}, {0xc9d8e6, 0xf4f7f9, 0xffffff, 0x14222f},
    {0x7a4a21, 0xf6cf7d, 0xfff6dc, 0x26150a}, {0x10151c, 0x5c7385, 0xf3e7c9, 0x06080b},
    {0x1479b8, 0x9fe3e8, 0xfff3b0, 0x0a2f47}, {0x16301f, 0xb5c96a, 0xfbf7d0, 0x0a160e},
    {0x51355f, 0xf5b3a1, 0xfff0e0, 0x1f1428}, {0x090a24, 0x5a3fc0, 0x9ff0ff, 0x050512},
};

// Looks for the subjects of both word lists, so the language of the title need not be known. The
// match is by substring and heeds capitals.
bool isForKids(const QString& title) {
  return std::ranges::any_of(Words::of(false).kidsSubjects + Words::of(true).kidsSubjects,
                             [&title](const QString& hero) { return title.contains(hero); });
}

// A share of 0 gives `from` and 1 gives `to`; the result is opaque whatever the alpha of the two.
QColor mixed(const QColor& from, const QColor& to, double share) {
  const auto mix = [share](float one, float other) { return float(one + (other - one) * share); };
  return QColor::fromRgbF(mix(from.redF(), to.redF()), mix(from.greenF(), to.greenF()),
                          mix(from.blueF(), to.blueF()));
}

QColor faded(QColor colour, double opacity) {
  colour.setAlphaF(float(opacity));
  return colour;
}

QLinearGradient falling(double top, const QColor& above, double bottom, const QColor& below) {
  QLinearGradient gradient(0, top, 0, bottom);
  gradient.setStops({{0, above}, {1, below}});
  return gradient;
}

/// Corners are given from `origin`, in units of `size`.
void polygon(QPainter& painter, const QBrush& brush, QPointF origin, double size,
             std::initializer_list<QPointF> corners) {
  QPolygonF shape;
  for (const auto& corner : corners) shape.append(origin + corner * size);
  painter.setBrush(brush);
  painter.drawPolygon(shape);
}

void disc(QPainter& painter, const QBrush& brush, QPointF centre, double radius) {
  painter.setBrush(brush);
  painter.drawEllipse(centre, radius, radius);
}

// A smooth step from 0 at `from` to 1 at `to`, flat outside. `from` may be the larger one, which
// makes it fall: ramp(cover, 0.5, 0.15) is 1 at 0.15 and below. The two must differ.
float ramp(float value, float from, float to) {
  const float share = std::clamp((value - from) / (to - from), 0.0F, 1.0F);
  return share * share * (3 - 2 * share);
}

/// Lays a veil over `area`, which `shade(x, y)` makes `dark` (down to -1) or `light` (up to 1).
/// It is worked out at `density` points to the unit, or as the picture's own pixels allow.
void veil(QPainter& painter, const QRectF& area, double density, const QColor& dark,
          const QColor& light, const auto& shade) {
  // At most one point to two pixels, as the veils are soft and `shade` runs for each point. A
  // poster 400 pixels wide has 2 pixels to the unit, so a density of 0.45 stays 0.45.
  const double scale = std::min(painter.transform().m11() / 2, density);
  // The minimum size keeps the divisions by width and height below from meeting a zero.
  QImage veil((area.size() * scale).toSize().expandedTo({2, 2}), QImage::Format_ARGB32);
  const QRgb colours[] = {dark.rgb() & RGB_MASK, light.rgb() & RGB_MASK};
  const int columns = veil.width();
  const auto step = float(area.width() / columns);
  for (int row = 0; row < veil.height(); ++row) {
    auto* pixels = reinterpret_cast<QRgb*>(veil.scanLine(row));
    const auto y = float(area.height() * row / veil.height());
    for (int column = 0; column < columns; ++column) {
      const float amount = shade(float(column) * step, y);
      // The sign selects the colour and the magnitude becomes the alpha: -0.5 gives the dark
      // colour at alpha 127. The colour channels are not multiplied by it, which is what
      // Format_ARGB32 expects.
      pixels[column] = colours[amount > 0] | QRgb(std::min(std::abs(amount), 1.0F) * 255) << 24;
    }
  }
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  painter.drawImage(area, veil);
}

} // namespace

// The weather has a Dice of its own and takes no draw from `_dice`. The palette is the first draw
// from `_dice`, ahead of anything that depends on the width, so scenes of one title agree on it at
// any size.
Scene::Scene(const QString& title, double width, double focus)
    : _dice(title), _width(width), _focus(focus), _forKids(isForKids(title)),
      _weather(float(Dice(title + u'~').real(0, 64))) {
  const auto palette = _dice.pick(palettes);
  _zenith = palette[0];
  _haze = palette[1];
  _light = palette[2];
  _dark = palette[3];
}

void Scene::paint(QPainter& painter) {
  // The motif is drawn before any part is painted, so it does not depend on the width either.
  // Adding or moving an entry in these lists changes which titles get which picture.
  constexpr std::array motifs{&Scene::mountains,  &Scene::forest,         &Scene::sailing,
                              &Scene::lighthouse, &Scene::city,           &Scene::planet,
                              &Scene::road,       &Scene::northernLights, &Scene::doorway};
  constexpr std::array kidsMotifs{&Scene::owl, &Scene::balloons, &Scene::sailing, &Scene::planet};
  // The parts set a brush and rely on there being no pen; a motif that needs one has to put this
  // back.
  painter.setPen(Qt::NoPen);
  (this->*(_forKids ? _dice.pick(kidsMotifs) : _dice.pick(motifs)))(painter);
}

// The colour of things at a distance: 0 is mostly haze, 1 is the foreground's dark.
QColor Scene::at(double depth) const { return mixed(mixed(_haze, _zenith, 0.3), _dark, depth); }

void Scene::sky(QPainter& painter, double horizon) {
  painter.fillRect(QRectF(0, 0, _width, height + 1), falling(0, _zenith, horizon, _haze));
  // Stars appear under a dark zenith only, about one to three units of width, so 67 on a canvas of
  // 200. They fade towards the horizon.
  for (int star = 0; _zenith.lightness() <= 50 && star < _width / 3; ++star) {
    // The braces fix the order of the two draws, x before y; function arguments in parentheses
    // would leave it open.
    const QPointF place{_dice.real(0, _width), _dice.real(0, horizon)};
    const double brightness = _dice.real(0.2, 0.9) * (1 - place.y() / horizon);
    disc(painter, faded(_light, brightness), place, _dice.real(0.2, 0.6));
  }
  clouds(painter, horizon);
}

void Scene::clouds(QPainter& painter, double horizon) const {
  const auto focus = float(_focus);
  const auto low = float(horizon);
  // A bright zenith, or a film for children, keeps its own colour as the shadow, so that the
  // clouds do not turn gloomy.
  const QColor shadow =
      _forKids || _zenith.lightness() > 200 ? _zenith : mixed(_zenith, _dark, 0.6);
  veil(painter, {0, 0, _width, horizon}, 0.45, shadow, mixed(_haze, _light, 0.6),
       [&](float x, float y) {
         // They grow flatter towards the horizon, and part around the subject.
         const float far = y / low;
         // Measuring from the focus puts the same clouds around the subject at any canvas width.
         // The field is read faster towards the horizon, which squeezes the clouds flat there.
         const float cover =
             noiseAt((x - focus) / 520 + _weather, far * (0.5F + far * 0.6F) + _weather * 7);
         // 0 near the subject and 1 from 260 units away. It weakens the light part from 0.45 to
         // 0.15 and strengthens the shadow from 0.4 to 0.8.
         const float aside = ramp(std::abs(x - focus), 20, 260);
         const float fade = 1 - ramp(far, 0.7F, 1);
         return fade * (ramp(cover, 0.5F, 0.15F) * (0.45F - aside * 0.3F) -
                        ramp(cover, 0.47F, 0.72F) * (0.4F + aside * 0.4F));
       });
}

void Scene::sun(QPainter& painter, QPointF centre, double radius) const {
  QRadialGradient glow(centre, radius * 4);
  glow.setStops({{0, faded(_light, 0.7)}, {0.4, faded(_light, 0.2)}, {1, faded(_light, 0)}});
  disc(painter, glow, centre, radius * 4);
  disc(painter, _light, centre, radius);
}

// Paints a hilly outline filled down to the bottom edge and returns its height at the focus, so
// that a figure can be stood on it.
double Scene::ridge(QPainter& painter, double level, double relief, double roughness,
                    double depth) {
  // Six draws whatever the width. Each wave is 2.13 times as dense as the last and `roughness`
  // times as high: a relief of 17 at 0.5 gives 17, 8.5, 4.25 and so on.
  std::array<double, 6> phases{};
  for (auto& phase : phases) phase = _dice.real(0, 7);
  const auto heightAt = [&](double x) {
    double y = level;
    double amplitude = relief;
    double frequency = 0.021;
    for (const double phase : phases) {
      y += amplitude * std::sin((x - _focus) * frequency + phase);
      amplitude *= roughness;
      frequency *= 2.13;
    }
    return y;
  };
  // Starts with the two bottom corners, right then left, so the ridge can follow from left to
  // right. Small overhangs keep the canvas edges covered.
  QPolygonF outline{{_width + 2, height + 1}, {0, height + 1}};
  for (double x = 0; x < _width + 2; x += 1.5) outline.append({x, heightAt(x)});
  // The foot of a ridge is paler than its crest, like mist in a valley; the nearest ridges, above
  // 0.9, stay dark all the way down.
  painter.setBrush(
      falling(level - relief, at(depth), level + 60, at(depth > 0.9 ? 1 : depth * 0.5)));
  painter.drawPolygon(outline);
  return heightAt(_focus);
}

void Scene::pines(QPainter& painter, double level, double size, double depth) {
  for (double x = 0; x < _width + size / 4; x += size * _dice.real(0.12, 0.3)) {
    // Trees shrink to a fifth at the focus and reach their full 1.2 at 90 units from it, which
    // opens a clearing for the subject.
    const double clearing = std::min(std::abs(x - _focus) / 90 + 0.2, 1.2);
    const double tall = size * _dice.real(0.7, 1.2) * clearing;
    polygon(painter, at(depth), {x, level + 1}, tall,
            {{0, -1},
             {0.09, -0.66},
             {0.04, -0.67},
             {0.15, -0.34},
             {0.07, -0.36},
             {0.21, 0},
             {-0.21, 0},
             {-0.07, -0.36},
             {-0.15, -0.34},
             {-0.04, -0.67},
             {-0.09, -0.66}});
  }
  // The trees stand one unit below `level`, so that this ground overlaps them without a seam.
  painter.fillRect(QRectF(0, level, _width, height), at(depth));
}

void Scene::water(QPainter& painter, double horizon) {
  painter.fillRect(QRectF(0, horizon, _width, height), falling(horizon, at(0.3), height, _dark));
  const auto focus = float(_focus);
  veil(painter, {0, horizon, _width, height - horizon}, 0.9, _dark, mixed(_haze, _light, 0.75),
       [&](float x, float y) {
         // Stands for nearness to the viewer. Waves are read at a third of 1 / near across, so
         // they widen downwards, and the 22 keeps the division finite at the horizon.
         const float near = y + 22;
         const float wave = noiseAt((x - focus) / near / 3 + _weather, 260 / near + y / 45);
         // The sun's reflection: strongest below the focus, and wider the nearer the water. It
         // also lowers the threshold for light waves, from 0.62 to 0.32.
         const float glitter = 1 - ramp(std::abs(x - focus), 0, 30 + y * 0.6F);
         return ramp(wave, 0.62F - glitter * 0.3F, 0.8F) * (0.12F + glitter) * (1 - y / 170) -
                ramp(wave, 0.5F, 0.2F) * 0.45F;
       });
}

// A standing figure about `size` tall. The legs go on for a tenth of that below `feet`, so they
// sink into uneven ground.
void Scene::wanderer(QPainter& painter, QPointF feet, double size) const {
  disc(painter, _dark, feet + QPointF(0, -0.92) * size, size * 0.075);
  polygon(painter, _dark, feet, size,
          {{-0.03, -0.87},
           {0.03, -0.87},
           {0.12, -0.79},
           {0.17, -0.32},
           {0.09, -0.3},
           {0.09, 0.1},
           {0.03, 0.1},
           {0, -0.3},
           {-0.05, 0.1},
           {-0.11, 0.1},
           {-0.09, -0.3},
           {-0.2, -0.27},
           {-0.12, -0.79}});
}

void Scene::mountains(QPainter& painter) {
  sky(painter, 170);
  sun(painter, {_focus + _dice.real(-45, 45), 85}, 17);
  // Far to near: each layer lies 27 lower and is 0.2 darker, and covers the foot of the one
  // behind.
  for (int layer = 0; layer < 3; ++layer)
    ridge(painter, 125 + layer * 27, 17, 0.5, 0.15 + layer * 0.2);
  // The arguments are evaluated first, so the nearest ridge is painted before the wanderer who
  // stands on it.
  wanderer(painter, {_focus, ridge(painter, 208, 6, 0.45, 1)}, 36);
}

void Scene::forest(QPainter& painter) {
  sky(painter, 190);
  sun(painter, {_focus, 100}, _dice.real(24, 40));
  for (int layer = 1; layer <= 3; ++layer) {
    // Trees of size 31, 64 and 119 at depths of 1/9, 4/9 and 1. Right at the focus even the
    // largest stay under 119 * 1.2 * 0.2 = 28.6, below the wanderer's 34.
    pines(painter, 160 + layer * 16, 20 + layer * layer * 11, layer * layer / 9.0);
  }
  wanderer(painter, {_focus, 207}, 34);
}

void Scene::sailing(QPainter& painter) {
  sky(painter, 165);
  sun(painter, {_focus, 128}, _dice.real(26, 44));
  // Water comes after the sun, whose lower edge lies between 154 and 172, and hides whatever dips
  // below the horizon at 165.
  water(painter, 165);
  const QPointF keel{_focus + _dice.real(-22, 22), 186};
  polygon(painter, _dark, keel, 78, {{-0.42, -0.12}, {0.5, -0.15}, {0.32, 0}, {-0.34, 0}});
  polygon(painter, _dark, keel, 78, {{0, -1.1}, {0.01, -0.1}, {-0.01, -0.18}, {-0.4, -0.2}});
  polygon(painter, at(0.85), keel, 78, {{0.03, -0.98}, {0.46, -0.19}, {0.05, -0.2}});
}

void Scene::lighthouse(QPainter& painter) {
  sky(painter, 185);
  water(painter, 185);
  const QPointF lamp{_focus + 12, 96};
  // The beam fades out 260 units to the left of the lamp, exactly where its polygon ends. A size
  // of 1 makes the corners plain scene units.
  QLinearGradient beam(lamp, lamp - QPointF(260, 0));
  beam.setStops({{0, faded(_light, 0.85)}, {1, faded(_light, 0)}});
  polygon(painter, beam, lamp, 1, {{0, -2}, {-260, -50}, {-260, 24}, {0, 2}});
  // `sun` serves as the lamp; roof and tower follow, so that they stand dark against its glow.
  sun(painter, lamp, 7);
  polygon(painter, _dark, lamp, 1, {{0, -17}, {10, -7}, {-10, -7}});
  polygon(painter, _dark, lamp, 1,
          {{-12, 6},
           {12, 6},
           {8, 12},
           {13, 78},
           {34, 82},
           {48, 96},
           {85, 112},
           {120, 205},
           {-110, 205},
           {-66, 114},
           {-38, 100},
           {-28, 84},
           {-13, 78},
           {-8, 12}});
  for (const int y : {28, 52})
    painter.fillRect(QRectF(lamp + QPointF(-1.5, y), QSizeF(3, 6)), _light);
}

void Scene::city(QPainter& painter) {
  sky(painter, 200);
  sun(painter, {_focus + _dice.real(-40, 40), 78}, 21);
  for (int layer = 1; layer <= 3; ++layer) {
    for (double x = -5; x < _width;) {
      // Nearer rows start lower: tops lie at 74 to 136 in the first row and at 138 to 200 in the
      // third.
      const QRectF tower{QPointF{x, 72 + layer * 32 + _dice.real(-30, 32)},
                         QSizeF(_dice.real(14, 28), height)};
      painter.fillRect(tower, at(layer * layer / 9.0));
      // The farthest row has no windows; in the others about one in four is lit, more brightly in
      // front.
      for (double y = tower.top() + 5; layer > 1 && y < 215; y += 7) {
        for (double left = x + 3; left < tower.right() - 4; left += 5) {
          if (_dice.oneIn(4)) painter.fillRect(QRectF(left, y, 2, 3), faded(_light, layer * 0.28));
        }
      }
      // A slight overlap hides the seam between neighbouring towers.
      x = tower.right() - 0.4;
    }
  }
}

void Scene::planet(QPainter& painter) {
  sky(painter, 290);
  const QPointF centre{_focus + _dice.real(-14, 14), 104};
  const double tilt = _dice.real(-28, 28);
  const auto halfRing = [&](int startAngle) {
    // Saving and restoring undoes both the tilt and the pen, which the following shapes must not
    // inherit.
    painter.save();
    painter.translate(centre);
    painter.rotate(tilt);
    painter.setPen(QPen(faded(_light, 0.7), 4, Qt::SolidLine, Qt::FlatCap));
    painter.drawArc(QRectF(-86, -17, 172, 34), startAngle * 16, 180 * 16);
    painter.restore();
  };
  QRadialGradient shade(centre - QPointF(24, 26), 92);
  shade.setStops({{0, _light}, {0.45, _haze}, {1, _dark}});
  // Arcs run anticlockwise from the right, so this is the upper half of the ring, behind the
  // planet; the half from 180 passes in front once the disc is painted.
  halfRing(0);
  disc(painter, shade, centre, 50);
  halfRing(180);
  ridge(painter, 196, 8, 0.6, 0.65);
  wanderer(painter, {_focus, ridge(painter, 213, 4, 0.5, 1)}, 24);
}

void Scene::road(QPainter& painter) {
  constexpr double horizon = 155;
  sky(painter, horizon);
  sun(painter, {_focus, 118}, _dice.real(22, 42));
  ridge(painter, horizon - 9, 5, 0.55, 0.35);
  painter.fillRect(QRectF(0, horizon, _width, height), falling(horizon, at(0.5), 260, _dark));
  // The vanishing point. Road, markings and poles are laid out from here, and growing with the
  // distance from it gives the perspective.
  const QPointF far{_focus, horizon};
  polygon(painter, _dark, far, 1, {{-1, 0}, {1, 0}, {130, 146}, {-130, 146}});
  // `y` is both the distance below the horizon and the scale. A marking covers 1 to 1.5 times `y`
  // and the next starts at 1.9 times, which gives five of them, from 3 to about 39.
  for (double y = 3; y < 60; y *= 1.9) {
    polygon(painter, faded(_light, 0.8), far, y,
            {{-0.03, 1}, {0.03, 1}, {0.045, 1.5}, {-0.045, 1.5}});
  }
  for (double y = 4; y < 90; y *= 1.75) {
    // Each pole stands 1.5 units aside for each unit down, outside the road's edge at 130 / 146,
    // or 0.89.
    polygon(painter, _dark, far + QPointF(y * 1.5, y), y,
            {{-0.03, 0},
             {-0.03, -2},
             {-0.3, -2},
             {-0.3, -2.05},
             {0.3, -2.05},
             {0.3, -2},
             {0.03, -2},
             {0.03, 0}});
  }
}

void Scene::balloons(QPainter& painter) {
  sky(painter, 200);
  for (int layer = 0; layer < 3; ++layer)
    ridge(painter, 175 + layer * 20, 11, 0.2, 0.3 + layer * 0.35);
  const auto balloon = [&](QPointF centre, double size) {
    const QColor cloth =
        QColor::fromHsl((_haze.hslHue() + _dice.between(120, 220)) % 360, 190, 135);
    polygon(painter, cloth, centre, size, {{-0.77, 0.63}, {0.77, 0.63}, {0.17, 1.3}, {-0.17, 1.3}});
    disc(painter, cloth, centre, size);
    // The narrow ellipse in cloth colour covers the middle of the light one, which leaves two
    // light stripes. Both run from the top of the balloon, at -1, to its mouth, at 1.3.
    for (const double stripe : {0.62, 0.24}) {
      painter.setBrush(stripe > 0.5 ? _light : cloth);
      painter.drawEllipse(centre + QPointF(0, size * 0.15), size * stripe, size * 1.15);
    }
    polygon(painter, _dark, centre, size,
            {{-0.15, 1.42}, {0.15, 1.42}, {0.12, 1.64}, {-0.12, 1.64}});
  };
  balloon({_focus - 62, 128}, 11);
  balloon({_focus + 64, 66}, 15);
  balloon({_focus + _dice.real(-8, 8), 92}, 36);
}

void Scene::northernLights(QPainter& painter) {
  painter.fillRect(QRectF(0, 0, _width, height), falling(0, _dark, 200, _zenith));
  const auto focus = float(_focus);
  const QColor glow = QColor::fromHsl(_dice.between(135, 185), 230, 150);
  veil(painter, {0, 0, _width, 190}, 0.5, _dark, glow, [&](float x, float y) {
    const float aside = x - focus;
    // The lower edge of the curtain, wavy and lower on the left. Light builds up over 135 units
    // above it and breaks off within 14 below.
    const float hem = 50 + 150 * noiseAt(aside / 1100 + _weather, 0) - aside / 9;
    const float rays = noiseAt(aside / 130 + _weather, y / 1500);
    return ramp(y, hem - 135, hem) * ramp(y, hem + 14, hem) * (0.15F + rays * 1.1F) *
           ramp(aside, -420, -20);
  });
  ridge(painter, 172, 11, 0.5, 0.6);
  pines(painter, 210, 46, 1);
  const QPointF cabin{_focus, 211};
  polygon(painter, _dark, cabin, 1, {{-22, 0}, {-22, -17}, {0, -34}, {22, -17}, {22, 0}});
  for (const int x : {-12, 5})
    painter.fillRect(QRectF(cabin + QPointF(x, -16), QSizeF(7, 8)), _light);
}

void Scene::owl(QPainter& painter) {
  const QPointF face{_focus, 98};
  const QColor feathers = QColor::fromHsl(_dice.between(12, 36), 130, 95);
  sky(painter, 330);
  disc(painter, _light, face + QPointF(0, 14), 78);
  polygon(painter, feathers, face, 1, {{-42, -50}, {0, -26}, {42, -50}, {38, 10}, {-38, 10}});
  // Uses the brush that `polygon` has just set, so the body has to follow the head directly.
  painter.drawEllipse(face + QPointF(0, 30), 47, 64);
  painter.setBrush(feathers.lighter(150));
  painter.drawEllipse(face + QPointF(0, 56), 28, 34);
  // One draw for both eyes, so that they look the same way.
  const double glance = _dice.real(-5, 5);
  for (const double side : {-19, 19}) {
    disc(painter, Qt::white, face + QPointF(side, -2), 18);
    disc(painter, _dark, face + QPointF(side + glance, -1), 9);
    disc(painter, Qt::white, face + QPointF(side + glance + 3, -4), 2.5);
  }
  polygon(painter, QColor(0xf2b632), face, 1, {{-7, 12}, {7, 12}, {0, 27}});
  // The ground comes last and covers the lower end of the body, which reaches 98 + 30 + 64 = 192.
  ridge(painter, 189, 2, 0.2, 1);
}

void Scene::doorway(QPainter& painter) {
  const QPointF far{_focus, 128};
  painter.fillRect(QRectF(0, 0, _width, height), _dark);
  // Largest first, so that each smaller frame lies on top. Half widths fall from about 115 to 20,
  // and the colours go from dark to haze towards the door.
  for (int frame = 6; frame > 0; --frame) {
    const double size = 14 * std::pow(1.42, frame);
    painter.fillRect(QRectF(far - QPointF(size, size * 1.9), QSizeF(size * 2, size * 3.1)),
                     mixed(_haze, _dark, frame / 7.0));
  }
  painter.fillRect(QRectF(far - QPointF(14, 32), QSizeF(28, 52)), _light);
  // Light on the floor: it begins at the door's lower edge, 128 + 20 = 148, and has faded out by
  // 240.
  polygon(painter, falling(148, faded(_light, 0.8), 240, faded(_light, 0)), far, 1,
          {{-14, 20}, {14, 20}, {75, 112}, {-75, 112}});
  veil(painter, {0, 0, _width, height}, 0.35, _dark, _haze, [&](float x, float y) {
    const float reach = ramp(std::hypot(x - float(_focus), y - 150), 430, 0);
    return ramp(noiseAt(x / 480 + _weather, y / 260), 0.3F, 0.9F) * reach * 0.55F;
  });
  // The feet are at 152, just in front of the door, and the head near 108 stays inside the lit
  // opening, which begins at 96.
  wanderer(painter, far + QPointF(0, 24), 44);
}
