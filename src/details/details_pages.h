#pragma once

class Pages;

/// "fiche_vod", "fiche_series" and "actor", which `openTitle` and `openPerson` open, and their
/// dialogs.
void addDetailsPages(Pages& pages);
