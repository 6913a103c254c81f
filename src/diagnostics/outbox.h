#pragma once

#include "base/json.h"

/// The only door through which events and reports leave the machine. It starts closed.
namespace Outbox {

enum class State { Closed, Holding, Open };

/// Opening sends what was held, in its order; closing drops it.
void setState(State state);
/// Whether records are worth building.
bool isEnabled();
/// `path`: "/event" or "/crash". A record that gets lost is not sent again.
void post(const QString& path, const Json& record);

/// Called once per run at most, when the backend asks for this device's journal.
inline std::function<void()> onJournalRequested;

} // namespace Outbox
