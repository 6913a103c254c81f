#pragma once

#include "account/sync/household_copy.h"

/// What a push sends. Addresses are whole in it, for other devices have other marks. Any thread.
Json cloudDocumentOf(const HouseholdCopy& home, Json settings);
