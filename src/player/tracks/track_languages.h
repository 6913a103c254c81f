#pragma once

// Providers tag their tracks carelessly: codes of two or three letters, no code at all, or the
// language only in the title ("VFF", "TrueFrench").

#include "playback/engine/engine_types.h"

/// The two-letter code of a language tag such as "fre" or "fr-CA"; empty for "und".
QString langCode(const QString& language);

/// The id of the first track in the `wanted` language, by its tag or else by a word of its title.
std::optional<QString> pickLanguage(const QList<EngineTrack>& tracks, const QString& wanted);

/// The id of the track that comes closest to one chosen in another episode.
std::optional<QString> pickTrack(const QList<EngineTrack>& tracks, const QString& language,
                                 const QString& title);

/// "French · VFF · 5.1", with no part said twice.
QString playbackTrackLabel(const EngineTrack& track);
