/*
 * Registers the update's screen under the name that others push.
 */
#pragma once

#include "ui/pages/pages.h"

inline void addUpdatePages(Pages& pages) {
  pages.add("windows_update", "Tavlo.Update", "WindowsUpdateScreen");
}
