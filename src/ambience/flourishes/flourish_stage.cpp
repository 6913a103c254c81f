/*
 * Covers the window with a growing disc or a thickening veil, runs an action behind it, then
 * clears the view. The free functions hand the work to the registered stage, whose play() animates
 * growth and opacity one after the other through tween(), while QML reads the result.
 */
#include "ambience/flourishes/flourish_stage.h"

#include "ambience/flourishes.h"
#include "ui/pages/pages.h"
#include "ui/theme/fx.h"
#include "ui/theme/palette.h"
#include "ui/theme/perf.h"

#include <QQuickWindow>
#include <QVariantAnimation>

namespace {

// Turns null by itself when the stage is destroyed. A newer stage takes the place of an older one.
QPointer<FlourishStage> theStage;

void playOrAct(FlourishStage::Cover cover, const QColor& color, std::function<void()> action) {
  if (theStage)
    detach(theStage->play(cover, color, std::move(action)));
  else
    action();
}

} // namespace

void ColorBloom::run(const QColor& color, std::function<void()> action) {
  playOrAct(FlourishStage::Cover::Disc, color, std::move(action));
}

void ColorBloom::fadeThrough(std::function<void()> action) {
  playOrAct(FlourishStage::Cover::Veil, C::bg(), std::move(action));
}

void showCheckToast(const QString& text) {
  if (!theStage) return;
  Fx::success();
  emit theStage->confirmed(text);
}

FlourishStage::FlourishStage(QQuickItem* parent) : QQuickItem(parent) { theStage = this; }

QCoro::Task<> FlourishStage::play(Cover cover, QColor color, std::function<void()> action) {
  // A call that comes while the cover still grows ends here, and its action is dropped, not
  // queued.
  if (std::exchange(_isBusy, true)) co_return;
  Fx::confirm();
  // Stage and page can both go during a wait, so each is checked before it is used again.
  const QPointer self(this);
  const QPointer caller(Pages::get().top());
  const QQuickItem* focused = window()->activeFocusItem();
  _origin = focused ? mapRectFromItem(focused, focused->boundingRect())
                    : QRectF(boundingRect().center(), QSizeF(0, 0));
  _color = color;
  // A disc starts small and opaque, a veil full-sized and clear, so each has just one value to
  // animate.
  _growth = cover == Cover::Disc ? 0 : 1;
  _opacity = 1 - _growth;

  if (cover == Cover::Disc)
    co_await tween(_growth, 1, Motion::guide(260), QEasingCurve::OutCubic);
  else
    co_await tween(_opacity, 1, Motion::guide(140), QEasingCurve::InQuad);
  if (!self) co_return;

  // A flourish may follow at once: the page that opens can have the next key.
  _isBusy = false;
  if (caller && caller->isOpen()) action();
  // Going from 1 to 1 only holds the cover for 60 ms, while the new page appears. The action may
  // have destroyed the stage or begun another flourish, which then owns the values; hence both
  // checks.
  if (self && !_isBusy) co_await tween(_opacity, 1, 60, QEasingCurve::Linear);
  if (self && !_isBusy) co_await tween(_opacity, 0, Motion::guide(260), QEasingCurve::OutQuad);
}

QRectF FlourishStage::disc() const {
  const QPointF centre = _origin.center();
  // Growth 0 fits the disc into the tile, growth 1 reaches the farthest corner. With a 200x100
  // tile centred at (320, 180) in a 1280x720 window, the radius goes from 50 to hypot(960, 540),
  // about 1101.
  const qreal first = std::min(_origin.width(), _origin.height()) / 2;
  const qreal last = std::hypot(std::max(centre.x(), width() - centre.x()),
                                std::max(centre.y(), height() - centre.y()));
  const qreal radius = first + (last - first) * _growth;
  return {centre - QPointF(radius, radius), QSizeF(radius, radius) * 2};
}

Pending<> FlourishStage::tween(qreal& value, qreal to, int milliseconds, QEasingCurve::Type curve) {
  // Two animations would write the same values, so the earlier one goes first. A finished one also
  // stays a child until then.
  qDeleteAll(findChildren<QVariantAnimation*>(Qt::FindDirectChildrenOnly));
  auto* animation = new QVariantAnimation(this);
  animation->setStartValue(value);
  animation->setEndValue(to);
  animation->setDuration(milliseconds);
  animation->setEasingCurve(curve);
  connect(animation, &QVariantAnimation::valueChanged, this, [this, &value](const QVariant& now) {
    value = now.toReal();
    emit changed();
  });
  const Pending<> ended;
  connect(animation, &QVariantAnimation::finished, [ended] { ended.resolve(); });
  // A deleted animation doesn't emit finished; without this the play() that waits for it would
  // never go on.
  connect(animation, &QObject::destroyed, [ended] { ended.resolve(); });
  animation->start();
  return ended;
}
