/*
 * Draws a placeholder in the card colour with a band of light that crosses the whole window.
 * Shimmering skeletons share one endless animation and place the band in window coordinates, so it
 * passes over them as one. `followSweep` joins or leaves the animation as window, visibility or
 * effects change, and each new value asks for a repaint.
 */
#include "ui/shapes/skeleton.h"

#include "ui/theme/palette.h"
#include "ui/theme/perf.h"

#include <QPainter>
#include <QQuickWindow>
#include <QVariantAnimation>

namespace {

/// The band's width as a share of the window's.
constexpr qreal bandShare = 0.4;

/// Gives the band's left edge, in shares of the window's width.
std::shared_ptr<QVariantAnimation> sharedSweep() {
  // Only the skeletons own the animation, so it ends when the last one lets go.
  static std::weak_ptr<QVariantAnimation> running;
  auto sweep = running.lock();
  if (!sweep) {
    running = sweep = std::make_shared<QVariantAnimation>();
    // The band starts just outside the left edge and ends just past the right one, so its jump
    // back isn't seen.
    sweep->setStartValue(-bandShare);
    sweep->setEndValue(1.0);
    sweep->setDuration(1400);
    sweep->setLoopCount(-1);
    sweep->start();
  }
  return sweep;
}

} // namespace

Skeleton::Skeleton(QQuickItem* parent) : ShadedItem(parent) {
  refreshOnChanges();
  setProperty("radius", 8);
  connect(&C::get(), &C::changed, this, &QQuickItem::update);
  connect(&Perf::get(), &Perf::changed, this, [this] { followSweep(window()); });
}

void Skeleton::itemChange(ItemChange change, const ItemChangeData& data) {
  ShadedItem::itemChange(change, data);
  if (change == ItemSceneChange) followSweep(data.window);
  if (change == ItemVisibleHasChanged) followSweep(window());
}

void Skeleton::followSweep(const QQuickWindow* shownIn) {
  const bool shimmers = shownIn && isVisible() && !Perf::reduced() &&
                        QQuickWindow::graphicsApi() != QSGRendererInterface::Software;
  if (shimmers == bool(_sweep)) return;
  if (shimmers) {
    _sweep = sharedSweep();
    connect(_sweep.get(), &QVariantAnimation::valueChanged, this, &QQuickItem::update);
  } else {
    std::exchange(_sweep, nullptr)->disconnect(this);
  }
  update();
}

Shading Skeleton::shading() const {
  const auto plain = Shading::premultiplied(C::card());
  const auto lit = _sweep ? Shading::premultiplied(C::over(C::ink(0.055), C::card())) : plain;
  const auto across = window()->width();
  // In a window 1000 wide, a value of 0.2 puts the left edge at 200; for a box centred at 300 the
  // gradient then starts at -100 and runs 400 to the right.
  const auto left = _sweep ? _sweep->currentValue().toReal() * across : 0;
  // The layout is that of `Shade::shading`: start and way, a reach of 0, eight stops, eight
  // colours.
  return {Shading::Shade,
          {Shading::vector(left - mapToScene(box().center()).x(), 0, bandShare * across, 0),
           {},
           Shading::vector(0, 0.5, 1, 1),
           Shading::vector(1, 1, 1, 1),
           plain,
           lit,
           plain,
           plain,
           plain,
           plain,
           plain,
           plain}};
}

void Skeleton::paintInSoftware(QPainter& painter) const {
  fillRounded(painter, box(), radius(), C::card());
}
