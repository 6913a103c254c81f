#pragma once

#include "base/endpoints.h"
#include "peers/peers.h"
#include "sources/testing/peer_sources.h"
#include "store/profile.h"
#include "store/source.h"

class Store;

/// The backend, web site, logo host and public services of the peers at that address.
Endpoints endpointsOf(const QString& address);
inline Endpoints endpointsOf(const Peers& peers) { return endpointsOf(peers.address()); }
/// Its id is its name in lower case.
Profile profileNamed(const QString& name, bool kids = false, const QString& pin = {});

/// What a household has that finished its first run some time ago.
struct Home {
  QList<Source> sources; ///< the first is current
  QList<Profile> profiles = {profileNamed("Anna")};
  bool asksWhoIsWatching = false; ///< else the first profile is watching
  bool isPrepared = true;         ///< its sources have been through their first opening
  Json settings = Json::object(); ///< laid over "diagnostics declined"
};

/// Writes that into a store that is ready and still empty.
void moveIn(Store& store, const Home& home);
