#pragma once

#include "store/household.h"

/// Work on the personal data of all profiles at once.
namespace Upkeep {

/// Brings favourites and history of older versions into today's form, once per installation.
void migrate(Household& home);

/// Removes all that was kept about a source which is no longer in the list.
void forgetSource(Household& home, const QString& sourceId);

/// Removes what was kept for the profile over all sources: the rest goes with each of them.
void forgetProfile(Household& home, const QString& profileId);

} // namespace Upkeep
