#include "backdrop/plate.h"

namespace {

/// From green over blue to purple. Not `qHash`, which differs from machine to machine.
float hueOf(const QString& name) {
  quint32 hash = 0;
  for (const QChar letter : name) hash = hash * 31 + letter.unicode();
  return float(170 + hash % 180) / 360;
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
