/*
 * Draws a head-and-shoulders portrait from a name. The constructor settles hair style, skin and
 * hair colour, and `paint` then layers the parts from back to front, taking the remaining choices
 * from the same Dice. A portrait therefore depends on the order of the draws, and on `paint` being
 * called once on a fresh Face. The parts share coordinates whose origin lies in the middle of the
 * face, with y growing downwards.
 */
#include "peers/art/face.h"

#include <QPainterPath>
#include <cmath>

namespace {

constexpr QRgb skins[] = {0xf3d2b9, 0xebc0a0, 0xdca982, 0xc68e62, 0x9c6540, 0x74492e};
// The two darkest come first, because the constructor picks from those two alone for the darker
// skins.
constexpr QRgb hairs[] = {0x1b1412, 0x2a1b16, 0x3d2519, 0x5d3a22, 0xa85a2c, 0xd2ae6c, 0xa9a7a6};
constexpr QRgb walls[] = {0x5f7891, 0x85705f, 0x527769, 0x6c5c80, 0x8a6258, 0x4c6a86};
constexpr QRgb cloths[] = {0x2c4638, 0x53302a, 0x28344d, 0x6e3442, 0x3d4650, 0x80602f};
// The first is also the fixed choice for the darker skins, so its place matters.
constexpr QRgb irises[] = {0x3b2416, 0x5a3a1e, 0x3f5f7a, 0x4b6244};

// Compares the first word exactly, capitals and accents included; a name that is not listed gets a
// man's portrait.
bool isWomansName(const QString& name) {
  static const QStringList names =
      u"Mara Ines Nora Priya Hazel Wren Maëlle Inès Salomé Nadia Léonie"_qs.split(u' ');
  return names.contains(name.section(u' ', 0, 0));
}

/// Lit from the upper left.
QLinearGradient lit(const QColor& colour, double reach, int contrast) {
  // The gradient runs through the origin, and beyond `reach` its end colours continue. A contrast
  // of 22 gives lighter(111) on the upper left and darker(122) on the lower right.
  QLinearGradient light(-reach, -reach / 2, reach, reach / 2);
  light.setStops({{0, colour.lighter(100 + contrast / 2)}, {1, colour.darker(100 + contrast)}});
  return light;
}

// The head is 78 wide and reaches from -54 to 53. Ears, beard and hair are placed against these
// edges, so they have to move with them.
QPainterPath outline() {
  QPainterPath head({0, -54});
  head.cubicTo(26, -54, 39, -38, 39, -10);
  head.cubicTo(39, 24, 24, 53, 0, 53);
  head.cubicTo(-24, 53, -39, 24, -39, -10);
  head.cubicTo(-39, -38, -26, -54, 0, -54);
  return head;
}

QPainterPath curve(QPointF from, QPointF towards, QPointF to) {
  QPainterPath line(from);
  line.quadTo(towards, to);
  return line;
}

QPen stroke(const QColor& colour, double width) {
  return {colour, width, Qt::SolidLine, Qt::RoundCap};
}

} // namespace

Face::Face(const QString& name) : _dice(name), _isWoman(isWomansName(name)) {
  using enum Hair;
  constexpr Hair womens[] = {Bob, Long, Long, Bun, Curls};
  constexpr Hair mens[] = {Short, Short, Swept, Swept, Receding};
  // Both lists need the same length: then the conditional is still an array, while arrays of
  // different sizes would decay to pointers. A style listed twice is twice as likely.
  _style = _dice.pick(_isWoman ? womens : mens);
  _skin = _dice.pick(skins);
  // Skin of a lightness under 150 gets one of the first two hair colours. That holds for the last
  // three skins; 0xc68e62, for one, has (198 + 98) / 2 = 148.
  _hair = _skin.lightness() < 150 ? hairs[_dice.below(2)] : _dice.pick(hairs);
}

