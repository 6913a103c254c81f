/*
 * Gives Pages the keys of four browse pages, each with its module and component name.
 */
#pragma once

#include "ui/pages/pages.h"

inline void addBrowsePages(Pages& pages) {
  pages.add("category_menu", "Tavlo.Browse", "CategoryMenuPage");
  pages.add("row_organizer", "Tavlo.Browse", "RowOrganizerSheet");
  pages.add("see_all", "Tavlo.Browse", "SeeAllScreen");
  pages.add("all_sagas", "Tavlo.Browse", "AllSagasScreen");
}
