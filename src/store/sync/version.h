#pragma once

#include <QtGlobal>
#include <algorithm>
#include <functional>

/// What a device knows of something that every device may change, and since when. Their clocks may
/// be hours apart, so a change is stamped later than what it changes, and two changes that didn't
/// know of each other may have the same time.
template <class Content> struct Version {
  Content content;
  qint64 time = 0; ///< in ms since 1970
};

/// The later one, which is the same wherever the two meet. At equal times that of the higher rank
/// wins and becomes later than both: older versions of the program would keep their own until then.
template <class Content, class Rank = std::identity>
Version<Content> laterOf(const Version<Content>& one, const Version<Content>& other,
                         Rank rank = {}) {
  if (one.time != other.time) return one.time > other.time ? one : other;
  if (rank(one.content) == rank(other.content)) return one;
  return {
      std::max(one.content, other.content,
               [&](const Content& left, const Content& right) { return rank(left) < rank(right); }),
      one.time + 1};
}
