#pragma once

#include "account/sync/household_copy.h"
#include "media/kept_title.h"

/// The local items, then those that only the cloud has; none when that changes nothing.
std::optional<QList<MediaItem>> mergedItems(const QList<MediaItem>& local,
                                            const QList<MediaItem>& ofCloud,
                                            const std::function<bool(const MediaItem&)>& isDeleted,
                                            KeptTitles::Origin origin);

// Lists that can't be read stay as they are. `formerMarks` are those they were stored with.

void mergeListsOf(HouseholdCopy& home, const CredentialMarks& formerMarks, const QString& profileId,
                  const Json& ofCloud);
void mergeSharedList(HouseholdCopy& home, const CredentialMarks& formerMarks, const Json& ofCloud);
