/*
 * Turns built cards and focus moves into logo lookups and background decoding. A card goes through
 * `prefetch` to `lookUp`, which takes a place in the limiter, or into `_putOff` while the focus
 * timer runs. When that timer ends, `rest` warms the focused title outside the limiter and then
 * sends the put-off cards through `prefetch` again. `_asked` holds titles so that a second card
 * adds no lookup, and `_warm` holds logos whose warming has begun.
 */
#include "artwork/logo_art.h"

#include "metadata/tmdb.h"
#include "ui/pictures/pictures.h"
#include "ui/theme/palette.h"
#include "ui/theme/perf.h"

#include <QGuiApplication>

namespace {

constexpr Millis backgroundWarmLimit = 10s;

QString keyOf(const MediaItem& item) { return kindName(item.kind) + u':' + item.id; }

// The width belongs to the key because it changes with reduced effects: a logo decoded at 500
// doesn't count as warm at 380.
QString warmKeyOf(const QString& address) {
  return address + u'|' + QString::number(LogoArt::width());
}

bool mayHaveLogo(const MediaItem& item) {
  return Tmdb::isAvailable() && !C::isLight() && item.kind != MediaKind::live;
}

/// None when the lookup failed; empty when the title has no logo.
QCoro::Task<std::optional<QString>> addressOf(MediaItem item) {
  const auto answer = co_await withTimeout(Tmdb::tryMatchItem(item, true), 15s);
  if (!answer || !*answer) co_return std::nullopt;
  co_return (*answer)->logo;
}

QCoro::Task<> warmNow(MediaItem item) {
  const auto address = co_await addressOf(item);
  if (address) co_await LogoArt::warm(*address, backgroundWarmLimit);
}

} // namespace

LogoArt::LogoArt() {
  connect(&Perf::get(), &Perf::changed, this, &LogoArt::changed);
  connect(&C::get(), &C::changed, this, &LogoArt::changed);
}

int LogoArt::width() { return Perf::reduced() ? 380 : 500; }

bool LogoArt::shows(const QString& address) {
  follow();
  return !address.isEmpty() && !C::isLight();
}

bool LogoArt::isWarm(const QString& address) { return get()._warm.contains(warmKeyOf(address)); }

// The key is stored before the decoding starts, so `isWarm` means "begun" and stays true after a
// failure or a timeout.
QCoro::Task<> LogoArt::warm(QString address, Millis timeout) {
  if (address.isEmpty()) co_return;
  get()._warm.put(warmKeyOf(address));
  const PictureWish wish{
      .url = address, .width = qreal(width()), .pixelRatio = qGuiApp->devicePixelRatio()};
  co_await withTimeout(Pictures::get().warm(wish.key()), timeout);
}

void LogoArt::prefetch(const MediaItem& item, bool warm) {
  auto& self = get();
  if (!mayHaveLogo(item) || self._asked.contains(keyOf(item))) return;
  if (self._focusTimer.isActive()) {
    self._putOff.emplaceBack(item, warm);
    // The oldest card gives way: a 25th leaves the last 24.
    if (self._putOff.size() > mostWaiting) self._putOff.removeFirst();
    return;
  }
  self._asked.put(keyOf(item));
  detach(self.lookUp(item, warm));
}

void LogoArt::focused(const MediaItem& item) {
  if (mayHaveLogo(item)) get()._focusTimer.once(300ms, [item] { get().rest(item); });
}

void LogoArt::rest(const MediaItem& focused) {
  detach(warmNow(focused));
  // The list is emptied before the loop, since `prefetch` may append to it again.
  for (const auto& [item, warm] : std::exchange(_putOff, {})) prefetch(item, warm);
}

QCoro::Task<> LogoArt::lookUp(MediaItem item, bool warms) {
  const auto place = co_await _lookups.enter();
  std::optional<QString> address;
  if (place) address = co_await addressOf(item);
  // Without a place, because newer cards pushed this one out, `address` stays unset as after a
  // failure, and the title may be asked again. A title known to have no logo gives an empty
  // address instead and stays in `_asked`.
  if (!address || (warms && Perf::onProbation())) _asked.remove(keyOf(item));
  if (address && warms && !Perf::reduced()) co_await warm(*address, backgroundWarmLimit);
}
