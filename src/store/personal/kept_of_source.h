#pragma once

#include "store/household.h"

/// What all profiles keep of a source's films, series or channels, by the ids under which it is
/// kept (see `TitleIds`) and with all that is known of each. Making it copies no text; any
/// thread may ask it.
class KeptOfSource {
public:
  KeptOfSource(const Household& home, const Source& source, MediaKind kind);

  /// Each id once. An episode stands for its series.
  QList<MediaItem> titles() const;
  /// The ids of favourites and of what is in groups. What was only watched may be called after that
  /// evening's match.
  QSet<QString> chosenChannels() const;
  /// Those of a series that is kept under these ids. Their names tell season and number, but for
  /// some that were marked as seen long ago.
  QList<MediaItem> episodesOf(const QStringList& seriesIds) const;
  /// The ids of series with an episode that has no name at all, where the series' own is known.
  QStringList withNamelessEpisodes() const;

private:
  KeptOfSource(const QString& sourceId, MediaKind kind) : _sourceId(sourceId), _kind(kind) {}
  void takeArrangements(const Household& home, const Source& source);
  /// Calls `visit(title)` for each, as it was kept.
  void visitAll(const auto& visit) const;

  QString _sourceId;
  MediaKind _kind;
  QList<MediaItem> _ofSettings;
  // Stored texts.
  QStringList _favorites;
  QStringList _recentChannels;
  QStringList _groups;
  QStringList _entries;
  QStringList _marks;
  QStringList _ids; ///< of what has no name with it
  QStringList _downloads;
  QStringList _reminders;
  QStringList _names;
};
