/*
 * Registers the three discover pages under the names that Pages uses to open them.
 */
#pragma once

#include "ui/pages/pages.h"

inline void addDiscoverPages(Pages& pages) {
  pages.add("surprise", "Tavlo.Discover", "LaunchSomethingScreen");
  pages.add("tonight_tv", "Tavlo.Discover", "TonightTvScreen");
  pages.add("trailer_feed", "Tavlo.Discover", "TrailerFeedScreen");
}
