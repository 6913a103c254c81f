#pragma once

#include "base/waiting.h"
#include "store/records.h"

// The conversations about personal lists. They belong to no screen, and tell their own failures.

/// Offers to rename it, to change its emoji and, unless it is the household's, to delete it.
QCoro::Task<> showListMenu(MediaList list);
/// Has an export chosen and imports it with its progress on the screen, then tells what was and
/// wasn't found.
QCoro::Task<> importListFile();
