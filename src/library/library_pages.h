#pragma once

#include "ui/pages/pages.h"

/// Two of the library's tabs as pages of their own.
inline void addLibraryPages(Pages& pages) {
  pages.add("lists", "Tavlo.Library", "ListsScreen");
  pages.add("history", "Tavlo.Library", "HistoryScreen");
}
