#pragma once

#include "catalog/catalog_values.h"
#include "curation/collections.h"
#include "curation/launch_something.h"

/// The week's top ten and the hidden gems, each with its reason.
QList<LaunchSomething::Candidate> launchCandidatesOf(const Cards& topTen,
                                                     const QList<AvailableTitle>& gems);

/// Picks among those two for whoever is watching, and offers the picks.
QCoro::Task<> offerSurprise();
