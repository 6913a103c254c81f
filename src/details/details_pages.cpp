/*
 * Ties each page name to the component of the Tavlo.Details module that shows it.
 */
#include "details/details_pages.h"

#include "ui/pages/pages.h"

void addDetailsPages(Pages& pages) {
  pages.add("fiche_vod", "Tavlo.Details", "VodDetailScreen");
  pages.add("fiche_series", "Tavlo.Details", "SeriesDetailScreen");
  pages.add("actor", "Tavlo.Details", "ActorScreen");
  pages.add("synopsis", "Tavlo.Details", "SynopsisDialog");
  pages.add("recap", "Tavlo.Details", "RecapDialog");
}
