#include "ui/lists/rows_model.h"

namespace {

constexpr int mostSteps = 500;

/// Marks a longest series of places that are in rising order already.
std::vector<bool> longestRise(const std::vector<int>& places, int size) {
  std::vector<int> ends; // the lowest last place of a series of each length
  std::vector<int> before(size, -1);
  for (const int place : places) {
    if (place < 0) continue;
    const auto end = std::ranges::lower_bound(ends, place);
    if (end != ends.begin()) before[place] = *(end - 1);
    if (end == ends.end())
      ends.push_back(place);
    else
      *end = place;
  }
  std::vector<bool> marked(size);
  for (int place = ends.empty() ? -1 : ends.back(); place >= 0; place = before[place])
    marked[place] = true;
  return marked;
}

} // namespace

std::vector<bool> RowsModelBase::plan(std::vector<int>& places, int newSize) const {
  std::vector<bool> rests = longestRise(places, newSize);
  int steps = 0;
  for (int last = -1; const int place : places) {
    const bool moves = place >= 0 && !rests[place];
    steps += moves || (place != last && place != last + 1);
    last = place;
  }
  if (steps <= mostSteps) return rests;

  const int size = int(places.size());
  int held = current(); // or, if that goes, the next one that stays
  while (held >= 0 && held < size && places[held] < 0) ++held;
  for (int row = 0; row < size; ++row)
    if (row != held) places[row] = -1;
  return longestRise(places, newSize);
}
