/*
 * Tells described audio tracks from plain ones by flag or title, and finds the counterpart to
 * switch to.
 */
#include "player/tracks/audio_description.h"

#include "base/pattern.h"

#include <algorithm>

bool AudioDescription::isNamedIn(const QString& title) {
  // The short form needs a separator or an end of the title on both sides, so "VF AD" matches and
  // "Canada" does not.
  static const Pattern names(uR"([aáÁ]udio[\s\-]*des[ck]ri|description\s+audio|audiovision)"
                             uR"(|\bvisually[\s\-]+impaired\b)"
                             uR"(|(^|[\s\[\(\|\-_.,])a\.?d\.?($|[\s\]\)\|\-_.,]))",
                             Pattern::IgnoreCase);
  return names.test(title);
}

bool AudioDescription::isDescribed(const EngineTrack& track) {
  return track.visualImpaired || isNamedIn(track.title);
}

std::optional<EngineTrack> AudioDescription::toggleTarget(const QList<EngineTrack>& audio) {
  const auto selected = std::ranges::find_if(audio, &EngineTrack::selected);
  // With nothing selected, a blank track is used; it counts as undescribed, so the target is a
  // described one.
  const EngineTrack current = selected == audio.end() ? EngineTrack() : *selected;

  QList<EngineTrack> others = audio;
  others.removeIf([&](const auto& track) { return isDescribed(track) == isDescribed(current); });
  if (others.isEmpty()) return std::nullopt;
  // Tags are compared exactly; without a match the first track of the other sort is taken.
  const auto same = std::ranges::find(others, current.language, &EngineTrack::language);
  return same == others.end() ? others.first() : *same;
}
