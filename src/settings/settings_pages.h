#pragma once

class Pages;

/// "settings".
void addSettingsPages(Pages& pages);
