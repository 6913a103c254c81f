/*
 * Engines are silenced and stopped at once, then released one at a time: each disposal waits for
 * the one queued before it and becomes the new tail, which is also what drained() hands out.
 * PlayerCarry keeps one engine for reuse and sends it down the same path when it is displaced,
 * dropped or left too long.
 */
#include "playback/engine/safe_player.h"

#include "playback/engine/engine_player.h"

#include <map>

namespace {

constexpr Millis restAfterStop = 350ms;
constexpr Millis longestRelease = 1500ms;
constexpr Millis longestParking = 5s;

Pending<> over() {
  const Pending<> wait;
  wait.resolve();
  return wait;
}

struct Queue {
  Pending<> tail = over();
  std::map<const EnginePlayer*, Pending<>> disposals;
};

Queue& queue() {
  static auto* const queue = new Queue;
  return *queue;
}

QCoro::Task<> destroyInTurn(std::shared_ptr<EnginePlayer> engine, Pending<> previous,
                            Pending<> disposal) {
  co_await SafePlayer::stop(*engine);
  co_await delay(restAfterStop);
  // The rest runs beside the queue, not in it: of two engines disposed of together, the second has
  // rested already when the first is gone.
  co_await previous;
  co_await engine->release();
  // The engine is still held here, so its address can't belong to a new player yet when the entry
  // goes.
  queue().disposals.erase(engine.get());
  disposal.resolve();
}

} // namespace

Pending<> SafePlayer::stop(EnginePlayer& engine) {
  engine.setVolume(0);
  engine.setPaused(true);
  return engine.stop();
}

Pending<> SafePlayer::dispose(std::shared_ptr<EnginePlayer> engine) {
  if (!engine) return over();
  const auto [entry, isNew] = queue().disposals.try_emplace(engine.get());
  const auto disposal = entry->second;
  if (isNew)
    detach(destroyInTurn(std::move(engine), std::exchange(queue().tail, disposal), disposal));
  return disposal;
}

QCoro::Task<bool> SafePlayer::awaitRelease(std::optional<Pending<>> release) {
  co_return !release || (co_await withTimeout(*release, longestRelease)).has_value();
}

Pending<> SafePlayer::drained() { return queue().tail; }

void PlayerCarry::give(std::shared_ptr<EnginePlayer> engine, const QString& itemId) {
  drop();
  _engine = std::move(engine);
  _itemId = itemId;
  _expiry.once(longestParking, [this] { drop(); });
}

std::shared_ptr<EnginePlayer> PlayerCarry::take(const QString& itemId) {
  // A request for another item leaves the parked player in place, with its expiry still running.
  if (itemId != _itemId) return nullptr;
  _expiry.stop();
  return std::exchange(_engine, nullptr);
}

void PlayerCarry::drop() {
  _expiry.stop();
  SafePlayer::dispose(std::exchange(_engine, nullptr));
}

PlayerCarry& playerCarry() {
  static auto* const carry = new PlayerCarry;
  return *carry;
}
