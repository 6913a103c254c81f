#pragma once

#include "playback/play_request.h"

#include <QCoroTask>

/// The one way into the player. It opens over the current screen, and the task ends when the viewer
/// has left it, whatever channels or episodes were played in it meanwhile.
///
///     PlayRequest request = co_await playRequestFor(source, channel);
///     if (request.hasStream()) co_await openPlayer(request);
QCoro::Task<> openPlayer(PlayRequest request);
