#pragma once

#include "base/result.h"
#include "base/waiting.h"

struct WeatherPlace {
  QString label;
  double lat = 0;
  double lon = 0;

  /// As it is stored: "48.857,2.352|Paris, France".
  QString encode() const;
  static std::optional<WeatherPlace> decode(const QString& text);
};

struct WeatherNow {
  struct Look {
    QString icon;
    QString label;
  };

  double temperature = 0; ///< degrees Celsius
  int code = 0;           ///< of the World Meteorological Organization

  /// "22°"
  QString degrees() const;
  Look look() const;
};

/// The public weather service. It is told the typed name and the place's coordinates, no more.
namespace Weather {

/// An unknown place is `NotFound`, and so are fewer than four letters.
QCoro::Task<Result<WeatherPlace>> find(QString query);
/// A reading counts for half an hour, and beyond that while no new one can be had.
QCoro::Task<std::optional<WeatherNow>> now(WeatherPlace place);

} // namespace Weather
