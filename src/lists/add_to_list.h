#pragma once

#include "base/result.h"
#include "store/records.h"
#include "ui/pages/menu.h"

/// Every list with a tick, which OK sets or takes away, and a last row that makes a new list.
QCoro::Task<> showAddToListSheet(MediaItem item);
/// The row of a menu that leads there.
MenuRow addToListRow(const MediaItem& item);

/// The household's list has one in each language until somebody names it.
QString listName(const MediaList& list);
/// Its emoji and its name.
QString listTitle(const MediaList& list);
/// Puts the item on the list or takes it off, and says so when that couldn't be saved.
QCoro::Task<> toggleOnList(QString listId, MediaItem item);
/// Asks for a name and makes the list; none when the user cancels, or has been told of a failure.
QCoro::Task<std::optional<MediaList>> askForNewList();
void tellListUnsaved();
