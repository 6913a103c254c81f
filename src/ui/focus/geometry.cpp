/*
 * Finds the place an arrow leads to and the offset that scrolls a stretch into view, from plain
 * numbers. The search turns the rectangles until the arrow points down, so one set of rules serves
 * four directions, then weighs places in the beam against those beside it. Scrolling compares the
 * offsets that put a stretch at the start or at the end of the view, and clamps the result.
 */
#include "ui/focus/geometry.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace {

constexpr qreal slack = 1;

/// The rectangle as it lies when the page is turned so that `way` points down.
QRectF turned(const QRectF& place, Way way) {
  switch (way) {
  case Way::Down: return place;
  // Mirrored: a place from 100 to 150 now runs from -150 to -100, so what lay higher comes later.
  case Way::Up: return {place.x(), -place.bottom(), place.width(), place.height()};
  case Way::Right: return {place.y(), place.x(), place.height(), place.width()};
  case Way::Left: return {place.y(), -place.right(), place.height(), place.width()};
  }
  return place;
}

/// The width that two turned rectangles share; negative: the gap between them.
qreal overlap(const QRectF& a, const QRectF& b) {
  return std::min(a.right(), b.right()) - std::max(a.left(), b.left());
}

struct Ahead {
  size_t index;
  QRectF place;
};

/// Of the nearest line in the beam, the one that is most in it; among equals the first to read.
Ahead bestInBeam(std::vector<Ahead> beam, const QRectF& from) {
  const auto top = [](const Ahead& one) { return one.place.top(); };
  // The beam must not be empty. The line is everything that starts no lower than the middle of the
  // topmost place.
  const qreal line = std::ranges::min(beam, {}, top).place.center().y();
  std::erase_if(beam, [&](const Ahead& one) { return one.place.top() > line; });
  return std::ranges::min(beam, {}, [&](const Ahead& one) {
    // The share is capped at 0.6 and rounded to twentieths, so 0.7 and 1.0 both give 12 and the
    // leftmost wins, while 0.5 gives 10 and loses.
    const qreal share = overlap(one.place, from) / std::min(one.place.width(), from.width());
    return std::pair(-std::lround(std::min(share, 0.6) * 20), one.place.left());
  });
}

} // namespace

std::optional<size_t> Focus::nearest(std::span<const QRectF> places, const QRectF& from, Way way) {
  const QRectF start = turned(from, way);
  std::vector<Ahead> beam;
  std::vector<Ahead> beside;
  for (size_t index = 0; index < places.size(); ++index) {
    const QRectF place = turned(places[index], way);
    if (overlap(place, start) > slack) {
      // A place may overlap the start a little, but one that encloses it is not ahead.
      if (place.top() > start.center().y() && place.bottom() > start.bottom())
        beam.push_back({index, place});
    } else if (place.top() >= start.bottom() - slack) {
      beside.push_back({index, place});
    }
  }

  const bool vertical = way == Way::Up || way == Way::Down;
  if (!beam.empty()) {
    const Ahead best = bestInBeam(std::move(beam), start);
    // If the best in the beam starts at 300, a place beside it from 100 to 200 stays and wins when
    // moving up or down.
    std::erase_if(beside, [&](const Ahead& one) {
      return !vertical || one.place.bottom() > best.place.top() + slack;
    });
    if (beside.empty()) return best.index;
  }
  if (beside.empty()) return std::nullopt;
  // Pages are laid out in lines: a step in height costs more than one to the side.
  const auto cost = [&](const Ahead& one) {
    // Take one place 10 ahead and 200 aside, another 30 ahead and 20 aside. Vertically they cost
    // 360 and 500, horizontally 410 and 70.
    const qreal forward = one.place.top() - start.bottom();
    const qreal sideways = -overlap(one.place, start);
    return vertical ? 16 * forward + sideways : forward + 2 * sideways;
  };
  return std::ranges::min(beside, {}, cost).index;
}

QRectF Focus::beforeEdge(const QRectF& box, QRectF from, Way way) {
  switch (way) {
  case Way::Down: from.moveBottom(box.top()); break;
  case Way::Up: from.moveTop(box.bottom()); break;
  case Way::Right: from.moveRight(box.left()); break;
  case Way::Left: from.moveLeft(box.right()); break;
  }
  return from;
}

qreal Focus::offsetRevealing(const Viewport& view, Span target, Span tile, bool snapToTop) {
  constexpr qreal nearTop = 100;
  const auto atStart = [&](Span span) { return span.begin - view.clearBefore; };
  const auto atEnd = [&](Span span) { return span.end + view.clearAfter - view.length; };
  const qreal least = view.limits.begin;
  const bool seenFromTop = atEnd(tile) <= least;

  qreal offset = view.offset;
  if (snapToTop) {
    // The minimum is taken last, so a tile too long for the view shows its beginning.
    offset = seenFromTop ? least : std::min(std::max(offset, atEnd(tile)), atStart(tile));
  } else if (atStart(target) < atEnd(target) || atStart(target) < offset) {
    // The target's start is preferred unless that would cut off the end of a tile that fits.
    const bool cutsTile = atEnd(tile) <= atStart(tile) && atEnd(tile) > atStart(target);
    offset = cutsTile ? atEnd(tile) : atStart(target);
  } else {
    offset = std::max(offset, atEnd(target));
  }
  if (seenFromTop && atStart(target) - least <= nearTop && offset <= atStart(target))
    offset = least;
  // std::clamp needs ordered bounds, and the limits may end before they begin.
  return std::clamp(offset, least, std::max(least, view.limits.end));
}
