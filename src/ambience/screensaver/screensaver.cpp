/*
 * Waits for a time without input, then shows well-rated films that have a cover in an endless
 * loop. Input, a covering page and a changed setting all lead to wake(), which ends the show,
 * restarts the wait and outdates a start() that is still loading. One timer serves both the wait
 * and the change of slides, so the two can't overlap.
 */
#include "ambience/screensaver/screensaver.h"

#include "catalog/catalog_db.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "ui/focus/key_filter.h"
#include "ui/pictures/pictures.h"

#include <QGuiApplication>
#include <QRandomGenerator>

namespace {

QCoro::Task<> warmPoster(const QString& poster) {
  const PictureWish wish{.url = poster,
                         .width = qreal(Screensaver::pictureWidth()),
                         .pixelRatio = qGuiApp->devicePixelRatio()};
  return Pictures::get().warm(wish.key());
}

} // namespace

Screensaver::Screensaver(QObject* parent) : QObject(parent) {
  qGuiApp->installEventFilter(this);
  KeyFilter::get().subscribe(this, KeyFilter::Rank::Curtain,
                             [this](const QKeyEvent& event) { return takesKey(event); });
  connect(this, &Screensaver::coveredChanged, this, &Screensaver::wake);
  connect(&Store::get(), &Store::settingChanged, this, [this](const QString& key) {
    if (key == setting::screensaverMin) wake();
  });
  wake();
}

bool Screensaver::eventFilter(QObject* receiver, QEvent* event) {
  // The filter sits on the application and sees events for items too. Acting on the window alone
  // catches an input before an item gets it.
  if (!receiver->isWindowType()) return false;
  const QEvent::Type type = event->type();
  if (type == QEvent::MouseButtonPress || type == QEvent::Wheel || type == QEvent::TouchBegin) {
    // Asked before wake(), which empties the slides. The click that ends the show is swallowed,
    // the next one goes through.
    const bool wasShowing = isShowing();
    wake();
    return wasShowing;
  }
  if (type == QEvent::MouseMove) wake();
  return false;
}

bool Screensaver::takesKey(const QKeyEvent& event) {
  const bool isRelease = event.type() == QEvent::KeyRelease;
  // If Right ends the show, its press, repeats and release are all swallowed, since repeats and
  // releases don't reset the key. The next fresh press does, and goes through.
  if (isShowing())
    _wakingKey = event.key();
  else if (!isRelease && !event.isAutoRepeat())
    _wakingKey.reset();
  wake();
  return _wakingKey == event.key();
}

void Screensaver::wake() {
  // Outdates the check that a running start() holds.
  std::ignore = _quiet.next();
  // Capped at a day, 86,400,000 ms, which still fits an int. Zero or less turns the screensaver
  // off.
  const int minutes = std::min(Store::get().settings().get(setting::screensaverMin), 24 * 60);
  if (minutes > 0)
    _timer.once(std::chrono::minutes(minutes), [this] { detach(start()); });
  else
    _timer.stop();
  if (!std::exchange(_slides, {}).isEmpty()) emit changed();
}

bool Screensaver::mayShow() const { return !_covered && !PlaybackPresence::get().anyVideo(); }

QCoro::Task<> Screensaver::start() {
  const QString sourceId = Store::get().sources().currentId();
  if (!mayShow() || sourceId.isEmpty()) co_return wake();
  const auto isStillQuiet = _quiet.now();
  const auto best = co_await CatalogDb::page(sourceId, MediaKind::vod, Audience::current(),
                                             {.limit = 60, .sort = CatalogOrder::Rating});
  // No wake() here: the one that outdated this start has already armed the timer.
  if (!isStillQuiet()) co_return;
  QList<Slide> slides;
  for (const VariantGroup& card : best.valueOr({}))
    if (!card.item.cover.isEmpty()) slides.append({card.item.cover, card.item.cardTitle()});
  if (slides.isEmpty()) co_return wake();

  const qsizetype first = QRandomGenerator::global()->bounded(slides.size());
  // Gives the first poster up to six seconds, so that the show doesn't open on an empty picture.
  co_await withTimeout(warmPoster(slides[first].poster), 6s);
  if (!isStillQuiet()) co_return;
  // A video may have begun during the waits, and that doesn't call wake().
  if (!mayShow()) co_return wake();
  // Must come before show(), which divides by the number of slides.
  _slides = slides;
  show(first);
}

void Screensaver::show(qsizetype index) {
  _index = index;
  // The last slide leads back to the first, and a single one to itself.
  const qsizetype next = (index + 1) % _slides.size();
  _timer.once(9s, [this, next] { show(next); });
  detach(warmPoster(_slides[next].poster));
  emit changed();
}
