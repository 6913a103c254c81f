#pragma once

#include "base/waiting.h"
#include "sports/service/sport_records.h"

/// The notices before matches. Scheduled ones end with the program, so they are kept for its next
/// run.
namespace MatchReminders {

/// False when the system shows no notices.
QCoro::Task<bool> add(SportEvent event);
/// Schedules those of earlier runs.
void restore();

} // namespace MatchReminders
