#include "settings/settings_pages.h"

#include "ui/pages/pages.h"

void addSettingsPages(Pages& pages) {
  pages.add("settings", "Tavlo.Settings", "SettingsScreen");
  pages.add("accent_picker", "Tavlo.Settings", "AccentPicker");
  pages.add("system_status", "Tavlo.Settings", "SystemStatusScreen");
  pages.add("support", "Tavlo.Settings", "SupportScreen");
  pages.add("release_notes", "Tavlo.Settings", "ReleaseNotesScreen");
}
