#pragma once

#include "ui/pages/pages.h"

inline void addTastePages(Pages& pages) {
  pages.add("taste_match", "Tavlo.Taste", "TasteMatchScreen");
  pages.add("tonight", "Tavlo.Taste", "TonightScreen");
  pages.add("duel", "Tavlo.Taste", "DuelScreen");
  pages.add("recommend", "Tavlo.Taste", "RecommendSheet");
}
