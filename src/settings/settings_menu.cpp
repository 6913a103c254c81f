#include "settings/settings_menu.h"

#include "downloads/downloads.h"
#include "store/store.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

SettingsMenu::SettingsMenu() : _category(settingsTable().front().key) {
  connect(&Store::get(), &Store::changed, this, &SettingsMenu::refresh);
  connect(&Downloads::get(), &Downloads::changed, this, &SettingsMenu::refresh);
  refresh();
}

QVariant SettingsMenu::pinQuestion() {
  return QVariant::fromValue(PinQuestion::ofAdults(
      I18n::l("Il est demandé pour ouvrir les paramètres.", "It is needed to open the settings.")));
}

void SettingsMenu::showCategory(const QString& key) {
  if (std::exchange(_category, key) == key) return;
  refresh();
  emit categoryChanged();
}

void SettingsMenu::unlock(const QString& pin) {
  if (!Store::get().parental().adultPin(pin)) return;
  _pin = keepAtHand(pin);
  refresh();
}

void SettingsMenu::activate(const QString& key) {
  for (const Setting& line : SettingList(_lines)) // a copy: the action may make the table anew
    if (line.row.key == key && line.activate) line.activate();
}

SettingList SettingsMenu::linesBeforeThePin() {
  const PinQuestion question = PinQuestion::toChangeLimits();
  return {Setting::heading("closed", question.title),
          Setting::action("enter_pin", {I18n::l("Saisir le code", "Enter the PIN"), question.text},
                          [this] { detach(askForThePin()); })};
}

QCoro::Task<> SettingsMenu::askForThePin() {
  const auto alive = _life.now();
  const auto pin = co_await askPin(PinQuestion::toChangeLimits());
  if (alive() && pin) unlock(*pin);
}

/// The first adult's PIN may come from another device while a child has these open.
void SettingsMenu::followPin() {
  Store& store = Store::get();
  const bool isLocked = !_pin && store.profiles().currentIsKids() && store.parental().hasAdultPin();
  if (std::exchange(_isLocked, isLocked) == isLocked) return;
  if (Page* const page = Page::of(this); page && isLocked) Pages::get().closeAbove(page);
  emit changed();
}

void SettingsMenu::refresh() {
  followPin();
  if (_isLocked) return;
  _categories.show(settingsTable());
  const SettingsCategory& shown = _categories.at(std::max(0, _categories.indexOf(_category)));
  const bool isClosed = shown.needsAdultPin && !_pin && Store::get().parental().hasAdultPin();
  _lines = isClosed ? linesBeforeThePin() : shown.lines();
  std::vector<SettingRow> rows;
  for (const Setting& line : std::as_const(_lines)) rows.push_back(line.row);
  _rows.show(std::move(rows));
}
