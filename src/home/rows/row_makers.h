#pragma once

#include "cards/title_card.h"
#include "home/rows/home_actions.h"
#include "home/rows/tile_row.h"
#include "store/personal/list_reminder.h"

/// All that the home's rows are made from.
struct RowSources {
  const HomeContent& content;
  const QList<WatchEntry>& resumable;
  const std::optional<ListReminder::Nudge>& nudge;
  HomeActions& actions;
  bool showsHero;
};

/// What one row holds now. Without cards or tiles it is left out.
struct RowContent {
  QString form; ///< which of `HomeRowView`'s components draws it
  QString title;
  std::vector<TitleCard> cards{};
  TileRow::Entries tiles{};
};

using RowMaker = RowContent (*)(const RowSources&);

struct HomeRowKind {
  const char* id;     ///< stored in the profile's order
  QString (*label)(); ///< in the sheet that arranges the rows
  bool needsBackend;
  RowMaker make; ///< null for "continue", which `HomeRows` fills
};

/// All rows that there are. A new one is a function in row_makers.cpp, and its line in the table
/// there: an order that doesn't know it yet places it after the line above.
const std::vector<HomeRowKind>& homeRowKinds();
/// Null for an id that no row has.
const HomeRowKind* homeRowKind(const QString& id);

/// The reminder of the current profile, unless it was put aside this week.
std::optional<ListReminder::Nudge> dueListNudge();
