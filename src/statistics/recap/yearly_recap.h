#pragma once

#include "base/turn.h"
#include "statistics/figures/figure.h"
#include "statistics/figures/viewing.h"

#include <QtQml/qqmlregistration.h>

/// The controller of `WrappedScreen`: the figures of the current year.
class YearlyRecap : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(int year READ year NOTIFY changed)
  Q_PROPERTY(QString name READ name NOTIFY changed)
  Q_PROPERTY(QString hours READ hours NOTIFY changed)
  Q_PROPERTY(int sessions READ sessions NOTIFY changed)
  /// "12 titles finished"
  Q_PROPERTY(QString finishedTitles READ finishedTitles NOTIFY changed)
  /// Of the five most watched titles; empty for one that has none.
  Q_PROPERTY(QStringList topCovers READ topCovers NOTIFY changed)
  Q_PROPERTY(QString champion READ champion NOTIFY changed)
  Q_PROPERTY(QString championHours READ championHours NOTIFY changed)
  Q_PROPERTY(int filmShare READ filmShare NOTIFY changed)
  /// Each a `Figure`. The records' icons are emoji.
  Q_PROPERTY(QVariantList records READ records NOTIFY changed)
  Q_PROPERTY(QVariantList totals READ totals NOTIFY changed)

public:
  explicit YearlyRecap(QObject* parent = nullptr);

  /// Puts `summary` on the clipboard.
  Q_INVOKABLE void share() const;

  int year() const { return _today.year(); }
  static QString name();
  QString hours() const;
  int sessions() const { return _year.sessions(); }
  QString finishedTitles() const;
  QStringList topCovers() const { return _covers; }
  QString champion() const { return _top.value(0).name; }
  QString championHours() const;
  int filmShare() const { return _year.filmShare(); }
  QVariantList records() const;
  QVariantList totals() const;
  QString summary() const;

signals:
  void changed();

private:
  void refresh();
  QCoro::Task<> findCovers();
  int streak() const { return _year.longestStreak(_today); }
  /// "4 days in a row"
  QString streakInWords() const;

  QDate _today;
  Viewing _year;
  QList<Viewing::Title> _top;
  QStringList _covers;
  Turn _finding;
};
