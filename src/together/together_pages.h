/*
 * Registers the party, remote and match screens under the names by which pages are opened.
 */
#pragma once

#include "ui/pages/pages.h"

inline void addTogetherPages(Pages& pages) {
  const QString module = u"Tavlo.Together"_qs;
  pages.add("party", module, "PartyScreen");
  pages.add("party_remote", module, "RemoteScreen");
  pages.add("match", module, "MatchScreen");
}
