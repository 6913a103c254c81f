/*
 * Registers the guide's catch-up screen and its address dialog, both from `Tavlo.Guide`.
 */
#include "guide/guide_pages.h"

#include "ui/pages/pages.h"

void addGuidePages(Pages& pages) {
  pages.add("catchup", "Tavlo.Guide", "CatchupScreen");
  pages.add("guide_address", "Tavlo.Guide", "GuideAddressDialog");
}
