#pragma once

#include "base/waiting.h"

/// Gives every profile's favourites and listed titles the names that their cards have today. Kept
/// as other rules once read them, "SUBS Paper Lanterns" or "Marshals", they would find no artwork.
QCoro::Task<> renewKeptNames(QString sourceId);
