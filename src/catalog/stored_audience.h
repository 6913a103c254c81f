#pragma once

#include "base/waiting.h"
#include "store/audience.h"

/// Whoever is watching, in that source, knowing the categories of its stored films and series: a
/// child's own things are judged by those too.
QCoro::Task<Audience> storedAudienceIn(QString sourceId);

/// What the viewer may see of the source's history. Its entries don't tell their categories, so for
/// a child the stored films and series do.
QCoro::Task<QList<WatchEntry>> permittedHistory(QString sourceId, QList<WatchEntry> entries);
