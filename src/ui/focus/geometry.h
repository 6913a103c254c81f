#pragma once

#include <QRectF>
#include <optional>
#include <span>

#include "ui/focus/remote_keys.h"

/// The arithmetic of the focus. It knows rectangles and no items.
namespace Focus {

/// Which of `places` an arrow leads to from `from`.
///
/// What lies straight ahead, in the beam, comes first. A place beside the beam counts only if it
/// lies wholly ahead; upwards and downwards it wins if the beam would jump over its whole line.
std::optional<size_t> nearest(std::span<const QRectF> places, const QRectF& from, Way way);

/// `from`, moved to just before the edge at which it enters `box`. So a column is kept.
QRectF beforeEdge(const QRectF& box, QRectF from, Way way);

/// A stretch along the axis of a list, in the coordinates of its content.
struct Span {
  qreal begin = 0;
  qreal end = 0;
};

/// A list along one axis.
struct Viewport {
  qreal offset = 0;
  qreal length = 0;
  Span limits; ///< the least and the greatest offset
  qreal clearBefore = 12;
  qreal clearAfter = 12;
};

/// The offset that shows `target` (a row, a region), or at least the `tile` in it.
qreal offsetRevealing(const Viewport& view, Span target, Span tile, bool snapToTop);

} // namespace Focus
