#pragma once

#include "store/preferences.h"
#include "store/records.h"
#include "store/source.h"

/// The favourites and history of any profile in any source, for work on those who aren't watching.
/// It tells nobody of a change, and leaves tombstones alone.
class PersonalShelf {
public:
  PersonalShelf(Preferences& prefs, Source source, QString profileId)
      : _prefs(prefs), _source(std::move(source)), _profileId(std::move(profileId)) {}

  // Under the ids by which they are kept.
  QList<MediaItem> favorites() const;
  QList<WatchEntry> history() const;

  // These add the titles that aren't there yet, and give their number. What can't be read stays:
  // then there is none.

  std::optional<int> addFavorites(const QList<MediaItem>& items);
  std::optional<int> addHistory(const QList<WatchEntry>& entries);

private:
  /// As they are stored: see `TitleIds`.
  template <class Title> QList<Title> underKeptIds(QList<Title> titles);
  /// None when something is stored that is no list.
  std::optional<Json> read(QLatin1StringView subject) const;
  void write(QLatin1StringView subject, const Json& list);

  Preferences& _prefs;
  Source _source;
  QString _profileId;
};
