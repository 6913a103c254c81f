#include "settings/settings_pages.h"

#include "ui/pages/pages.h"

void addSettingsPages(Pages& pages) {
  pages.add("settings", "Tavlo.Settings", "SettingsScreen");
  pages.add("accent_picker", "Tavlo.Settings", "AccentPicker");
}
