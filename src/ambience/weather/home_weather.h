#pragma once

#include "ambience/weather/weather.h"

#include <QtQml/qqmlregistration.h>

/// The weather at the household's place, anew every half hour.
class HomeWeather : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// "12° Overcast"; empty without a place or a reading.
  Q_PROPERTY(QString text READ text NOTIFY changed FINAL)
  Q_PROPERTY(QString icon READ icon NOTIFY changed FINAL)

public:
  explicit HomeWeather(QObject* parent = nullptr);

  QString text() const;
  QString icon() const { return _reading.value_or(WeatherNow()).look().icon; }

signals:
  void changed();

private:
  QCoro::Task<> load();

  std::optional<WeatherNow> _reading;
  Timer _refresh;
  Turn _place;
};
