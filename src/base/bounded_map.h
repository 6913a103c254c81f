#pragma once

#include "base/waiting.h"

#include <QHash>
#include <list>

/// A map that keeps the order of its keys and drops the oldest beyond its bound. A key that is
/// stored again keeps its place, and reading changes nothing. Without a value it is a bounded set.
template <class Key, class Value = Nothing> class BoundedMap {
public:
  using Entry = std::pair<const Key, Value>;

  explicit BoundedMap(qsizetype most) : _most(most) {}
  Q_DISABLE_COPY_MOVE(BoundedMap)

  /// Null when absent. Valid until the key is dropped.
  const Value* find(const Key& key) const {
    const auto place = _places.constFind(key);
    return place == _places.cend() ? nullptr : &(*place)->second;
  }
  bool contains(const Key& key) const { return _places.contains(key); }
  qsizetype size() const { return _places.size(); }

  void put(const Key& key, Value value = {}) {
    if (const auto place = _places.constFind(key); place != _places.cend()) {
      (*place)->second = std::move(value);
      return;
    }
    _places.insert(key, _entries.emplace(_entries.end(), key, std::move(value)));
    if (size() > _most) remove(Key(_entries.front().first));
  }
  /// Tells whether it was there.
  bool remove(const Key& key) {
    if (!contains(key)) return false;
    _entries.erase(_places.take(key));
    return true;
  }
  void clear() {
    _places.clear();
    _entries.clear();
  }

  /// Oldest first.
  auto begin() const { return _entries.cbegin(); }
  auto end() const { return _entries.cend(); }

private:
  const qsizetype _most;
  std::list<Entry> _entries;
  QHash<Key, typename std::list<Entry>::iterator> _places;
};
