#include "profiles/profiles_pages.h"

#include "ui/pages/pages.h"

void addProfilesPages(Pages& pages) {
  pages.add("profile_select", "Tavlo.Profiles", "ProfileSelectScreen");
  pages.add("profile_editor", "Tavlo.Profiles", "ProfileEditorScreen");
  pages.add("pin_entry", "Tavlo.Pins", "PinEntryScreen");
  pages.add("curfew", "Tavlo.Profiles", "CurfewScreen");
}