void Face::paint(QPainter& painter) {
  const QColor wall = _dice.pick(walls);
  QRadialGradient spot(55, 85, 230);
  spot.setStops({{0, wall.lighter(135)}, {1, wall.darker(210)}});
  painter.fillRect(QRectF(0, 0, 200, 301), spot);

  // Puts the origin in the middle of the face. Scaled by 1.15, the head reaches from about y = 76
  // to 199 on the 300 unit canvas.
  painter.translate(100, 138);
  painter.scale(1.15, 1.15);
  hairBehind(painter);
  shoulders(painter);
  head(painter);
  // For a woman the dice are not thrown at all, so this line does not shift her later draws.
  if (!_isWoman && _dice.oneIn(2)) beard(painter);
  features(painter);
  hairInFront(painter);
}

void Face::hairBehind(QPainter& painter) {
  painter.setBrush(lit(_hair.darker(120), 50, 30));
  if (_style == Hair::Bob) painter.drawRoundedRect(QRectF(-50, -62, 100, 112), 44, 50);
  if (_style == Hair::Long) painter.drawRoundedRect(QRectF(-50, -62, 100, 175), 46, 56);
  if (_style == Hair::Bun) painter.drawEllipse(QPointF(0, -66), 19, 15);
  if (_style != Hair::Curls) return;
  // Nineteen overlapping discs follow an ellipse for about 268 degrees, from the lower left over
  // the crown to the lower right, and leave the chin free.
  for (double angle = -3.9; angle < 0.8; angle += 0.26) {
    const double size = _dice.real(13, 17);
    painter.drawEllipse(QPointF(44 * std::cos(angle), 50 * std::sin(angle) - 6), size, size);
  }
}

void Face::shoulders(QPainter& painter) {
  QPainterPath body({-88, 145});
  body.cubicTo(-88, 84, -60, 76, -18, 68);
  body.lineTo(18, 68);
  body.cubicTo(60, 76, 88, 84, 88, 145);
  painter.fillPath(body, lit(_dice.pick(cloths), 80, 45));

  // The neck is darkest at the top, in the shadow of the chin. It lies over the clothes, and the
  // head painted next hides its upper end.
  QLinearGradient shade(0, 45, 0, 80);
  shade.setStops({{0, _skin.darker(150)}, {1, _skin.darker(112)}});
  painter.setBrush(shade);
  const double half = _isWoman ? 16 : 19;
  painter.drawRoundedRect(QRectF(-half, 20, half * 2, 66), half, 16);
}

void Face::head(QPainter& painter) const {
  // The ears come before the face, which covers their inner halves.
  painter.setBrush(_skin.darker(115));
  for (const double side : {-1, 1}) painter.drawEllipse(QPointF(side * 39, 2), 6, 10);
  painter.fillPath(outline(), lit(_skin, 40, 22));
  for (const double side : {-1, 1}) {
    QRadialGradient cheek(side * 21, 16, 14);
    cheek.setStops({{0, QColor(214, 90, 80, _isWoman ? 60 : 30)}, {1, QColor(214, 90, 80, 0)}});
    // Filling the head's outline, not a circle, keeps the glow from spilling over the edge of the
    // face.
    painter.fillPath(outline(), cheek);
  }
}

void Face::beard(QPainter& painter) const {
  // The upper edge passes at y = 21, between nose and mouth, and the lower one hangs 5 units below
  // the chin. The lips are painted later and stay visible.
  QPainterPath beard({-39, 0});
  beard.cubicTo(-30, 28, -16, 21, 0, 21);
  beard.cubicTo(16, 21, 30, 28, 39, 0);
  beard.cubicTo(38, 34, 24, 58, 0, 58);
  beard.cubicTo(-24, 58, -38, 34, -39, 0);
  painter.fillPath(beard, lit(_hair, 40, 25));
}

