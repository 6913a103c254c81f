/*
 * Finds the byte at which playback would begin and counts what the relay holds from there on. It
 * gives zero while the title's size is unknown or no start byte can be worked out.
 */
#include "playback/ahead/stored_start.h"

#include "relay/preload_plan.h"
#include "relay/relay.h"
#include "store/store.h"

qint64 storedStartBytes(const PlayRequest& request) {
  const StoredTitle stored = Relay::get().stored(request.url);
  if (!stored.total) return 0;
  const auto begun = request.item
                         ? Store::get().history().resumeFor(request.item->id, request.sourceId)
                         : std::nullopt;
  const auto start = PreloadPlan::startByte(begun ? begun->durationSeconds : 0,
                                            request.startSeconds, *stored.total);
  return start ? stored.coveredFrom(*start) : 0;
}
