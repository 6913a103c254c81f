#pragma once

#include "base/waiting.h"
#include "metadata/tmdb_records.h"

#include <QMap>

/// A "previously on" for somebody who takes a series up again, written by the backend's chat from
/// the summaries of the episodes before.
namespace SeriesRecap {

using Seasons = QMap<int, QList<TmdbEpisode>>;

/// For the viewer who is about to watch that episode, in the interface's language. None when fewer
/// than two summaries lie before it, or the chat fails; that may take a minute.
QCoro::Task<std::optional<QString>> build(QString seriesName, Seasons seasons, int season,
                                          int episode);
/// One line for each of the last 40 episodes before that one.
QStringList grounding(const Seasons& seasons, int season, int episode);

} // namespace SeriesRecap
