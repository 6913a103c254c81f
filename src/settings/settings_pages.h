#pragma once

class Pages;

/// "settings" and "accent_picker".
void addSettingsPages(Pages& pages);
