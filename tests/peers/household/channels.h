#pragma once

#include "peers/household/household.h"

/// Channels are numbered from here on, in the order of their list.
inline constexpr int firstChannelId = 1001;

/// Fills in the channels and their categories.
void inventChannels(DemoHousehold& household, int atLeast);
