#pragma once

#include "base/waiting.h"
#include "store/profile.h"

/// Lets a parent open and close the current source's categories for one child.
/// Adult categories are not offered.
QCoro::Task<> chooseKidsCategories(Profile child);
