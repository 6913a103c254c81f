#pragma once

/// The ids by which a panel's customers know its items. New ones come over night: every item has
/// another id then, and most of the old ones mean another item.
class PanelIds {
public:
  PanelIds(bool areNew = false) : _areNew(areNew) {}

  /// The customers' id for what has that one in the household.
  int of(int id) const {
    if (!_areNew || isUnlisted(id)) return id;
    // In the first season 11 and 12 become 12 and 13. The others go with their series.
    if (id > firstEpisode) return id % 1000 < 200 ? id + 1 : of(id / 1000) * 1000 + id % 1000;
    return (id ^ swapped) + moved;
  }
  /// The other way round.
  int inHousehold(int id) const {
    if (!_areNew || isUnlisted(id)) return id;
    if (id > firstEpisode)
      return id % 1000 < 200 ? id - 1 : inHousehold(id / 1000) * 1000 + id % 1000;
    return (id - moved) ^ swapped;
  }

private:
  static constexpr int firstEpisode = 100'000'000;
  // Neighbours change places and all move on: so there are ids that go round in a circle, and some
  // that are gone.
  static constexpr int swapped = 20;
  static constexpr int moved = 7;

  /// For the few channels that no list names.
  static bool isUnlisted(int id) { return id < 100; }

  bool _areNew;
};
