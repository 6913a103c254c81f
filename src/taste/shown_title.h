#pragma once

#include "media/media_item.h"
#include "media/quality.h"
#include "ui/texts/format.h"

#include <QObject>

/// A title as the quiz, the recommender and the duel present it.
struct ShownTitle {
  Q_GADGET
  Q_PROPERTY(MediaItem item MEMBER item)
  Q_PROPERTY(QString title READ title)
  Q_PROPERTY(QString facts READ factsLine)
  Q_PROPERTY(QString plot READ plotText)
  Q_PROPERTY(bool awaitsPlot READ awaitsPlot)

public:
  MediaItem item;
  QStringList facts{};           ///< empty ones are left out
  std::optional<QString> plot{}; ///< none while it is fetched

  /// "★ 7.9/10", as on the title's page; empty without a rating.
  static QString stars(double outOfTen) {
    return outOfTen > 0 ? u"★ "_qs + Format::decimal(outOfTen) + u"/10"_qs : QString();
  }
  static QString starsOf(const MediaItem& item) { return stars(item.ratingOutOfTen()); }

  QString title() const { return Quality::cleanTitle(item.name); }
  QString plotText() const { return plot.value_or(QString()); }
  bool awaitsPlot() const { return !plot; }
  QString factsLine() const {
    QStringList told = facts;
    told.removeAll(QString());
    return told.join(u"  ·  "_qs);
  }
  bool operator==(const ShownTitle&) const = default;
};
