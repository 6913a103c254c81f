/*
 * Moves the splash's progress while the slow first steps run. Each step raises `_target`, towards
 * which a timer creeps, and jumps to its own mark when it ends. The object may be gone after a
 * wait, so `alive` is asked before members are touched again.
 */
#include "app/boot_preload.h"

#include "catalog/catalog.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"
#include "ui/pictures/pictures.h"
#include "ui/theme/perf.h"

#include <QQuickWindow>

namespace {

QStringList coversToContinue() {
  QStringList covers;
  for (const WatchEntry& entry :
       Store::get().history().continueWatching().mid(0, Perf::reduced() ? 6 : 10))
    if (!entry.cover.isEmpty()) covers << entry.cover;
  return covers;
}

} // namespace

QCoro::Task<> BootPreload::run(QQuickWindow& window) {
  const auto alive = _life.now();
  const Millis began = Clock::steady();
  // Read before the first wait, so that `window` isn't needed after it.
  const qreal pixelRatio = window.devicePixelRatio();
  const int windowWidth = window.width();
  // Each tick covers a twentieth of what is left, so the progress slows down and never passes
  // `_target`: from 0.1 towards 0.6 the first tick adds 0.025.
  _easing.every(150ms, [this] { to(_progress + (_target - _progress) * 0.05); });

  _target = 0.1;
  const Pending<> firstFrame;
  connect(
      &window, &QQuickWindow::frameSwapped, this, [firstFrame] { firstFrame.resolve(); },
      Qt::SingleShotConnection);
  co_await withTimeout(firstFrame, 3s);
  if (!alive()) co_return;
  to(0.1);

  Json outcome = {{"ms", 0}, {"ok", true}, {"type", "none"}};
  if (const Source* source = Store::get().sources().current()) {
    outcome["type"] = sourceTypeName(source->type);
    _target = 0.6;
    const auto signedIn = co_await withTimeout(Catalog(*source).authenticate(), 8s);
    if (!alive()) co_return;
    // `signedIn` is empty after a timeout, which counts as a failure. The covers are warmed all
    // the same.
    outcome["ok"] = signedIn && bool(*signedIn);
    to(0.6);
    _target = 0.97;
    co_await warmCovers(pixelRatio, windowWidth);
    if (!alive()) co_return;
  }
  _easing.stop();
  to(1);
  outcome["ms"] = (Clock::steady() - began).count();
  Telemetry::event("boot_preload", outcome);
}

QCoro::Task<> BootPreload::warmCovers(qreal pixelRatio, int windowWidth) {
  const QStringList urls = coversToContinue();
  std::vector<QCoro::Task<>> covers;
  for (const QString& url : urls) {
    const PictureWish wish{
        .url = url, .width = 200, .pixelRatio = pixelRatio, .windowWidth = windowWidth};
    // A task runs from the moment it is made, so the covers load side by side, and the loop below
    // just waits for them all.
    covers.push_back(warmCover(wish, urls.size()));
  }
  for (auto& cover : covers) co_await cover;
}

QCoro::Task<> BootPreload::warmCover(PictureWish wish, qsizetype count) {
  const auto alive = _life.now();
  co_await withTimeout(Pictures::get().warm(wish.key()), 2500ms);
  // A cover that timed out counts too. With ten covers, the third brings 0.6 + 0.4 * 3 / 10 =
  // 0.72.
  if (alive()) to(0.6 + 0.4 * ++_warmCovers / double(count));
}

void BootPreload::to(double value) {
  if (value <= _progress) return;
  _progress = std::min(value, 1.0);
  emit progressChanged();
}
