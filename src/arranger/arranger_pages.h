/*
 * Registers the sheet under the name that `showCategoryOrganizer` pushes.
 */
#pragma once

#include "ui/pages/pages.h"

inline void addArrangerPages(Pages& pages) {
  pages.add("category_organizer", "Tavlo.Arranger", "CategoryOrganizerSheet");
}
