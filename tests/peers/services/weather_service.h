#pragma once

#include "peers/household/words.h"
#include "peers/services/service.h"

/// The public weather service: its search, which knows the household's invented towns, and its
/// forecast, which is the same at every hour.
class WeatherService final : public Service {
public:
  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall&) override {
    if (request.path() == "/v1/search") return search(request.query("name"));
    if (request.path() != "/v1/forecast") return std::nullopt;
    if (request.query("latitude").isEmpty() || request.query("longitude").isEmpty())
      return ServedReply::empty(400);
    return jsonReply({{"current", QJsonObject{{"temperature_2m", 11.5}, {"weather_code", 2}}}});
  }

private:
  /// Without a result the member is missing, not empty.
  static ServedReply search(const QString& name) {
    for (const QString& town : Words::places()) {
      if (!town.startsWith(name, Qt::CaseInsensitive)) continue;
      Dice dice(town);
      const QJsonObject place{{"name", town},
                              {"country", "France"},
                              {"latitude", dice.real(43, 50)},
                              {"longitude", dice.real(-4, 7)}};
      return jsonReply({{"results", QJsonArray{place}}});
    }
    return jsonReply({{"generationtime_ms", 0.4}});
  }
};
