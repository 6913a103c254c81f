#pragma once

#include "ui/pages/pages.h"

inline void addDiscoverPages(Pages& pages) {
  pages.add("surprise", "Tavlo.Discover", "LaunchSomethingScreen");
}
