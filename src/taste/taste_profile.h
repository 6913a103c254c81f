#pragma once

#include <QList>
#include <QStringList>

/// What the current profile likes, learned from its choices. It lies in the preferences and is read
/// from there each time, so it follows a change of profile or an imported backup by itself. It is
/// not part of the cloud copy. Titles are cleaned ones. Interface thread only.
namespace TasteProfile {

struct GenreScore {
  QString genre;
  qint64 score = 0;
};

/// The latest 15 of either sort are kept; a title is never both.
void recordTitle(const QString& title, bool loved);
void recordGenres(const QStringList& genres, int weight = 1);
void reset();

/// In the order in which they were first scored.
QList<GenreScore> genreScores();
/// Four at most, the favourite first.
QStringList topGenres();
/// Three at most, the least liked first.
QStringList avoidGenres();
/// Empty when there is none.
QString lastLoved();
QStringList passedTitles();
/// One paragraph for the AI search, always in French; empty when there is nothing to say.
QString summary();
/// How well a title of these genres suits, from 55 to 97; 0 when none of them is liked.
int matchPercent(const QStringList& genres);

} // namespace TasteProfile
