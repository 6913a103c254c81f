#pragma once

#include "store/personal/custom_lists.h"
#include "store/personal/favorites.h"
#include "store/personal/watch_history.h"

/// Finds the film or series that was saved longest ago, a week at least, and never begun.
class ListReminder {
public:
  struct Nudge {
    int ageInDays = 0;
    MediaItem item;
  };

  ListReminder(Household& home, const Favorites& favorites, const CustomLists& lists,
               const WatchHistory& history)
      : _household(home), _favorites(favorites), _lists(lists), _history(history) {}

  /// A title of which nobody knows when it was saved counts from the first call that meets it.
  std::optional<Nudge> find();

private:
  struct Saved {
    MediaItem item;
    QString tombKey;
  };
  QList<Saved> candidates(const Source& source) const;
  /// On any source, which may number its titles as another one does.
  QList<MediaItem> begunTitles() const;
  bool hasSeen(const MediaItem& item) const;

  Household& _household;
  const Favorites& _favorites;
  const CustomLists& _lists;
  const WatchHistory& _history;
};
