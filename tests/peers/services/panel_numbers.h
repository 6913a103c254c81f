#pragma once

/// What a panel's customers have to call its items. New numbers come over night: every item has
/// another one then, and most of the old ones mean another item.
class PanelNumbers {
public:
  PanelNumbers(bool areNew = false) : _areNew(areNew) {}

  /// The number of what has that id in the household.
  int of(int id) const {
    if (!_areNew || isUnlisted(id)) return id;
    // In the first season 11 and 12 become 12 and 13. The others go with their series.
    if (id > firstEpisode) return id % 1000 < 200 ? id + 1 : of(id / 1000) * 1000 + id % 1000;
    return (id ^ swapped) + moved;
  }
  int idOf(int number) const {
    if (!_areNew || isUnlisted(number)) return number;
    if (number > firstEpisode)
      return number % 1000 < 200 ? number - 1 : idOf(number / 1000) * 1000 + number % 1000;
    return (number - moved) ^ swapped;
  }

private:
  static constexpr int firstEpisode = 100'000'000;
  // Neighbours change places and all move on: so there are numbers that go round in a circle, and
  // some that are gone.
  static constexpr int swapped = 20;
  static constexpr int moved = 7;

  /// For the few channels that no list names.
  static bool isUnlisted(int id) { return id < 100; }

  bool _areNew;
};
