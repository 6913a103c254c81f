#pragma once

#include <QString>
#include <functional>

class Playback;

namespace playbackHooks {

/// Called before a playback's first open, for the services that follow it by its signals: smart
/// start, steady wait, disk cache guard, next-episode prefetch, held downloads.
inline std::function<void(Playback&)> attachAids;
/// The relay's loopback address for a title of which it holds pieces; empty when it holds none.
inline std::function<QString(const QString& url)> relayAddress;
/// Whether a watch party runs. Its engine is never parked.
inline std::function<bool()> partyActive;

} // namespace playbackHooks
