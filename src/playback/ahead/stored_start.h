#pragma once

#include "playback/play_request.h"

/// How many bytes the relay holds of the request's title, from where it is to start.
qint64 storedStartBytes(const PlayRequest& request);
