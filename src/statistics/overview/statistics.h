#pragma once

#include "statistics/figures/badges.h"
#include "statistics/figures/figure.h"

#include <QtQml/qqmlregistration.h>

/// The controller of `StatsScreen`. It stores nothing but the badges that it finds earned.
class Statistics : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY changed)
  Q_PROPERTY(int year READ year NOTIFY changed)
  /// Empty when there is none.
  Q_PROPERTY(QString recordNight READ recordNight NOTIFY changed)
  /// Each a `Figure`.
  Q_PROPERTY(QVariantList yearFigures READ yearFigures NOTIFY changed)
  Q_PROPERTY(QVariantList tiles READ tiles NOTIFY changed)
  Q_PROPERTY(QVariantList records READ records NOTIFY changed)
  /// Eight weeks up to today, each day as its share of the fullest.
  Q_PROPERTY(QVariantList activity READ activity NOTIFY changed)
  /// Each a `Goal`.
  Q_PROPERTY(QVariantList challenges READ challenges NOTIFY changed)
  Q_PROPERTY(QVariantList badges READ badges NOTIFY changed)
  Q_PROPERTY(int earnedCount READ earnedCount NOTIFY changed)
  Q_PROPERTY(bool hasNewBadges READ hasNewBadges NOTIFY changed)
  Q_PROPERTY(bool offersRank READ offersRank CONSTANT)

public:
  explicit Statistics(QObject* parent = nullptr);

  bool isEmpty() const { return _viewing.sessions() == 0; }
  int year() const { return _now.date().year(); }
  QString recordNight() const;
  QVariantList yearFigures() const;
  QVariantList tiles() const;
  QVariantList records() const;
  QVariantList activity() const;
  QVariantList challenges() const;
  QVariantList badges() const { return asVariants(_badges); }
  int earnedCount() const;
  bool hasNewBadges() const { return _newBadges && !_newBadges->isEmpty(); }
  static bool offersRank();

signals:
  void changed();

private:
  void refresh();
  void awardBadges();

  Viewing _viewing;
  QDateTime _now;
  QList<Goal> _badges;
  std::optional<QStringList> _newBadges; ///< none until there was a history to earn them with
};
