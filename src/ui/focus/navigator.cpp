/*
 * Finds where the focus goes by walking the Qt Quick item tree, turning tiles into rectangles in
 * the window and comparing those. An arrow's search climbs from the focused tile through the
 * containers around it; each wider search leaves out the branch that was searched before, and the
 * first hit ends the climb. A hit may then be exchanged for the entry of a region that the focus
 * crosses into. Scrolling to a tile is a separate pass, from the innermost list outwards. Nothing
 * is stored between calls, so places must be measured again after anything has scrolled.
 */
#include "ui/focus/navigator.h"

#include <QPointer>
#include <algorithm>

#include "ui/focus/focus_region.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/geometry.h"
#include "ui/focus/item_view.h"

namespace {

// How far above and below a tile a sideways step may look: a tile at 100 to 150 reaches from 52 to
// 198.
constexpr qreal sidewaysReach = 48;

bool isVertical(Way way) { return way == Way::Up || way == Way::Down; }

/// Rows and columns place what has just appeared only with the next frame, which a slow machine
/// draws after the key. Inner ones come first: the outer ones go by their sizes. `done` is a branch
/// that has its places.
void placeChildren(QQuickItem* item, const QQuickItem* done) {
  // The class isn't public in Qt Quick, so it is looked up once, by the name of its pointer type.
  static const QMetaObject* const positioner =
      QMetaType::fromName("QQuickBasePositioner*").metaObject();
  if (item == done || !item->isVisible()) return;
  const auto children = item->childItems();
  for (QQuickItem* child : children) placeChildren(child, done);
  if (!children.isEmpty() && item->metaObject()->inherits(positioner)) item->ensurePolished();
}

/// The tiles under an item, with their places. In the lists that it comes across, only the
/// visible part counts.
class Candidates {
public:
  struct Filter {
    const QQuickItem* without = nullptr; ///< a branch that was searched before
    std::optional<Way> way;              ///< leaves out the regions that this arrow can't enter
    bool hiddenParts = false;            ///< also what is scrolled out of sight
  };

  explicit Candidates(QQuickItem* root, Filter filter) : _root(root), _filter(filter) {
    // Must come before `collect`, which reads the places as they stand at that moment.
    placeChildren(root, filter.without);
    collect(root, std::nullopt);
  }

  // Closes the gaps in both lists in step, so that an index still means the same tile in each. The
  // order of those that stay doesn't change.
  void keep(const auto& wanted) {
    size_t kept = 0;
    for (size_t index = 0; index < _tiles.size(); ++index) {
      if (!wanted(_tiles[index], _places[index])) continue;
      _tiles[kept] = _tiles[index];
      _places[kept++] = _places[index];
    }
    _tiles.resize(kept);
    _places.resize(kept);
  }

  /// The living tile that `choose` picks among the places. Asking whether a tile lives is dear,
  /// so only winners are asked.
  FocusTile* pick(const auto& choose) {
    // Each round returns or drops at least the winner, so the loop ends. `choose` never gets an
    // empty list.
    while (!_tiles.empty()) {
      const std::optional<size_t> index = choose(_places);
      if (!index) break;
      auto* winner = _tiles[*index];
      if (Focus::isAlive(winner)) return winner;
      keep([winner](const FocusTile* tile, const QRectF&) { return tile != winner; });
    }
    return nullptr;
  }

  FocusTile* nearest(const QRectF& from, Way way) {
    return pick([&](const auto& places) { return Focus::nearest(places, from, way); });
  }

private:
  void collect(QQuickItem* item, std::optional<QRectF> window) {
    // A hidden or disabled item shuts out its whole branch, whatever its children say of
    // themselves.
    if (item == _filter.without || !item->isVisible() || !item->isEnabled()) return;
    // The descent stops at a tile: tiles nested in it are not found.
    if (auto* tile = qobject_cast<FocusTile*>(item)) return add(tile, window);
    // The root is exempt, because a search that begins inside a region must not be stopped by that
    // region's own rule for entering.
    if (item != _root && _filter.way) {
      const auto* region = qobject_cast<FocusRegion*>(item);
      if (region && !region->isEnteredBy(*_filter.way)) return;
    }
    // Goes before `childItems`, which gives a copy of the children as they are now.
    if (const auto view = ItemView::of(item)) view->layOut();
    const auto children = item->childItems();
    if (children.isEmpty()) return;
    // Nested lists narrow the window further: one from 0 to 400 around another from 300 to 700
    // leaves 300 to 400.
    if (!_filter.hiddenParts && Focus::scrolls(item))
      window = window ? *window & Focus::placeOf(item) : Focus::placeOf(item);
    for (auto* child : children) collect(child, window);
  }

