#pragma once

#include "store/records.h"

/// The entry as the item that is played: a film, or an episode.
MediaItem itemOf(const WatchEntry& entry);
/// The title that it belongs to, and that has a page: for an episode, its series.
MediaItem titleOf(const WatchEntry& entry);

/// "Dune", "Dark — S1 E3 · Secrets": without the tags that the provider's title has.
QString titleText(const WatchEntry& entry);
/// Rounded up; 0 unless the entry was begun, has a length and isn't finished.
int minutesLeft(const WatchEntry& entry);
/// "S2 E5"; empty for what is no episode.
QString episodeLabel(const WatchEntry& entry);

/// What a title's tile is known by in its row: the same over a night with new ids, so that the
/// focus stays where it is.
QString tileKey(const QString& sourceId, MediaKind kind, const QString& id);

/// An entry of the history as a `ContinueCard` shows it.
struct ContinueEntry {
  Q_GADGET
  /// All of it, for a delegate: `ContinueCard { required card }`.
  Q_PROPERTY(ContinueEntry card READ self)
  Q_PROPERTY(MediaItem item MEMBER item)
  Q_PROPERTY(QString title READ title)
  Q_PROPERTY(QString line READ line)
  Q_PROPERTY(double progress READ progress)
  Q_PROPERTY(QString sourceLabel MEMBER sourceLabel)
  Q_PROPERTY(bool newEpisode MEMBER newEpisode)

public:
  QString key;
  WatchEntry entry;
  MediaItem item;      ///< its `titleOf`
  QString sourceLabel; ///< the name of its source, when that isn't the current one
  bool newEpisode = false;

  /// One for all episodes of a series, so that its card stays when the next takes its place.
  static QString keyOf(const WatchEntry& entry);
  /// Of several entries with one key, the first gets it and the others their own.
  static std::vector<ContinueEntry> of(const QList<WatchEntry>& entries);

  ContinueEntry self() const { return *this; }
  QString title() const;
  /// "S2 · E4 · 24 min left", "Watched"
  QString line() const;
  /// A title that is only offered still shows a sliver.
  double progress() const { return std::clamp(entry.progress(), 0.02, 1.0); }

  bool operator==(const ContinueEntry&) const = default;
};
