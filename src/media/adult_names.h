#pragma once

#include <QString>

// What is for adults is known by its name alone. Both may be called from any thread.

/// A category, in any of the languages in which television is sold.
bool isAdultCategory(const QString& name);
/// A title that is marked as such. A film may be called "Sex" and be none.
bool nameLooksAdult(const QString& name);
