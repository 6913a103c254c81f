#pragma once

#include "media/playback_presence.h"