  void add(FocusTile* tile, const std::optional<QRectF>& window) {
    if (!tile->isUsable()) return;
    // A tile cut by the edge counts with what remains: with a window that ends at 400, one from
    // 380 to 460 becomes 380 to 400. One wholly outside becomes empty and is dropped, as is a tile
    // without a size.
    const QRectF place = window ? Focus::placeOf(tile) & *window : Focus::placeOf(tile);
    if (place.isEmpty()) return;
    _tiles.push_back(tile);
    _places.push_back(place);
  }

  const QQuickItem* _root;
  Filter _filter;
  std::vector<FocusTile*> _tiles;
  std::vector<QRectF> _places;
};

// Of equal costs the first wins. `places` must not be empty, or the index would point behind its
// end; `pick` sees to that.
std::optional<size_t> leastOf(const std::vector<QRectF>& places, const auto& cost) {
  return std::ranges::min_element(places, {}, cost) - places.begin();
}

/// Searches the delegate that holds the focus, then its neighbours that way.
FocusTile* nextInView(const ItemView& view, FocusTile* from, const QQuickItem* done, Way way) {
  // A tile of the view that no delegate holds has no row to step from; `next` then goes on outside
  // the view.
  auto* own = view.delegateOf(from);
  if (!own) return nullptr;
  Candidates beside(own, {done, way});
  const QRectF start = Focus::placeOf(from);
  if (auto* tile = beside.nearest(start, way)) return tile;

  auto index = view.indexOf(own);
  // Goes on past rows that can't be built or that hold no tile to go to, until `step` gives no
  // further one.
  while (index && (index = view.step(*index, way))) {
    auto* delegate = view.build(*index);
    if (!delegate) continue;
    // Building may have scrolled the view since `start` was measured, so the search sets out from
    // an edge found with the delegate's present place, not from the tile.
    const QRectF edge = Focus::beforeEdge(Focus::placeOf(delegate), start, way);
    if (auto* tile = Candidates(delegate, {nullptr, way}).nearest(edge, way)) return tile;
  }
  if (Focus::placeOf(from) != start) Focus::reveal(from); // the search scrolled, in vain
  return nullptr;
}

/// Searches the content of a plain flickable, a region or the page.
FocusTile* nextInBox(QQuickItem* box, FocusTile* from, const QQuickItem* done, Way way) {
  Candidates candidates(box, {done, way});
  if (!isVertical(way)) {
    // Sideways leads only to what stands beside the tile, or beside the list that is being left.
    QRectF left = Focus::placeOf(done);
    // `done` is still the tile itself in the first box of the climb, and gets some reach. Later it
    // is a whole container, whose full height is the band already.
    if (done == from) left.adjust(0, -sidewaysReach, 0, sidewaysReach);
    candidates.keep([&](const FocusTile*, const QRectF& place) {
      return place.top() < left.bottom() && place.bottom() > left.top();
    });
  }
  // The band may come from the list, but the search still starts at the tile, so that its height
  // in the list decides between neighbours.
  return candidates.nearest(Focus::placeOf(from), way);
}

QQuickItem* contentOf(const QQuickItem* flickable) {
  return flickable->property("contentItem").value<QQuickItem*>();
}

/// The entry of the outermost region that the focus enters on its way to `tile`, else `tile`.
FocusTile* throughEntry(FocusTile* tile, const QQuickItem* from) {
  FocusTile* chosen = tile;
  // Climbs from the tile, so a later, outer entry replaces an inner one; a region whose entry
  // yields no tile leaves the choice as it was. The walk ends where `from` is inside too, since
  // nothing is entered there. `from` is compared by itself because an item doesn't count as its
  // own ancestor.
  for (auto* outer = tile->parentItem(); outer && outer != from && !outer->isAncestorOf(from);
       outer = outer->parentItem()) {
    const auto* region = qobject_cast<FocusRegion*>(outer);
    if (auto* entry = region && region->entry() ? Focus::entryOf(region->entry()) : nullptr)
      chosen = entry;
  }
  return chosen;
}

/// One axis of a flickable, by the names of its properties.
struct Axis {
  const char *offset, *origin, *extent, *marginBefore, *marginAfter;
  bool vertical;

