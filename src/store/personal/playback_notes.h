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

  /// Of the current profile; the 200 series of a source that were changed last are kept.
  std::optional<TrackChoice> seriesTrack(const QString& sourceId, const QString& seriesId,
                                         Track track) const;
  void rememberSeriesTrack(const QString& sourceId, const MediaItem& series, Track track,
                           const TrackChoice& choice);

  /// Holds for 7 days.
  void noteSlowSource(const QString& sourceId);
  bool slowSourceRecently(const QString& sourceId) const;

  /// Holds for 60 days.
  void noteUhdFailure();
  bool uhdFailedRecently() const;

private:
  bool isYoungerThan(const QString& key, Millis age) const;

  Household& _household;
};
