#pragma once

#include "store/preferences.h"

/// The key under which the text of `key` is kept when it can't be read.
QString unreadableKey(const QString& key);

/// Tells the diagnostics, without the ids in the key.
void reportUnreadable(const QString& key);

/// The JSON under `key` when it is of that type, else an empty value of it. A text that is anything
/// else is copied aside and reported, once, so that the next write doesn't lose it.
Json readOrKeepAside(Preferences& prefs, const QString& key, Json::value_t type);
