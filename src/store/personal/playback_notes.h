#pragma once

#include "store/household.h"

/// What one playback has learned for the next.
class PlaybackNotes {
public:
  enum class Track { Audio, Subtitles };
  struct TrackChoice {
    QString language;
    QString label;
    bool operator==(const TrackChoice&) const = default;
  };

  explicit PlaybackNotes(Household& home) : _household(home) {}

  /// Of the current source and profile; the 200 series changed last are kept.
  std::optional<TrackChoice> seriesTrack(const QString& seriesId, Track track) const;
  void rememberSeriesTrack(const QString& seriesId, Track track, const TrackChoice& choice);

  /// Holds for 7 days.
  void noteSlowSource(const QString& sourceId);
  bool slowSourceRecently(const QString& sourceId) const;

  /// Holds for 60 days.
  void noteUhdFailure();
  bool uhdFailedRecently() const;

private:
  QString tracksKey() const;
  bool isYoungerThan(const QString& key, Millis age) const;

  Household& _household;
};
