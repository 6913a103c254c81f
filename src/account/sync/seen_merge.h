#pragma once

#include "account/sync/household_copy.h"

/// Titles that the history no longer holds: those that were watched to the end stay known as seen.
void markForgotten(HouseholdCopy& home, const Source& source, const QString& profileId,
                   const QList<WatchEntry>& forgotten);

// These tell whether the cloud lacks some of the outcome.

bool mergeSeenMarks(HouseholdCopy& home, const Source& source, const QString& profileId,
                    const Json& ofCloud);
/// `ofCloud` holds the months of the profile's diary.
bool mergeDiary(HouseholdCopy& home, const QString& profileId, const Json& ofCloud);
