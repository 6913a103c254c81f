#include "live/channels/country_filter.h"

#include "base/waiting.h"
#include "store/store.h"
#include "ui/pages/sheet.h"
#include "ui/texts/i18n.h"

namespace {

const QString everyCountry = u"*"_qs; // an empty code is a sheet's answer to BACK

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

QString CountryFilter::activeCountry() const {
  const QString choice = Store::get().settings().get(setting::liveCountry);
  return std::ranges::count(_countries, choice, &ChannelCountry::Count::code) ? choice : QString();
}

void CountryFilter::pick() { detach(ask()); }

QCoro::Task<> CountryFilter::ask() {
  const auto alive = _life.now();
  const QString active = activeCountry();
  Sheet sheet{.title = I18n::l("Pays des chaînes", "Channel country"),
              .focus = active.isEmpty() ? everyCountry : active};
  const auto add = [&sheet](const QString& code, const QString& text, qsizetype count) {
    sheet.rows.push_back(
        {.code = code,
         .icon = code == sheet.focus ? "radio_button_checked" : "radio_button_unchecked",
         .text = text,
         .value = QString::number(count)});
  };
  add(everyCountry, I18n::l("Tous les pays", "Every country"), _channelCount);
  for (const auto& [code, count] : std::as_const(_countries)) add(code, labelOf(code), count);

  const QString code = co_await showSheet(sheet);
  if (code.isEmpty() || !alive()) co_return;
  Store::get().settings().set(setting::liveCountry, code == everyCountry ? QString() : code);
  emit changed();
  emit picked();
}
