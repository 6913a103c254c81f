#pragma once

#include <QString>

// What is for adults is known by its name alone. All may be called from any thread.

/// A category, in any of the languages in which television is sold.
bool isAdultCategory(const QString& name);
/// The same, and what merely isn't for children: "Мультфильмы для взрослых".
bool isForGrownUps(const QString& category);
/// A category of cartoons or other animation.
bool isAnimation(const QString& category);

/// A title that is marked as such. A film may be called "Sex" and be none.
bool nameLooksAdult(const QString& name);
/// A title or a search that no child is answered.
bool hasAdultWords(const QString& text);
