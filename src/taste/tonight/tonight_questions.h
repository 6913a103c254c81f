#pragma once

#include "taste/genres.h"
#include "taste/tonight/tonight_candidates.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// Mood, company and time, asked one after the other.
class TonightQuestions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of Tonight")
  /// 0 to 2; 3 once all are answered.
  Q_PROPERTY(int step READ step NOTIFY changed)
  Q_PROPERTY(QString question READ question NOTIFY changed)
  /// Each a "text" and an "icon".
  Q_PROPERTY(QVariantList answers READ answers NOTIFY changed)

public:
  enum Step { Mood, Company, Time, Answered };

  using QObject::QObject;

  Q_INVOKABLE void answer(int place);
  Q_INVOKABLE void stepBack();

  [[nodiscard]] int step() const { return _step; }
  QString question() const;
  QVariantList answers() const;

  const TonightWish& wish() const { return _wish; }
  bool isShortOfTime() const { return _isShortOfTime; }
  /// Tells the taste profile that the mood was right, unless it was "anything".
  void recordMood(int weight) const;

signals:
  void changed();
  void completed();

private:
  int _step = Mood;
  QString _mood;
  TonightWish _wish;
  bool _isShortOfTime = false;
};
