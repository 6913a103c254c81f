#pragma once

#include "base/waiting.h"

#include <QStringList>

/// Tells a network that is away from a provider that doesn't answer. A router takes minutes to
/// restart, and no try counts meanwhile.
namespace NetworkWait {

/// Whether the household's own network is away, and not only the server of `stream`.
QCoro::Task<bool> isAway(QString stream);

/// False at once when the fault lies elsewhere. Else it calls `onAway`, and answers true as soon as
/// the network is back, or false when it hasn't come back for ten minutes. `stream` is what doesn't
/// play.
QCoro::Task<bool> untilBack(QString stream, std::function<void()> onAway);

/// Whether one of these servers takes a connection, or refuses it. Nothing is asked of them. Tests
/// put their own network in its place.
using Probe = std::function<QCoro::Task<bool>(QStringList addresses)>;
extern Probe anyAnswers;

} // namespace NetworkWait
