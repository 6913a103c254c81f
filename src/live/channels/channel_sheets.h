#pragma once

#include "media/media_item.h"

#include <QCoroTask>
#include <functional>

// The sheets that a channel's menu leads to. Nothing is saved once `wanted` says no.

/// Puts the channel into the user's groups, takes it out of them, and makes new ones.
QCoro::Task<> showGroupsSheet(MediaItem channel, std::function<bool()> wanted);
/// Moves the channel's guide by whole hours.
QCoro::Task<> showShiftSheet(MediaItem channel, std::function<bool()> wanted);
/// "+1" or "-2": the whole hours of a guide shift.
QString shiftHours(int minutes);
