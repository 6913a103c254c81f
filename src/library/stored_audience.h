#pragma once

#include "base/waiting.h"
#include "store/audience.h"

/// Whoever is watching, in that source, knowing the categories of its stored films and series: a
/// child's own things are judged by those too.
QCoro::Task<Audience> storedAudienceIn(QString sourceId);