  // Measured in the coordinates of the content, like `contentY`, so the result doesn't depend on
  // how far this flickable is scrolled. The item needs a parent.
  Focus::Span spanOf(const QQuickItem* item, const QQuickItem* content) const {
    const QRectF place =
        item->parentItem()->mapRectToItem(content, {item->position(), item->size()});
    return vertical ? Focus::Span{place.top(), place.bottom()}
                    : Focus::Span{place.left(), place.right()};
  }

  std::optional<Focus::Viewport> viewportOf(const QQuickItem* flickable) const {
    const auto real = [&](const char* name, qreal otherwise = 0) {
      const QVariant value = flickable->property(name);
      return value.isValid() ? value.toReal() : otherwise;
    };
    // Also the way out for an item without such a property, which reads as 0.
    if (real(extent) <= 0) return std::nullopt;
    Focus::Viewport view;
    view.offset = real(offset);
    view.length = vertical ? flickable->height() : flickable->width();
    // With origin 0, extent 1000, margins 10 and 20 and a height of 400, the offset runs from -10
    // to 620. If the content is shorter than the view, the end comes before the beginning, so
    // check that before clamping.
    view.limits = {real(origin) - real(marginBefore),
                   real(origin) + real(extent) + real(marginAfter) - view.length};
    view.clearBefore = real("clearBefore", view.clearBefore);
    view.clearAfter = real("clearAfter", view.clearAfter);
    return view;
  }
};

constexpr Axis down{"contentY", "originY", "contentHeight", "topMargin", "bottomMargin", true};
constexpr Axis across{"contentX", "originX", "contentWidth", "leftMargin", "rightMargin", false};

const Axis& axisOf(Qt::Orientation axis) { return axis == Qt::Vertical ? down : across; }

void scrollTo(QQuickItem* flickable, const Axis& axis, const QQuickItem* target,
              const QQuickItem* tile, bool snapToTop) {
  const auto view = axis.viewportOf(flickable);
  if (!view) return;
  const auto* content = contentOf(flickable);
  const qreal offset = Focus::offsetRevealing(*view, axis.spanOf(target, content),
                                              axis.spanOf(tile, content), snapToTop);
  // Half a pixel isn't worth a step, but a view in motion is stopped even at the right offset, as
  // it would run on past it.
  if (std::abs(offset - view->offset) <= 0.5 && !flickable->property("moving").toBool()) return;
  // Before the offset is set, since a flick under way would write its own over it.
  QMetaObject::invokeMethod(flickable, "cancelFlick");
  flickable->setProperty(axis.offset, offset);
}

} // namespace

QRectF Focus::placeOf(const QQuickItem* item) {
  const QRectF place(item->position(), item->size());
  return item->parentItem() ? item->parentItem()->mapRectToScene(place) : place;
}

QRectF Focus::visiblePartOf(const QQuickItem* item) {
  QRectF part = placeOf(item);
  // An item that is scrolled out of sight entirely gives an empty rectangle.
  for (const auto* outer = item->parentItem(); outer; outer = outer->parentItem())
    if (scrolls(outer)) part &= placeOf(outer);
  return part;
}

bool Focus::scrolls(const QQuickItem* item) {
  // Every flickable filters the mouse events of its children, and that is cheap to ask.
  return item->filtersChildMouseEvents() && item->inherits("QQuickFlickable");
}

std::optional<Focus::Viewport> Focus::viewportOf(const QQuickItem* list, Qt::Orientation axis) {
  return axisOf(axis).viewportOf(list);
}

// Sets the offset as given: keeping it within the limits of `viewportOf` is up to the caller.
void Focus::scrollTo(QQuickItem* list, Qt::Orientation axis, qreal offset) {
  list->setProperty(axisOf(axis).offset, offset);
}

bool Focus::isAlive(FocusTile* tile) {
  return tile && tile->isUsable() &&
         std::ranges::all_of(ItemView::around(tile), [tile](const ItemView& view) {
           auto* delegate = view.delegateOf(tile);
           return !delegate || view.indexOf(delegate);
         });
}

