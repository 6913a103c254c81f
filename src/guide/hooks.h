#pragma once

#include "base/waiting.h"

/// What the guide asks of the system.
namespace guideHooks {

/// Asks for a system notification ten minutes before `start`; false when there will be none.
inline std::function<QCoro::Task<bool>(QString title, QString channel, QDateTime start, int id)>
    scheduleNotice;
inline std::function<void(int id)> cancelNotice;

} // namespace guideHooks
