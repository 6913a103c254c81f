#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "catalog/catalog_values.h"
#include "taste/shown_title.h"

#include <QtQml/qqmlregistration.h>

/// The controller of `DuelScreen`. The title on the left holds its place against each contender in
/// turn; the one that is left there in the end has won.
class Duel : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// `Cards`, two at least.
  Q_PROPERTY(QVariant picks READ picks WRITE setPicks NOTIFY changed)
  /// Each a `ShownTitle`.
  Q_PROPERTY(QVariant holder READ holder NOTIFY changed)
  Q_PROPERTY(QVariant contender READ contender NOTIFY changed)
  /// From 1 to `rounds`.
  Q_PROPERTY(int round READ round NOTIFY changed)
  Q_PROPERTY(int rounds READ rounds NOTIFY changed)
  Q_PROPERTY(bool isDecided READ isDecided NOTIFY changed)

public:
  using QObject::QObject;

  Q_INVOKABLE void restart();
  Q_INVOKABLE void choose(bool holder);
  Q_INVOKABLE void flipCoin();
  Q_INVOKABLE void openWinner() const;

  QVariant picks() const { return QVariant::fromValue(_picks); }
  void setPicks(const QVariant& picks);
  QVariant holder() const { return shownAt(0); }
  QVariant contender() const { return shownAt(1); }
  int round() const { return int(_picks.size() - _standing.size()) + 1; }
  int rounds() const { return std::max(1, int(_picks.size()) - 1); }
  bool isDecided() const { return _standing.size() == 1; }

signals:
  void changed();

private:
  QVariant shownAt(int place) const;
  void present();
  QCoro::Task<> fetchPlot(MediaItem item);

  Cards _picks;
  Cards _standing;
  QHash<QString, std::optional<QString>> _plots; ///< by id; none while it is fetched
  Turn _life;
};