// Plain items on the way up are skipped without becoming `done`, so the next container still
// searches what lies in them beside the last branch. The climb ends after `root`, or at a region
// that this arrow can't leave; then there is no tile.
FocusTile* Focus::next(QQuickItem* root, FocusTile* from, Way way) {
  const QQuickItem* done = from;
  for (auto* outer = from->parentItem(); outer && done != root; outer = outer->parentItem()) {
    const auto* region = qobject_cast<FocusRegion*>(outer);
    FocusTile* tile = nullptr;
    if (const auto view = ItemView::of(outer)) {
      tile = nextInView(*view, from, done, way);
    } else if (scrolls(outer)) {
      // The search starts at the content, below the flickable, so this flickable doesn't clip it:
      // tiles scrolled out of its sight count. Lists nested in the content still clip theirs.
      tile = nextInBox(contentOf(outer), from, done, way);
    } else if (region || outer == root) {
      tile = nextInBox(outer, from, done, way);
    } else {
      continue;
    }
    if (tile) return throughEntry(tile, from);
    if (region && !region->isLeftBy(way)) break;
    done = outer;
  }
  return nullptr;
}

FocusTile* Focus::closest(QQuickItem* root, const QRectF& place) {
  auto* tile = Candidates(root, {}).pick([&](const auto& places) {
    // Compares centres, and for a tile cut by a list the centre of its visible part.
    return leastOf(places, [&](const QRectF& other) {
      return QLineF(other.center(), place.center()).length();
    });
  });
  return tile ? throughEntry(tile, root) : nullptr;
}

FocusTile* Focus::first(QQuickItem* root, const QString& label) {
  // A label is also looked for among what is scrolled out of sight; without one, the first visible
  // tile is meant.
  Candidates candidates(root, {.hiddenParts = !label.isEmpty()});
  if (!label.isEmpty())
    candidates.keep([&](const FocusTile* tile, const QRectF&) { return tile->isCalled(label); });
  return candidates.pick([](const std::vector<QRectF>& places) {
    // The middle of the topmost tile tells the first line from the rest. If that one spans 100 to
    // 140, a tile that starts at 110 is on its line and wins when it is further left; one that
    // starts at 130 comes after the whole line.
    const qreal line = std::ranges::min(places, {}, &QRectF::top).center().y();
    return leastOf(places, [line](const QRectF& place) {
      return std::tuple(place.top() > line, place.left(), place.top());
    });
  });
}

FocusTile* Focus::entryOf(QQuickItem* item) {
  if (const auto view = ItemView::of(item)) {
    view->layOut();
    // If the current row has no tile to offer, the search falls through to the region's entry and
    // then to the first tile.
    if (auto* tile = view->currentItem() ? first(view->currentItem()) : nullptr) return tile;
  }
  const auto* region = qobject_cast<FocusRegion*>(item);
  if (auto* tile = region && region->entry() ? entryOf(region->entry()) : nullptr) return tile;
  auto* tile = first(item);
  return tile && tile != item ? throughEntry(tile, item) : tile;
}

void Focus::reveal(QQuickItem* tile) {
  const QQuickItem* target = tile;
  const FocusRegion* region = nullptr;
  // Inner lists go first, because scrolling them moves the tile within the content of the outer
  // ones, whose offsets are computed from that.
  for (auto* outer = tile->parentItem(); outer; outer = outer->parentItem()) {
    if (!region) region = qobject_cast<FocusRegion*>(outer);
    if (!scrolls(outer)) continue;
    if (const auto view = ItemView::of(outer)) {
      // The place of a row far outside the view is only a guess until the view has been there.
      auto* delegate = view->delegateOf(tile);
      if (!delegate) continue;
      if (const auto index = view->indexOf(delegate)) view->build(*index);
    }
    scrollTo(outer, across, tile, tile, false);
    // The nearest region is shown as a whole by the first list around it that has a height to
    // scroll, and is then used up. A row that only runs sideways leaves it for the page further
    // out. Without a region, `target` is the list scrolled last, or the tile itself.
    if (down.viewportOf(outer)) {
      scrollTo(outer, down, region ? region : target, tile, region && region->snapsToTop());
      region = nullptr;
    }
    target = outer;
  }
}
