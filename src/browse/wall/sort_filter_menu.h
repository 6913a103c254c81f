#pragma once

#include "browse/categories/category_entries.h"
#include "browse/wall/drill.h"
#include "ui/pages/menu.h"

/// Every choice holds at once, and the sheet stays open for the next.
Menu sortFilterMenu(Drill& drill, CategoryEntries& categories);
