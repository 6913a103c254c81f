#pragma once

#include "base/waiting.h"
#include "sports/service/sport_records.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The score of a followed team's match while it is under way, for as long as this object lives.
class LiveScore : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// "Lyon 2–1 Lens · 67'"; empty while there is none.
  Q_PROPERTY(QString text MEMBER _text NOTIFY changed)

public:
  explicit LiveScore(QObject* parent = nullptr);

signals:
  void changed();

private:
  QCoro::Task<> start();
  QCoro::Task<> tick();

  QList<SportEvent> _fixtures;
  QString _text;
  Timer _timer;
  Turn _turn;
};
