#pragma once

// The short ways into a room that other screens offer. Each tells the user how it went.

#include "playback/play_request.h"
#include "store/records.h"
#include "ui/pages/dialogs.h"

/// The trimmed code; empty when the user has called it off.
QCoro::Task<QString> askRoomCode(Prompt prompt);

/// What to say of a room that keeps silent: perhaps nobody is there, perhaps an older program.
QString nobodyAnswered();

/// Asks for a code and joins that party; `whenFailed` is shown if it can't be reached.
QCoro::Task<> joinWatchParty(Prompt prompt, QString whenFailed);
/// Joins a party, or offers to leave the one that runs.
QCoro::Task<> watchPartyQuick();

/// Has a receiving television play a film of the current source from its beginning.
QCoro::Task<> sendToTv(MediaItem version, QString title);
/// Has it play on from where the entry was left.
QCoro::Task<> resumeOnTv(WatchEntry entry);
