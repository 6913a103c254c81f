#pragma once

#include "base/waiting.h"
#include "relay/stored_title.h"

/// The folder of all that is read ahead, by the engine or by the relay, and how much of the disk
/// that may take. Interface thread only.
namespace ReadAhead {

/// Makes the folder, and empties it of what earlier runs have left.
QCoro::Task<> init();
/// Empty until `init` is done, and when that failed: then nothing is read ahead to the disk.
QString folder();
/// The relay's sub-folder; empty likewise.
QString pieceFolder();
/// Of the folder's drive; none when it can't be told.
QCoro::Task<std::optional<qint64>> freeBytes();
/// For tests: what `freeBytes` answers from here on.
void pretendFree(qint64 bytes);

/// What the title that plays may take, or the one after it.
qint64 titleBudget(std::optional<qint64> free);
/// What all titles together may take that nobody has asked for yet.
qint64 guessBudget(std::optional<qint64> free);

} // namespace ReadAhead
