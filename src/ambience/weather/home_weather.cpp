/*
 * Holds the latest reading for the stored place and turns it into text and icon. load() fetches it
 * and arms the timer for its own next call; a changed place clears the old reading at once and
 * loads anew, and the turn lets only the newest load write its result.
 */
#include "ambience/weather/home_weather.h"

#include "store/store.h"

HomeWeather::HomeWeather(QObject* parent) : QObject(parent) {
  connect(&Store::get(), &Store::settingChanged, this, [this](const QString& key) {
    if (key != setting::weatherPlace) return;
    _reading.reset();
    emit changed();
    detach(load());
  });
  detach(load());
}

QString HomeWeather::text() const {
  return _reading ? _reading->degrees() + u' ' + _reading->look().label : QString();
}

QCoro::Task<> HomeWeather::load() {
  const auto wanted = _place.next();
  const auto place = WeatherPlace::decode(Store::get().settings().get(setting::weatherPlace));
  if (!place) co_return _refresh.stop();
  const auto reading = co_await Weather::now(*place);
  if (!wanted()) co_return;
  // A computer that wakes before its network has nothing to show yet.
  _refresh.once(reading ? 30min : 1min, [this] { detach(load()); });
  // After a failed load the older reading stays on show until the try a minute later.
  if (!reading) co_return;
  _reading = reading;
  emit changed();
}
