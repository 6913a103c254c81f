#pragma once

#include "base/json.h"

class Settings;

/// The settings that travel, as the cloud copy holds them.
Json syncedValuesOf(const Settings& settings);

/// The cloud's values win, except where this device has a change that it hasn't pushed.
void mergeSettings(Settings& settings, const Json& ofCloud);

/// The same for a device that is new to the household: what it had set for itself is no change of
/// the household's, and stays only where that has decided nothing.
void joinSettings(Settings& settings, const Json& ofCloud);
