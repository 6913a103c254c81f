#pragma once

#include "base/waiting.h"

/// Gives every profile's favourites, listed titles and stars the names that their cards have today.
/// Kept as other rules once read them, "D+ Paper Lanterns" or "Marshals", they would find no
/// artwork and no page. `sourceId` tells whose catalog to look into.
QCoro::Task<> renewKeptNames(QString sourceId);
