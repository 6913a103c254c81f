/*
 * Offers the countries found in the current lineup and stores the one chosen. `follow` has to
 * bring the lineup's countries first, since a stored choice filters only if it is among them.
 */
#include "live/channels/country_filter.h"

#include "base/waiting.h"
#include "store/store.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"

namespace {

QString labelOf(const QString& code) {
  return ChannelCountry::label(code, I18n::isFrench(), [](const QString& english) {
    return translateEnglish(I18n::code(), english).value_or(english);
  });
}

} // namespace

void CountryFilter::follow(const Lineup& lineup) {
  _countries = lineup.countries;
  _channelCount = lineup.channels.size();
  emit changed();
}

bool CountryFilter::isOffered() const {
  // Also offered with a single country while a choice is stored, so that it can still be undone.
  return _countries.size() >= 2 || !Store::get().settings().get(setting::liveCountry).isEmpty();
}

QString CountryFilter::activeCountry() const {
  const QString choice = Store::get().settings().get(setting::liveCountry);
  // The stored choice stays untouched when it does not occur here, and filters again in a lineup
  // that has it.
  return std::ranges::count(_countries, choice, &ChannelCountry::Count::code) ? choice : QString();
}

void CountryFilter::pick() {
  Menu menu{.title = I18n::l("Pays des chaînes", "Channel country")};
  const auto add = [&](const QString& code, const QString& text, qsizetype count) {
    menu.rows.push_back(radioRow({.text = text, .value = QString::number(count)},
                                 code == activeCountry(), [=, this] { choose(code); }));
  };
  // The empty code stands for no filter, and is marked whenever `activeCountry` is empty.
  add({}, I18n::l("Tous les pays", "Every country"), _channelCount);
  for (const auto& [code, count] : std::as_const(_countries)) add(code, labelOf(code), count);
  detach(openMenu(menu, _life.now()));
}

void CountryFilter::choose(const QString& code) {
  // Stored before the signals, because those who follow them read the choice back from the
  // settings.
  Store::get().settings().set(setting::liveCountry, code);
  emit changed();
  emit picked();
}
