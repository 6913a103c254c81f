#pragma once

#include "statistics/figures/viewing.h"

#include <QObject>

/// A badge, or a challenge of the month.
struct Goal {
  Q_GADGET
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString hint MEMBER hint)
  Q_PROPERTY(int current MEMBER current)
  Q_PROPERTY(int target MEMBER target)
  Q_PROPERTY(bool isReached READ isReached)
  Q_PROPERTY(bool isEarned MEMBER isEarned)
  Q_PROPERTY(bool isNew MEMBER isNew)

public:
  QString id; ///< a badge's earning is stored under it
  QString icon;
  QString title;
  QString hint;
  int current = 0;
  int target = 1;
  bool isEarned = false; ///< a badge stays earned when the history no longer shows why
  bool isNew = false;

  bool isReached() const { return current >= target; }
};

namespace Badges {
/// All eight, as far as this history takes them.
QList<Goal> of(const Viewing& viewing);
} // namespace Badges

/// The three of the month that `today` lies in. Asks the store for the profile's ratings.
QList<Goal> monthlyChallenges(const Viewing& viewing, QDate today);
