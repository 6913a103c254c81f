#pragma once

#include "base/waiting.h"
#include "media/media_item.h"
#include "store/audience.h"

#include <QColor>

/// A children's favourite, and its film or series in a source.
struct KidsHero {
  QString name;
  QColor color;
  VariantGroup card;
};

namespace KidsHeroes {

QCoro::Task<QList<KidsHero>> of(QString sourceId, Audience audience);

} // namespace KidsHeroes
