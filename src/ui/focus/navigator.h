#pragma once

#include <QRectF>
#include <QString>
#include <optional>

#include "ui/focus/geometry.h"
#include "ui/focus/remote_keys.h"

class FocusTile;
class QQuickItem;

/// Finds tiles and scrolls them into view. It keeps nothing: the item tree is the list of tiles.
namespace Focus {

/// Where an item lies in the window, its own scale left aside.
QRectF placeOf(const QQuickItem* item);

/// The part of `item` that the lists around it let be seen, in the window.
QRectF visiblePartOf(const QQuickItem* item);

/// Whether the item is a `Flickable`, a list or a grid.
bool scrolls(const QQuickItem* item);

/// Where a list stands along one axis; none if it has nothing to scroll that way.
std::optional<Viewport> viewportOf(const QQuickItem* list, Qt::Orientation axis);
void scrollTo(QQuickItem* list, Qt::Orientation axis, qreal offset);

/// Whether the tile can have the focus: usable, and not in a delegate that waits to be reused.
bool isAlive(FocusTile* tile);

/// The tile that an arrow leads to from `from`, within `root`. The search goes from inside to
/// outside, and builds the delegates that it needs.
FocusTile* next(QQuickItem* root, FocusTile* from, Way way);

/// The tile in `root` that lies closest to `place`.
FocusTile* closest(QQuickItem* root, const QRectF& place);

/// The first tile in `root` in reading order; with a label, the first that is called so.
/// `root` may be the tile itself.
FocusTile* first(QQuickItem* root, const QString& label = {});

/// Who takes the focus for `item`: in a list the current row, else the first tile.
FocusTile* entryOf(QQuickItem* item);

/// Scrolls every list around the tile so that it stands clear of the edges. A list can ask for
/// more room than 12 pixels through its properties `clearBefore` and `clearAfter`.
void reveal(QQuickItem* tile);

} // namespace Focus
