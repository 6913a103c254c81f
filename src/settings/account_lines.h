#pragma once

#include "settings/setting.h"

/// Empty without a backend.
SettingList accountLines();
SettingList backupLines();
