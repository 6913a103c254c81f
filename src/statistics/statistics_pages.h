/*
 * Ties the names of three pages to their screens in `Tavlo.Statistics`.
 */
#pragma once

#include "ui/pages/pages.h"

inline void addStatisticsPages(Pages& pages) {
  pages.add("stats", "Tavlo.Statistics", "StatsScreen");
  pages.add("wrapped", "Tavlo.Statistics", "WrappedScreen");
  pages.add("rank", "Tavlo.Statistics", "RankScreen");
}
