/*
 * Turns text into outlines and fits outlines into boxes, so that callers can fill letters like any
 * other shape. `lettering` places the glyphs side by side at a fixed size, and `fitted` brings the
 * result to its final size. Without a GUI application or a usable font the path is empty, and
 * `fitted` passes that on.
 */
#include "peers/art/lettering.h"

#include "peers/folders.h"

#include <QGuiApplication>
#include <QRawFont>
#include <QTransform>

namespace {

constexpr int em = 100;

// Serif comes from the system. The others come from a font file, with the system's sans-serif as
// the fallback if it does not load.
QRawFont fontOf(Typeface face) {
  QFont system(face == Typeface::Serif ? "serif" : "sans-serif");
  system.setPixelSize(em);
  system.setHintingPreference(QFont::PreferNoHinting);
  system.setBold(face != Typeface::Light);
  if (face == Typeface::Serif) return QRawFont::fromFont(system);

  const QString weight = face == Typeface::Light  ? "Regular"
                         : face == Typeface::Bold ? "Bold"
                                                  : "ExtraBold";
  const QRawFont outfit(QString::fromUtf8(fontsFolder) + "/Outfit-" + weight + ".ttf", em,
                        QFont::PreferNoHinting);
  return outfit.isValid() ? outfit : QRawFont::fromFont(system);
}

} // namespace

QPainterPath lettering(const QString& text, Typeface face, double tracking) {
  QPainterPath line;
  // With the odd-even rule, letters that overlap under negative tracking would show holes.
  line.setFillRule(Qt::WindingFill);
  // Fonts need a QGuiApplication; the cast also gives null when there is no application at all.
  if (!qobject_cast<QGuiApplication*>(QCoreApplication::instance())) return line;
  const auto font = fontOf(face);
  if (!font.isValid()) return line;

  const auto glyphs = font.glyphIndexesForString(text);
  const auto advances = font.advancesForGlyphIndexes(glyphs, QRawFont::UseDesignMetrics);
  double x = 0;
  for (qsizetype at = 0; at < glyphs.size(); ++at) {
    line.addPath(font.pathForGlyph(glyphs[at]).translated(x, 0));
    x += advances[at].x() + tracking;
  }
  return line;
}

QPainterPath fitted(const QPainterPath& outline, const QRectF& box) {
  const auto bounds = outline.boundingRect();
  if (bounds.isEmpty()) return {};
  const double scale = std::min(box.width() / bounds.width(), box.height() / bounds.height());
  QTransform move;
  // These apply from last to first: centre to the origin, scale, then move to the box. An outline
  // of 344 by 50 in a box of 172 by 27 is halved, to 172 by 25.
  move.translate(box.center().x(), box.center().y())
      .scale(scale, scale)
      .translate(-bounds.center().x(), -bounds.center().y());
  return move.map(outline);
}