void Face::features(QPainter& painter) {
  const QColor iris = _skin.lightness() < 150 ? irises[0] : _dice.pick(irises);
  const QColor ink(0x24, 0x18, 0x14);
  // Drawn before the loop, so that both sides get the same brows and both eyes the same glasses.
  const double arch = _dice.real(3, 6);
  const bool hasGlasses = _dice.oneIn(5);
  for (const double side : {-1, 1}) {
    const QPointF eye(side * 16, -4);
    // A quadratic curve rises half as far as its control point, so the lid stands 4.5 units above
    // the corners of the eye.
    const QPainterPath lid = curve(eye - QPointF(8, 0), eye - QPointF(0, 9), eye + QPointF(8, 0));
    QPainterPath white = lid;
    white.quadTo(eye + QPointF(0, 7), eye - QPointF(8, 0));
    painter.fillPath(white, QColor(0xf5f0ea));
    painter.setBrush(iris);
    painter.drawEllipse(eye - QPointF(0, 0.5), 3.8, 3.8);
    painter.setBrush(ink);
    painter.drawEllipse(eye - QPointF(0, 0.5), 1.8, 1.8);
    painter.setBrush(Qt::white);
    // This offset is not mirrored by `side`: the glint sits on the upper left in both eyes, where
    // the light comes from.
    painter.drawEllipse(eye - QPointF(1.3, 1.8), 0.9, 0.9);
    painter.strokePath(lid, stroke(ink, _isWoman ? 1.8 : 1.1));
    painter.strokePath(curve({side * 8, -15}, {side * 18, -15 - arch}, {side * 26, -14}),
                       stroke(_hair.darker(125), _isWoman ? 2 : 3));
    if (!hasGlasses) continue;
    // Each side draws half of the bridge, from the middle to x = 4, where the lens begins (16 -
    // 12).
    QPainterPath rim = curve({0, -6}, {side * 2, -6}, {side * 4, -5});
    rim.addRoundedRect(QRectF(eye - QPointF(12, 9), QSizeF(24, 19)), 7, 7);
    painter.strokePath(rim, stroke(ink, 1.7));
  }
  painter.strokePath(curve({3, 0}, {4, 8}, {6, 14}), stroke(_skin.darker(122), 1.6));
  painter.strokePath(curve({-5, 16}, {0, 20}, {6, 16}), stroke(_skin.darker(140), 1.6));

  // The corners of the mouth stay at y = 30 and the middle sinks by half of `smile`, at most 3
  // units.
  const double smile = _dice.real(1, 6);
  QPainterPath lips = curve({-12, 30}, {0, 25 + smile}, {12, 30});
  lips.quadTo(0, 37 + smile, -12, 30);
  painter.fillPath(
      lips, QColor::fromHsl(_isWoman ? 354 : 8, _isWoman ? 115 : 85, _skin.lightness() * 2 / 3));
  painter.strokePath(curve({-12, 30}, {0, 30 + smile}, {12, 30}), stroke(_skin.darker(230), 1));
}

void Face::hairInFront(QPainter& painter) const {
  // The top of the hair: 3, 14 or 9 units above the skull, which ends at -54.
  const double crown = _style == Hair::Receding ? -57 : _style == Hair::Swept ? -68 : -63;
  QPainterPath hair({-40, 0});
  hair.cubicTo(-48, -42, -30, crown, 0, crown);
  hair.cubicTo(30, crown, 48, -42, 40, 0);
  // The path has gone over the crown from left to right; each branch brings it back along the
  // forehead as the hairline, at -48 for receding hair and at -36 for short hair and curls.
  if (_style == Hair::Receding) {
    hair.cubicTo(34, -22, 36, -48, 0, -48);
    hair.cubicTo(-36, -48, -34, -22, -40, 0);
  } else if (_style == Hair::Short || _style == Hair::Curls) {
    hair.cubicTo(34, -20, 38, -37, 0, -36);
    hair.cubicTo(-38, -37, -34, -20, -40, 0);
  } else {
    const double parting = _style == Hair::Bun ? 0 : -15;
    hair.cubicTo(36, -26, 8, -26, parting, -43);
    hair.cubicTo(parting - 10, -30, -35, -26, -40, 0);
  }
  painter.fillPath(hair, lit(_hair, 45, 35));
}
