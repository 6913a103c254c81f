#pragma once

#include "store/source.h"

/// What opens a source to whoever reads it: the login, and the parts of a playlist's link.
QStringList secretsOf(const Source& source);
