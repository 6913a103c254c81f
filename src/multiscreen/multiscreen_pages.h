/*
 * Adds the sheet ChannelPickerSheet to the pages under the name channel_picker.
 */
#pragma once

#include "ui/pages/pages.h"

inline void addMultiscreenPages(Pages& pages) {
  pages.add("channel_picker", "Tavlo.Multiscreen", "ChannelPickerSheet");
}
