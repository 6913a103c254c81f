/*
 * Carries a page from its arrival to its deletion. `arrive` fades it in; `close` resolves the
 * answer, which is also what makes `isOpen()` false, then tells `Pages` through `closed`, fades
 * out and lets the page delete itself. Meanwhile `Pages` reports what lies above through
 * `setCoveredBy`, and mouse input that nothing on the page used is handled here.
 */
#include "ui/pages/page.h"

#include <QCursor>
#include <QJSValue>

#include "ui/focus/navigator.h"
#include "ui/pages/pages.h"
#include "ui/pictures/picture_view.h"
#include "ui/theme/perf.h"

namespace {

/// A page that so many screens cover rests. It wakes two steps back before it is seen.
constexpr int screensOverARest = 3;

/// The lists below `item` that scroll up and down; not those within another.
void collectLists(QQuickItem* item, std::vector<QQuickItem*>& lists) {
  for (auto* child : item->childItems()) {
    if (!child->isVisible() || !child->isEnabled()) continue;
    // A list whose content fits can't scroll, so the search goes on inside it.
    if (Focus::scrolls(child) && child->property("contentHeight").toReal() > child->height())
      lists.push_back(child);
    else
      collectLists(child, lists);
  }
}

// Hidden items are visited too, since a page that starts or stops resting may itself be invisible.
void renewPictures(QQuickItem* item) {
  if (auto* picture = qobject_cast<PictureView*>(item)) picture->polish();
  for (auto* child : item->childItems()) renewPictures(child);
}

} // namespace

Page::Page(QQuickItem* parent) : FocusKeeper(parent) {
  connect(&_fade, &QVariantAnimation::valueChanged, this, [this](const QVariant& value) {
    // Setting the start or end value of a stopped animation can emit `valueChanged` as well;
    // without this check the presence would jump.
    if (_fade.state() == QAbstractAnimation::Running) setPresence(value.toReal());
  });
  connect(&_fade, &QVariantAnimation::finished, this, [this] {
    if (!isOpen()) deleteLater();
  });
}

// Releases whoever waits for a page that is destroyed without `close()`.
Page::~Page() { _answer.resolve(); }

Page* Page::of(QObject* object) {
  while (object && !qobject_cast<QQuickItem*>(object)) object = object->parent();
  return qobject_cast<Page*>(FocusKeeper::around(static_cast<QQuickItem*>(object)));
}

void Page::arrive(const QString& name) {
  _name = name;
  if (_kind != Toast) {
    setAcceptedMouseButtons(Qt::AllButtons);
    setAcceptHoverEvents(true);
    setCursor(Qt::ArrowCursor);
  }
  fade(1, fadeTime(true), QEasingCurve::OutCubic);
}

void Page::close(const QVariant& answer) {
  if (!isOpen()) return;
  // A script's object must not outlive its engine in somebody's coroutine.
  const bool isScript = answer.metaType() == QMetaType::fromType<QJSValue>();
  // Resolved before anything else: a `close()` called from a slot of `closed` then returns at
  // once, and `fade` knows that the page has to go.
  _answer.resolve(isScript ? answer.value<QJSValue>().toVariant() : answer);
  setActive(false);
  emit closed();
  // A replaced screen has `_staysFor` set: it keeps its presence for as long as the new one takes
  // to come, such as 320ms, and is then deleted.
  setEnabled(false);
  // Going, the curve is run backwards: it starts fast.
  fade(_staysFor ? _presence : 0, _staysFor.value_or(fadeTime(false)), QEasingCurve::OutQuad);
}

void Page::goBack() {
  if (_closesOnBack && this != Pages::get().root())
    close();
  else
    emit back();
}

Millis Page::fadeTime(bool coming) const {
  if (Perf::reduced() || _transition == Cut) return 0ms;
  if (_kind != Screen) return coming ? 220ms : 160ms;
  if (_transition == ZoomPoster) return coming ? 380ms : 260ms;
  return coming ? 320ms : 240ms;
}

void Page::fade(qreal to, Millis span, QEasingCurve::Type curve) {
  _fade.stop();
  // No animation runs here, so `finished` won't come and the page has to be deleted from here.
  if (span == 0ms) {
    setPresence(to);
    if (!isOpen()) deleteLater();
    return;
  }
  // Starts from the present value: a page closed at 0.4 fades from 0.4, with no jump to 1.
  _fade.setStartValue(_presence);
  _fade.setEndValue(to);
  _fade.setDuration(int(span.count()));
  _fade.setEasingCurve(curve);
  _fade.start();
}

void Page::setPresence(qreal presence) {
  if (std::exchange(_presence, presence) != presence) emit presenceChanged();
}

void Page::setCoveredBy(std::span<Page* const> above) {
  const auto by = [&](Kind kind) { return std::ranges::count(above, kind, &Page::_kind); };
  // Comes before the early return, because a third screen above changes none of the three flags.
  // With screens A to E stacked, A and B rest; closing E wakes B while C and D still hide it.
  setResting(by(Screen) >= screensOverARest);
  const std::tuple now(!above.empty(), by(Screen) > 0, by(Sheet) > 0);
  if (now == std::tie(_covered, _coveredByScreen, _coveredBySheet)) return;
  std::tie(_covered, _coveredByScreen, _coveredBySheet) = now;
  emit coveredChanged();
}

void Page::setResting(bool resting) {
  if (std::exchange(_resting, resting) != resting) renewPictures(this);
}

void Page::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::BackButton) goBack();
}

void Page::wheelEvent(QWheelEvent* event) {
  if (_kind == Toast) return event->ignore();
  // Beside the lists, over a header or a picture, the wheel turns the page's largest one.
  std::vector<QQuickItem*> lists;
  collectLists(this, lists);
  const auto isPointedAt = [&](const QQuickItem* list) {
    return Focus::visiblePartOf(list).contains(event->scenePosition());
  };
  const auto sizeOf = [](const QQuickItem* list) { return list->width() * list->height(); };
  // If the pointer is over a list, no other list is turned in its place. Otherwise the largest
  // area wins: 400 by 600 beats 300 by 700.
  if (!lists.empty() && std::ranges::none_of(lists, isPointedAt))
    QCoreApplication::sendEvent(*std::ranges::max_element(lists, {}, sizeOf), event);
  event->accept();
}

void Page::hoverEnterEvent(QHoverEvent* event) { event->accept(); }

void Page::hoverMoveEvent(QHoverEvent* event) { event->accept(); }
