#pragma once

#include <QString>

/// 128 random bits in hexadecimal, for a path that nobody else may guess.
QString randomToken();
