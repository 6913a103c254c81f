#pragma once

class Peers;
class Store;

/// Gives the profile that is watching a short past on the peers' panel, which must be the current
/// source: titles half watched, an episode on offer, favourites, channels and a list.
void liveALittle(Store& store, const Peers& peers);
