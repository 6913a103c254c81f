/*
 * Paints posters, backdrops, title logos, portraits and channel badges, each into an image of its
 * own. Each of them hands `painted` a size in units and a callback, so the drawing code works in
 * units and leaves pixels to the painter's scale. The choices come from Dice seeded with the name,
 * title or brand, in the order of the draws, so an added or moved draw changes the ones after it.
 * A poster and a logo of one title share `letteringOf` and take their colours from a Scene of that
 * title.
 */
#include "peers/art/art.h"

#include <array>

#include "peers/art/face.h"
#include "peers/art/lettering.h"
#include "peers/art/scene.h"

namespace {

/// An image on which a painter draws in units of its own.
QImage painted(QSizeF units, int width, QImage::Format format, const auto& paint) {
  // At least one pixel high, as a painter cannot work on an empty image.
  QImage image(width, std::max(qRound(width * units.height() / units.width()), 1), format);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  // Rounding the height makes the two factors differ a little: 7 : 5 at width 10 gives 10 by 7
  // pixels, and the drawing still fills them all.
  painter.scale(image.width() / units.width(), image.height() / units.height());
  paint(painter);
  painter.end();
  return image;
}

/// Breaks before the first small word that follows a noun, else in the middle.
std::pair<QString, QString> twoLines(const QString& title) {
  const auto words = title.split(u' ', Qt::SkipEmptyParts);
  // The middle rounds up: three words split as two and one, and a single word leaves the second
  // line empty.
  auto second = (words.size() + 1) / 2;
  static const QStringList links =
      QString("of at on in and by for from before under beyond after without behind between below "
              "among across over à au de des du en et dans sous sur sans pour avant après entre "
              "parmi derrière")
          .split(u' ');
  // Going backwards lets the earliest match win, and stopping before index 0 keeps a word on the
  // first line. "The House by the Sea" splits at index 2, before "by".
  for (auto at = words.size() - 1; at > 0; --at) {
    if (links.contains(words[at].toLower())) second = at;
  }
  return {words.first(second).join(u' '), words.sliced(second).join(u' ')};
}

/// A title's lettering in two lines: the same on its poster and as its logo.
std::pair<QPainterPath, QPainterPath> letteringOf(const QString& title) {
  struct Style {
    Typeface above;
    Typeface below;
    bool capitals;
    double tracking;
  };
  using enum Typeface;
  constexpr Style styles[] = {{Black, Light, true, 1},  {Serif, Serif, true, 3},
                              {Light, Light, true, 14}, {Bold, Bold, false, -1},
                              {Serif, Light, false, 0}, {Black, Bold, true, 6}};
  // The added dot gives a seed other than the scene's, so the style is drawn apart from palette
  // and motif.
  const auto style = Dice(title + u'.').pick(styles);
  const auto [above, below] = twoLines(style.capitals ? title.toUpper() : title);
  return {lettering(above, style.above, style.tracking),
          lettering(below, style.below, style.tracking + 4)};
}

void paintTitle(QPainter& painter, const QString& title, const Scene& scene) {
  const auto [above, below] = letteringOf(title);
  QLinearGradient veil(0, 200, 0, 270);
  QColor clear = scene.dark();
  clear.setAlpha(0);
  veil.setStops({{0, clear}, {1, scene.dark()}});
  painter.fillRect(QRectF(0, 200, 200, 101), veil);
  // Long titles shrink to their box, and an empty second line comes back from `fitted` as an empty
  // path that paints nothing.
  painter.fillPath(fitted(above, {14, 226, 172, 27}), Qt::white);
  painter.fillPath(fitted(below, {20, 259, 160, 15}), scene.light());

  // The small print that every poster has, too small to read.
  Dice dice(title);
  // Only a word's start is checked against 152, so the last one may reach up to 12 units further.
  for (double x = 42; x < 152;) {
    const double word = dice.real(4, 12);
    painter.fillRect(QRectF(x, 285, word, 2), QColor(255, 255, 255, 60));
    x += word + 2;
  }
}

struct Livery {
  QRgb ground;
  QRgb ink;
  QRgb accent;
};

constexpr Livery liveries[] = {
    {0x2450e6, 0xffffff, 0xffd23f}, {0x15151a, 0xf0b445, 0xffffff}, {0xd8232f, 0xffffff, 0xffd9a0},
    {0x12996b, 0xffffff, 0xc9f7a8}, {0x114b5c, 0xffffff, 0x5fe0d0}, {0xf3ead7, 0xc9432b, 0x3f8a4b},
    {0xf0626e, 0xffffff, 0xffe3a3}, {0x2a1668, 0xd9ccff, 0xff7ac8}, {0xffc93c, 0x4a23b8, 0xe5391f},
    {0xff4f9a, 0x1a1020, 0xffffff}, {0x5c1626, 0xf1cf8a, 0xffffff}, {0x13b3b0, 0xffffff, 0xfff0a8},
    {0xff7a1a, 0xffffff, 0x2b1b3d}, {0xdfe8ff, 0x2443c9, 0xf0626e},
};

// `design` runs from 0 to 4, the last being the default case. The changes to pen, brush and shear
// are left on the painter, so the mark has to be the last thing painted.
void paintMark(QPainter& painter, const QString& brand, const Livery& livery, int design) {
  const QColor ink(livery.ink);
  const QColor accent(livery.accent);
  const auto word = brand.section(u' ', 0, 0);
  const auto initial = lettering(brand.left(1).toUpper(), Typeface::Black);
  switch (design) {
  case 0:
    painter.fillPath(fitted(initial, {34, 24, 56, 52}), ink);
    painter.setBrush(accent);
    painter.drawEllipse(QPointF(102, 68), 8, 8);
    break;
  case 1:
    painter.fillPath(fitted(lettering(word.toLower(), Typeface::Black), {14, 26, 112, 34}), ink);
    painter.fillRect(QRectF(30, 68, 80, 7), accent);
    break;
  case 2:
    painter.setPen(QPen(accent, 7, Qt::SolidLine, Qt::RoundCap));
    // Qt counts arcs in sixteenths of a degree, anticlockwise from the right. From 35 over 290
    // degrees ends at 325, which leaves a gap of 70 degrees on the right.
    painter.drawArc(QRectF(37, 17, 66, 66), 35 * 16, 290 * 16);
    painter.fillPath(fitted(initial, {53, 35, 34, 30}), ink);
    break;
  case 3:
    painter.shear(-0.22, 0);
    painter.fillPath(fitted(initial, {68, 25, 54, 50}), ink);
    for (int bar = 0; bar < 3; ++bar) {
      // Each bar starts 7 further right and is 7 shorter, so all three end at x = 64 before the
      // shear.
      painter.fillRect(QRectF(34 + bar * 7, 30 + bar * 16, 30 - bar * 7, 8), accent);
    }
    break;
  default:
    painter.setBrush(ink);
    painter.drawRoundedRect(QRectF(39, 19, 62, 62), 31, 31);
    painter.fillPath(fitted(lettering(brand.left(1).toUpper(), Typeface::Serif), {51, 33, 38, 34}),
                     QColor(livery.ground));
  }
}

} // namespace

