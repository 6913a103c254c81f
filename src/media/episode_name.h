#pragma once

#include <QString>

/// "Secrets", of an episode that its provider calls "FR - Dark (2017) - S01E03 - Secrets". Empty
/// for a name that says nothing but the series and numbers, or is only the episode's own `number`.
QString episodeName(const QString& title, const QString& series, int number);
