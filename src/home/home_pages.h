/*
 * Registers the `HomeLayoutSheet` of `Tavlo.Home` as the page "home_layout".
 */
#pragma once

#include "ui/pages/pages.h"

inline void addHomePages(Pages& pages) {
  pages.add("home_layout", "Tavlo.Home", "HomeLayoutSheet");
}