QImage paintPoster(const QString& title, int width) {
  return painted({200, Scene::height}, width, QImage::Format_RGB32, [&](QPainter& painter) {
    Scene scene(title, 200, 100);
    scene.paint(painter);
    paintTitle(painter, title, scene);
  });
}

QImage paintBackdrop(const QString& title, int width) {
  constexpr QSizeF units(Scene::height * 16 / 9, Scene::height);
  return painted(units, width, QImage::Format_RGB32, [&](QPainter& painter) {
    Scene(title, units.width(), units.width() * 0.72).paint(painter);
  });
}

QImage paintTitleLogo(const QString& title, int width) {
  auto [above, below] = letteringOf(title);
  above.translate(-above.boundingRect().topLeft());
  const QRectF first = above.boundingRect();
  // Brings the second line towards the width of the first, at 0.5 to 0.7 of its size: 600 over 999
  // + 1 gives 0.6. The 1 also keeps an empty second line from dividing by zero.
  const double smaller = std::clamp(first.width() / (below.boundingRect().width() + 1), 0.5, 0.7);
  below = QTransform::fromScale(smaller, smaller).map(below);
  below.translate(QPointF(0, first.bottom() + 14) - below.boundingRect().topLeft());

  // The minimum keeps the units above zero when there is no lettering, as `painted` divides by
  // them.
  const QSizeF units = first.united(below.boundingRect()).size().expandedTo({100, 40});
  // Two spare units on each side keep the smoothed edges from being cut off.
  return painted(units + QSizeF(4, 4), width, QImage::Format_ARGB32_Premultiplied,
                 [&](QPainter& painter) {
                   painter.translate(2, 2);
                   painter.fillPath(above, Qt::white);
                   // A scene without width is enough here, because the palette is chosen in its
                   // constructor from the title alone.
                   painter.fillPath(below, Scene(title, 0, 0).light());
                 });
}

QImage paintFace(const QString& name, int width) {
  return painted({200, 300}, width, QImage::Format_RGB32,
                 [&](QPainter& painter) { Face(name).paint(painter); });
}

QImage paintLogo(const QString& brand, int width) {
  return painted({140, 100}, width, QImage::Format_ARGB32_Premultiplied, [&](QPainter& painter) {
    Dice dice(brand);
    const auto livery = dice.pick(liveries);
    QLinearGradient ground(0, 0, 140, 100);
    ground.setStops(
        {{0, QColor(livery.ground).lighter(108)}, {1, QColor(livery.ground).darker(112)}});
    painter.setBrush(ground);
    painter.drawRoundedRect(QRectF(0, 0, 140, 100), 14, 14);
    paintMark(painter, brand, livery, dice.below(5));
  });
}
