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
[[nodiscard]] QList<GenreScore> genreScores();
/// Four at most, the favourite first.
[[nodiscard]] QStringList topGenres();
/// Three at most, the least liked first.
[[nodiscard]] QStringList avoidGenres();
/// Empty when there is none.
[[nodiscard]] QString lastLoved();
[[nodiscard]] QStringList passedTitles();
/// One paragraph for the AI search, always in French; empty when there is nothing to say.
[[nodiscard]] QString summary();
/// How well a title of these genres suits, from 55 to 97; 0 when none of them is liked.
[[nodiscard]] int matchPercent(const QStringList& genres);

} // namespace TasteProfile
