#include "settings/settings_menu.h"

#include "profiles/pin_entry.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

SettingsMenu::SettingsMenu()
    : _isLocked(Store::get().profiles().currentIsKids() && Store::get().parental().hasAdultPin()),
      _category(settingsTable().front().key) {
  connect(&Store::get(), &Store::changed, this, &SettingsMenu::refresh);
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
  _isLocked = _isLocked && !Store::get().parental().adultPin(pin);
  refresh();
  emit changed();
}

void SettingsMenu::activate(const QString& key) {
  for (const Setting& line : SettingList(_lines)) // a copy: the action may make the table anew
    if (line.row.key == key && line.activate) line.activate();
}

void SettingsMenu::refresh() {
  if (_isLocked) return;
  _categories.show(settingsTable());
  _lines = _categories.at(std::max(0, _categories.indexOf(_category))).lines();
  std::vector<SettingRow> rows;
  for (const Setting& line : std::as_const(_lines)) rows.push_back(line.row);
  _rows.show(std::move(rows));
}
