#pragma once

#include "base/waiting.h"

class EnginePlayer;

/// The one way to stop and destroy an engine player. A stop happens at once; destructions happen
/// off the interface thread, one after the other, each 350 ms after its stop. Nothing here fails.
namespace SafePlayer {

/// Silences, pauses and stops. The volume stays at 0.
Pending<> stop(EnginePlayer& engine);
/// Stops now and destroys in its turn. A second call for the same player gives the same wait.
Pending<> dispose(std::shared_ptr<EnginePlayer> engine);
/// Waits at most 1.5 s; false when the release took longer.
QCoro::Task<bool> awaitRelease(std::optional<Pending<>> release);
/// Resolved when every player disposed of so far is destroyed.
Pending<> drained();

} // namespace SafePlayer

/// The parking place of one stopped engine player, for the playback that replaces its own. One that
/// is not taken within 5 s, or is displaced, is disposed of.
class PlayerCarry {
public:
  void give(std::shared_ptr<EnginePlayer> engine, const QString& itemId);
  /// Null unless a player waits for this item.
  std::shared_ptr<EnginePlayer> take(const QString& itemId);
  void drop();

private:
  std::shared_ptr<EnginePlayer> _engine;
  QString _itemId;
  Timer _expiry;
};

PlayerCarry& playerCarry();
