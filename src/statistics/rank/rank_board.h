#pragma once

#include "base/turn.h"
#include "statistics/figures/figure.h"
#include "taste/rank.h"

#include <QtQml/qqmlregistration.h>

/// One line of the leaderboard, as it is shown.
struct BoardLine {
  Q_GADGET
  Q_PROPERTY(QString place MEMBER place)
  Q_PROPERTY(QString emoji MEMBER emoji)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(int points MEMBER points)
  Q_PROPERTY(bool isOwn MEMBER isOwn)

public:
  QString place; ///< a medal or a number
  QString emoji; ///< of the level
  QString name;
  int points = 0;
  bool isOwn = false;
};

/// The controller of `RankScreen`.
class RankBoard : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Stage stage MEMBER _stage NOTIFY loaded)
  /// A `Figure`: the level's name, the own standing and the level's emoji.
  Q_PROPERTY(QVariant level READ level NOTIFY loaded)
  Q_PROPERTY(double progress READ progress NOTIFY loaded)
  Q_PROPERTY(QString outlook READ outlook NOTIFY loaded)
  /// Each a `Figure`.
  Q_PROPERTY(QVariantList counts READ counts NOTIFY loaded)
  /// Each a `BoardLine`.
  Q_PROPERTY(QVariantList lines READ lines NOTIFY loaded)
  Q_PROPERTY(bool isKids READ isKids NOTIFY optInChanged)
  Q_PROPERTY(bool takesPart READ takesPart NOTIFY optInChanged)

public:
  enum Stage { Loading, Failed, Shown };
  Q_ENUM(Stage)

  explicit RankBoard(QObject* parent = nullptr);

  Q_INVOKABLE void reload() { detach(load()); }
  Q_INVOKABLE void toggleOptIn();

  QVariant level() const;
  double progress() const { return Rank::levelFor(_me.points).progress; }
  QString outlook() const;
  QVariantList counts() const;
  QVariantList lines() const;
  static bool isKids();
  static bool takesPart();

signals:
  void loaded();
  void optInChanged();

private:
  QCoro::Task<> load();

  Stage _stage = Loading;
  RankMe _me;
  QList<RankRow> _rows;
  Turn _loading;
};
