#pragma once

#include "base/waiting.h"

#include <QtQml/qqmlregistration.h>

/// Looks for the city that is being typed, and makes it the household's place.
class WeatherPlaceSearch : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// The place when the search began.
  Q_PROPERTY(QString initial MEMBER _initial CONSTANT FINAL)
  Q_PROPERTY(QString outcome READ outcome NOTIFY changed FINAL)

public:
  using QObject::QObject;

  /// The stored place's name; empty when there is none.
  static QString storedLabel();

  /// Searches when the typing pauses, also if the dialog has closed by then.
  Q_INVOKABLE void type(const QString& text);
  QString outcome() const;

signals:
  void changed();

private:
  enum class State { Settled, Searching, NotFound, Unanswered };

  static QCoro::Task<> search(QPointer<WeatherPlaceSearch> dialog, QString text);

  QString _initial = storedLabel();
  State _state = State::Settled;
};
