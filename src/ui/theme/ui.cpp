#include "ui/theme/ui.h"

#include "ui/theme/palette.h"
#include "ui/theme/perf.h"

#include <QCoreApplication>
#include <QDirIterator>
#include <QFontDatabase>

#include <algorithm>

namespace {

/// Qt smooths texts through the sub-pixels of a monitor; on a television that gives coloured edges.
void smoothTextsInGrey() {
  if (!qEnvironmentVariableIsSet("QSG_DISTANCEFIELD_ANTIALIASING"))
    qputenv("QSG_DISTANCEFIELD_ANTIALIASING", "gray");
}

} // namespace

Q_COREAPP_STARTUP_FUNCTION(smoothTextsInGrey)

Ui::Ui() {
  connect(&Perf::get(), &Perf::changed, this, &Ui::changed);
  connect(&C::get(), &C::changed, this, &Ui::focusColorChanged);
  connect(this, &Ui::changed, this, &Ui::focusColorChanged);
}

qreal Ui::textScale() { return std::max(get()._textScale, Perf::comfort() ? 1.2 : 1.0); }

bool Ui::strongFocus() { return get()._strongFocus || Perf::comfort(); }

QColor Ui::focusColor() {
  if (!strongFocus()) return C::focus();
  return {QRgb(C::isLight() ? 0xC26A00 : 0xFFD54F)}; // bright amber is lost on a light ground
}

QString Ui::family() {
  static const QString loaded = [] {
    for (QDirIterator fonts(u":/assets/fonts"_qs, {u"*.ttf"_qs}); fonts.hasNext();)
      QFontDatabase::addApplicationFont(fonts.next());
    // Before the system's fonts: its colour font draws the record and stop marks as orange boxes,
    // and nobody has to look through them all for the signs in the providers' names.
    QFont::insertSubstitutions(u"Outfit"_qs, {u"Tavlo Marks"_qs, u"Tavlo Signs"_qs});
    return u"Outfit"_qs;
  }();
  return loaded;
}

int Ui::px(qreal size) {
  follow();
  return qRound(size * textScale());
}

void Ui::setTextScale(qreal scale) {
  scale = std::clamp(scale, 1.0, 1.3);
  if (std::exchange(get()._textScale, scale) != scale) emit get().changed();
}

void Ui::setStrongFocus(bool on) {
  if (std::exchange(get()._strongFocus, on) != on) emit get().changed();
}
