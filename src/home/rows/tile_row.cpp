/*
 * Keeps a row's tiles for the view and their actions by key, so of entries that share a key only
 * the first is shown.
 */
#include "home/rows/tile_row.h"

void TileRow::show(Entries entries) {
  std::vector<HomeTile> tiles;
  _entries.clear();
  for (Entry& entry : entries) {
    if (_entries.contains(entry.tile.key)) continue;
    tiles.push_back(entry.tile);
    _entries.emplace(tiles.back().key, std::move(entry));
  }
  // Equal tiles aren't shown again, though their actions above are always the new ones.
  if (tiles != _tiles.rows()) _tiles.show(std::move(tiles));
}

void TileRow::run(int index, std::function<void()> Entry::* action) const {
  // A copy, since it may change the row.
  if (const auto act = _entries.value(_tiles.at(index).key).*action) act();
}
