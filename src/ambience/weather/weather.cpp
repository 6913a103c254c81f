/*
 * Turns a place into a line of text and back, finds a place by name and reads its weather. Both
 * requests go through one function that turns every failure into null JSON, so the callers check
 * only what they need from the reply. Weather::now() puts a short-lived cache before the request,
 * and behind it a map of last good readings for when it fails; both use the encoded place as key.
 */
#include "ambience/weather/weather.h"

#include "base/address.h"
#include "base/cache.h"
#include "base/endpoints.h"
#include "base/http.h"
#include "base/pattern.h"
#include "ui/texts/i18n.h"

namespace {

// Three decimals are about 100 m of latitude. The number has a dot in every language, as the URL
// and decode() need.
QString coordinate(double degrees) { return QString::number(degrees, 'f', 3); }

/// Null after any failure.
QCoro::Task<Json> askWeatherService(QString url, Address::Query query) {
  const auto response =
      co_await Http::fetch({.url = Address::withQuery(url, query), .timeout = 6s});
  co_return response ? response->json().value_or(Json()) : Json();
}

// Takes the place by value, since a coroutine can outlive the object that its caller passed.
QCoro::Task<std::optional<WeatherNow>> readWeather(WeatherPlace place) {
  const Json reply = co_await askWeatherService(Endpoints::get().weather + "/v1/forecast",
                                                {{"latitude", coordinate(place.lat)},
                                                 {"longitude", coordinate(place.lon)},
                                                 {"current", "temperature_2m,weather_code"}});
  const Json& current = json::at(reply, "current");
  const auto temperature = json::number(json::at(current, "temperature_2m"));
  const auto code = json::integer(json::at(current, "weather_code"));
  // Tests for presence, not for zero: 0 degrees and code 0, a clear sky, are a good reading.
  if (!temperature || !code) co_return std::nullopt;
  co_return WeatherNow{*temperature, int(*code)};
}

} // namespace

QString WeatherPlace::encode() const {
  return coordinate(lat) + u',' + coordinate(lon) + u'|' + label;
}

std::optional<WeatherPlace> WeatherPlace::decode(const QString& text) {
  static const Pattern stored(uR"(^(-?[\d.]+),(-?[\d.]+)\|(.*)$)");
  const Match parts = stored.match(text);
  bool hasLat = false;
  bool hasLon = false;
  const WeatherPlace place{parts.text(3), parts.view(1).toDouble(&hasLat),
                           parts.view(2).toDouble(&hasLon)};
  return hasLat && hasLon ? std::optional(place) : std::nullopt;
}

// Halves go away from zero: 2.5 becomes 3 and -2.5 becomes -3.
QString WeatherNow::degrees() const { return QString::number(std::lround(temperature)) + u'°'; }

WeatherNow::Look WeatherNow::look() const {
  // Both ends belong to the range. A code between the ranges, such as 10 or 68, falls through to
  // the plain cloud at the end.
  const auto isIn = [this](int first, int last) { return code >= first && code <= last; };
  if (code == 0) return {"sunny", I18n::l("Ciel clair", "Clear sky")};
  if (isIn(1, 2)) return {"partly_cloudy_day", I18n::l("Quelques nuages", "Partly cloudy")};
  if (code == 3) return {"cloud", I18n::l("Couvert", "Overcast")};
  if (code == 45 || code == 48) return {"foggy", I18n::l("Brouillard", "Fog")};
  if (isIn(51, 67)) return {"water_drop", I18n::l("Pluie", "Rain")};
  if (isIn(71, 77)) return {"ac_unit", I18n::l("Neige", "Snow")};
  if (isIn(80, 82)) return {"umbrella", I18n::l("Averses", "Showers")};
  if (isIn(85, 86)) return {"ac_unit", I18n::l("Averses de neige", "Snow showers")};
  if (code >= 95) return {"thunderstorm", I18n::l("Orage", "Thunderstorm")};
  return {"cloud", I18n::l("Nuageux", "Cloudy")};
}

QCoro::Task<Result<WeatherPlace>> Weather::find(QString query) {
  query = query.trimmed();
  // Counted after trimming. Shorter input is answered without a request, in the same way as a
  // place that doesn't exist.
  if (query.size() < 4) co_return Failure(Failure::NotFound);
  const Json reply = co_await askWeatherService(
      Endpoints::get().weatherSearch + "/v1/search",
      {{"name", query}, {"count", "1"}, {"language", I18n::code()}, {"format", "json"}});
  // Null means that the request failed. It must be told apart before the results are read, or a
  // failure would look like an unknown city.
  if (!reply.is_object()) co_return Failure(Failure::Unreachable);
  const Json& results = json::array(json::at(reply, "results"));
  if (results.empty()) co_return Failure(Failure::NotFound);
  const Json& best = results.front();
  const auto lat = json::number(json::at(best, "latitude"));
  const auto lon = json::number(json::at(best, "longitude"));
  if (!lat || !lon) co_return Failure(Failure::NotFound);
  QStringList names{json::text(json::at(best, "name")), json::text(json::at(best, "country"))};
  // Without a country the label is just "Valmont", with no comma left over.
  names.removeAll(QString());
  co_return WeatherPlace{names.join(u", "), *lat, *lon};
}

QCoro::Task<std::optional<WeatherNow>> Weather::now(WeatherPlace place) {
  // A little less than the chip's half hour, which began before the answer came.
  static Cache<QString, std::optional<WeatherNow>> fresh(8, Keep::results(29min));
  // Outlives the entries of the cache. A reading here has no age limit; it goes only when newer
  // places push it out of the eight.
  static BoundedMap<QString, WeatherNow> last(8);
  const QString key = place.encode();
  // A failed request gives no reading and so leaves the last good one in place, which is returned
  // below.
  if (const auto reading = co_await fresh.get(key, [&] { return readWeather(place); }))
    last.put(key, *reading);
  co_return last.contains(key) ? std::optional(*last.find(key)) : std::nullopt;
}
