#include "backdrop/plate.h"

#include "base/pattern.h"

#include <QFontMetricsF>

namespace {

/// From green over blue to purple. Not `qHash`, which differs from machine to machine.
float hueOf(const QString& name) {
  quint32 hash = 0;
  for (const QChar letter : name) hash = hash * 31 + letter.unicode();
  return float(170 + hash % 180) / 360;
}

/// Nearly as dictionaries have them: most languages break before the last consonant, or group of
/// them, that leads to a vowel.
QStringList syllablesOf(const QString& word) {
  static const Pattern onset(u"(?<=[a-zà-ÿ]{3})"
                             u"(sch[lmnrw]?|[cpst]h|qu|[bcdfgkpt][lr]|[b-df-hj-np-tv-xzçñ])"
                             u"(?=[aeiouyà-æè-ïò-öù-ý][a-zà-ÿ])",
                             Pattern::IgnoreCase);
  return onset.replaced(word, u"\n$1").split(u'\n');
}

} // namespace

QColor Plate::top(const QString& name) {
  return QColor::fromHslF(hueOf(name), 0.35F, 0.28F).toRgb();
}

QColor Plate::bottom(const QString& name) {
  return QColor::fromHslF(hueOf(name), 0.35F, 0.13F).toRgb();
}

QColor Plate::ink(const QString& name) {
  return QColor::fromHslF(hueOf(name), 0.42F, 0.64F).toRgb();
}

QString Plate::hyphenated(const QString& name, const QFont& font, double width) {
  const QFontMetricsF metrics(font);
  QStringList words = name.split(u' ');
  for (QString& word : words) {
    if (metrics.horizontalAdvance(word) <= width) continue;
    QString lines, line;
    for (const QString& syllable : syllablesOf(word)) {
      if (!line.isEmpty() && metrics.horizontalAdvance(line + syllable + u'-') > width)
        lines += std::exchange(line, QString()) + "-\n";
      line += syllable;
    }
    word = lines + line;
  }
  return words.join(u' ');
}
