/*
 * Each call of `type` starts a search that waits for a pause, asks the weather service and writes
 * the result to the settings, whether or not the dialog still exists. The dialog itself keeps only
 * a state; the label it shows is read back from the settings.
 */
#include "ambience/weather/weather_place_search.h"

#include "ambience/weather/weather.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

#include <QPointer>

QString WeatherPlaceSearch::storedLabel() {
  const auto place = WeatherPlace::decode(Store::get().settings().get(setting::weatherPlace));
  return place ? place->label : QString();
}

void WeatherPlaceSearch::type(const QString& text) {
  _state = State::Searching;
  emit changed();
  detach(search(this, text.trimmed()));
}

QCoro::Task<> WeatherPlaceSearch::search(QPointer<WeatherPlaceSearch> dialog, QString text) {
  // Shared by all dialogs, so a newer search from any of them outdates the older ones, which then
  // end without storing anything.
  static Turn typing;
  const auto wanted = typing.next();
  if (!text.isEmpty()) co_await delay(700ms);
  if (!wanted()) co_return;
  const auto place = co_await Weather::find(text);
  if (!wanted()) co_return;

  // An empty text counts as settled and stores an empty string, which clears the place. A failed
  // search leaves the earlier place stored.
  const bool isSettled = place.ok() || text.isEmpty();
  if (isSettled)
    Store::get().settings().set(setting::weatherPlace, place ? place->encode() : QString());
  if (!dialog) co_return;
  const bool isUnanswered = !isSettled && place.failure().kind != Failure::NotFound;
  dialog->_state = isSettled ? State::Settled : isUnanswered ? State::Unanswered : State::NotFound;
  emit dialog->changed();
}

QString WeatherPlaceSearch::outcome() const {
  if (_state == State::Searching) return I18n::l("Recherche…", "Searching…");
  if (_state == State::NotFound)
    return I18n::l("Aucune ville trouvée. Tape au moins quatre lettres.",
                   "No city found. Type at least four letters.");
  if (_state == State::Unanswered)
    return I18n::l("Le service météo ne répond pas : réessaie dans un instant.",
                   "The weather service isn't answering: try again in a moment.");
  const QString label = storedLabel();
  return label.isEmpty() ? I18n::l("Sans ville, pas de météo.", "No city, no weather.") : label;
}
