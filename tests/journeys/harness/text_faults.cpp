/*
 * Walks the items of a window and reports texts that can't be read whole or that lie badly.
 * `visit` goes down the tree with a `Sight` that each level narrows for its own children, and
 * `look` judges every text it reaches and keeps its place in `_drawn` for comparison with later
 * ones. All of it runs in the constructor, so `faults` is complete once the object exists.
 */
#include "journeys/harness/text_faults.h"

#include "ui/focus/focus_tile.h"
#include "ui/focus/navigator.h"
#include "ui/pages/page.h"

#include <QQuickWindow>

namespace {

constexpr double slack = 3; // a ring, a rounded pixel
constexpr double frame = 4; // the very visible one, drawn inside the tile

struct Sight {
  QRectF clip;
  double opacity = 1;
  bool scrolls = false;
};

struct DrawnText {
  QString text;
  QRectF place;
};

/// Where the letters are: an item is often wider than its text.
QRectF lettersOf(const QQuickItem* item) {
  const auto number = [item](const char* name) { return item->property(name).toReal(); };
  QRectF letters(number("leftPadding"), number("topPadding"), number("contentWidth"),
                 number("contentHeight"));
  // In an item 200 wide with letters 80 wide, right alignment with a padding of 10 puts them at
  // 110 to 190, and centring at 60 to 140. Left needs no case.
  const int alignment = item->property("effectiveHorizontalAlignment").toInt();
  if (alignment == Qt::AlignRight) letters.moveRight(item->width() - number("rightPadding"));
  if (alignment == Qt::AlignHCenter) letters.moveLeft((item->width() - letters.width()) / 2);
  return item->mapRectToScene(letters);
}

class Inspection {
public:
  explicit Inspection(QQuickWindow* window) {
    visit(window->contentItem(), {.clip = {QPointF(), window->size()}});
  }

  QStringList faults;

private:
  void visit(QQuickItem* item, Sight sight) {
    const auto* page = qobject_cast<Page*>(item);
    sight.opacity *= item->opacity();
    // Opacities multiply: 0.5 within 0.5 within 0.3 is 0.075, which counts as invisible. Returning
    // here leaves out the children too.
    if (!item->isVisible() || sight.opacity < 0.1 ||
        (page && (!page->isOpen() || page->isCovered())))
      return;
    if (item->clip()) sight.clip &= item->mapRectToScene(item->boundingRect());
    sight.scrolls = sight.scrolls || Focus::scrolls(item);
    if (item->inherits("QQuickText")) return look(item, sight);
    for (auto* child : item->childItems()) visit(child, sight);
  }

  void look(QQuickItem* item, const Sight& sight) {
    const QString text = item->property("text").toString();
    // A text wholly outside the clip is simply not on the screen, and no fault.
    const QRectF letters = lettersOf(item), seen = letters & sight.clip;
    if (text.isEmpty() || seen.isEmpty()) return;
    if (item->property("truncated").toBool()) tell("cut", text);
    if (!sight.scrolls && !sight.clip.adjusted(-slack, -slack, slack, slack).contains(letters))
      tell("outside", text);
    const auto* tile = FocusTile::around(item);
    const QRectF ground = tile ? tile->mapRectToScene(tile->boundingRect()) : letters;
    // Without a tile the ground is the letters themselves, so this can't fail. In a tile from 100
    // to 300, letters may reach 97 to 303 here, but must keep within 104 to 296 to stay clear of
    // the frame.
    if (!ground.adjusted(-slack, -slack, slack, slack).contains(letters))
      tell("leaves its tile", text);
    else if (tile && tile->isEnabled() && !tile->property("ownFrame").toBool() &&
             (letters.left() < ground.left() + frame || letters.right() > ground.right() - frame))
      tell("lies under the frame of its tile", text);

    // Lines stand closer than the boxes of their letters.
    const double air = letters.height() * 0.15;
    // Letters from 100 to 140 count as 106 to 134, so a line that begins at 130 doesn't overlap
    // them.
    const QRectF place = seen.adjusted(1, air, -1, -air);
    for (const DrawnText& other : _drawn)
      if (other.place.intersects(place)) tell("overlaps \"" + other.text + "\"", text);
    _drawn.push_back({text, place});
  }

  void tell(const QString& fault, const QString& text) {
    faults << u"%1: \"%2\""_qs.arg(fault, text);
  }

  std::vector<DrawnText> _drawn;
};

} // namespace

QStringList textFaults(QQuickWindow* window) { return Inspection(window).faults; }
