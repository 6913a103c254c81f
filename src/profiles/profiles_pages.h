#pragma once

class Pages;

/// "profile_select", "profile_editor", "pin_entry" and "curfew".
void addProfilesPages(Pages& pages);
