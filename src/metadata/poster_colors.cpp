/*
 * Works out two kinds of colour from a poster: an accent, picked from a palette of its commonest
 * colours, and a tint, the weighted mean of its pixels. Both load the picture through `read` and
 * cache the reading by address, each in its own cache. A `PosterTint` runs `update` at every
 * change of its properties: it shows what the cache holds, and otherwise waits for a reading if
 * one is wanted. Its turn keeps an outdated reading from being shown.
 */
#include "metadata/poster_colors.h"

#include "base/address.h"
#include "base/cache.h"
#include "metadata/movie_proxy.h"
#include "ui/pictures/pictures.h"
#include "ui/theme/perf.h"

#include <QGuiApplication>

namespace {

/// A failure is a picture that couldn't be had; none is one without a colour.
using Reading = Result<std::optional<QColor>>;
using Readings = Cache<QString, Reading>;

// The outcome of the wait isn't looked at, as the picture's state tells it. A picture that isn't
// ready after six seconds is a failure, which is forgotten soon, whereas a ready one without a
// colour is kept as none.
QCoro::Task<Reading> read(PictureWish wish, std::optional<QColor> (*colorOf)(const QImage&)) {
  const auto picture = Pictures::get().want(wish.key());
  co_await withTimeout(Pictures::get().warm(wish.key()), 6s);
  if (picture->state != Picture::Ready) co_return Failure(Failure::Unreachable);
  co_return colorOf(picture->image);
}

QList<QColor> pixelsOf(const QImage& picture, int width, int height) {
  // Small pictures aren't enlarged: with bounds of 40 by 60, one of 30 by 200 becomes 30 by 60.
  // The proportions don't matter, since just the colours are read.
  const QImage small = picture.scaled(picture.size().boundedTo({width, height}),
                                      Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  QList<QColor> pixels;
  for (int y = 0; y < small.height(); ++y)
    for (int x = 0; x < small.width(); ++x) pixels << QColor(small.pixel(x, y));
  return pixels;
}

/// The weighted mean of some colours.
struct Blend {
  void add(const QColor& color, float share) {
    red += color.redF() * share;
    green += color.greenF() * share;
    blue += color.blueF() * share;
    weight += share;
  }
  QColor color() const {
    // Rounding may lift a mean slightly above 1, hence the limit. The weight must not be zero;
    // `vivid` tests that before it asks.
    const auto mean = [this](float sum) { return qRound(std::min(sum / weight, 1.0F) * 255); };
    return {mean(red), mean(green), mean(blue)};
  }

  float red = 0, green = 0, blue = 0, weight = 0;
};

/// The picture's colours, those that are alike taken together, the commonest first.
QList<Blend> paletteOf(const QImage& picture) {
  QMap<QRgb, Blend> boxes;
  // The mask keeps the upper three bits of each channel: 0x47 and 0x5a both fall into 0x40, while
  // 0x60 starts the next box. Each box then gives the mean of its own pixels, not the masked
  // value.
  for (const QColor& pixel : pixelsOf(picture, 40, 60)) boxes[pixel.rgb() & 0xe0e0e0].add(pixel, 1);
  QList<Blend> palette = boxes.values();
  std::ranges::stable_sort(palette, std::greater(), &Blend::weight);
  return palette.mid(0, 16);
}

/// The saturated colour that comes closest to that lightness and covers the most.
std::optional<QColor> vibrantOf(const QList<Blend>& palette, float lightness) {
  std::optional<QColor> best;
  float bestScore = 0;
  for (const Blend& swatch : palette) {
    const QColor color = swatch.color();
    const float distance = std::abs(color.lightnessF() - lightness);
    // Saturation and share add up to 1 each, closeness up to 2. Saturation 0.8 at a distance of
    // 0.1, half as common as the first, scores 0.8 + 1.8 + 0.5 = 3.1.
    const float score =
        color.hslSaturationF() + 2 * (1 - distance) + swatch.weight / palette.first().weight;
    // With equal scores the earlier swatch stays, which is the commoner one.
    if (color.hslSaturationF() < 0.35F || distance > 0.2F || score <= bestScore) continue;
    best = color;
    bestScore = score;
  }
  return best;
}

Readings& tints() {
  static Readings one(600, Keep::results(Keep::always, failureMemory));
  return one;
}

} // namespace

QCoro::Task<std::optional<QColor>> DominantColor::of(QString address) {
  static Readings accents(200, Keep::results(Keep::always, failureMemory));
  if (address.isEmpty() || Perf::reduced()) co_return std::nullopt;
  const auto accent = co_await accents.get(
      address, [&] { return read({.url = address, .width = 120}, ofPicture); });
  co_return accent.valueOr(std::nullopt);
}

std::optional<QColor> DominantColor::ofPicture(const QImage& picture) {
  const QList<Blend> palette = paletteOf(picture);
  if (palette.isEmpty()) return std::nullopt;
  // The order of choice is a vibrant colour of middle lightness, then a light one, then the
  // commonest whatever its saturation.
  const QColor lightOrCommonest = vibrantOf(palette, 0.75F).value_or(palette.first().color());
  const QColor color = vibrantOf(palette, 0.5F).value_or(lightOrCommonest);
  // Hue and saturation stay, and the lightness is brought into range: 0.75 becomes 0.6.
  return QColor::fromHslF(color.hslHueF(), color.hslSaturationF(),
                          std::clamp(color.lightnessF(), 0.35F, 0.6F))
      .toRgb();
}

PosterTint::PosterTint(QObject* parent) : QObject(parent) {
  connect(this, &PosterTint::asked, this, [this] { detach(update()); });
}

QCoro::Task<std::optional<QColor>> PosterTint::of(QString address, qreal pictureWidth) {
  if (!Address::isHttp(address)) co_return std::nullopt;
  const PictureWish wish{
      .url = address, .width = pictureWidth, .pixelRatio = qGuiApp->devicePixelRatio()};
  // The width isn't part of the key, so the first reading of an address serves cards of other
  // widths too.
  const auto tint = co_await tints().get(address, [&] { return read(wish, vivid); });
  co_return tint.valueOr(std::nullopt);
}

std::optional<QColor> PosterTint::vivid(const QImage& picture) {
  Blend blend;
  for (const QColor& pixel : pixelsOf(picture, 6, 9)) {
    // Full weight at lightness 0.5, 0.6 at 0.25 and 0.2 for black or white.
    const float midTone = std::clamp(1 - 1.6F * std::abs(pixel.lightnessF() - 0.5F), 0.05F, 1.0F);
    // Squaring lets colourful pixels prevail: saturation 0.8 counts 0.64 and 0.2 counts 0.04,
    // sixteen times less.
    blend.add(pixel, pixel.hslSaturationF() * pixel.hslSaturationF() * midTone);
  }
  // An entirely grey picture has no weight, and the mean would divide by zero.
  if (blend.weight <= 0.001F) return std::nullopt;
  const QColor mean = blend.color();
  // Colourful pixels of opposite hues can still cancel out to a grey mean.
  if (mean.hslSaturationF() < 0.12F) return std::nullopt;
  return QColor::fromHslF(mean.hslHueF(), std::clamp(mean.hslSaturationF(), 0.45F, 0.9F), 0.55F)
      .toRgb();
}

QCoro::Task<> PosterTint::update() {
  // Taken before any return, so that a change which needs no reading also outdates one still under
  // way.
  const auto current = _turn.next();
  const Reading* kept = tints().find(_address);
  show(kept ? kept->valueOr(std::nullopt) : std::nullopt);
  // A kept failure ends it too, so a broken address isn't asked for at each change of focus.
  if (kept || !_wanted) co_return;
  const auto tint = co_await of(_address, _pictureWidth);
  if (current()) show(tint);
}

void PosterTint::show(std::optional<QColor> tint) {
  // `exchange` hands back the old tint, so the signal is sent just when the tint differs.
  if (std::exchange(_tint, tint) != tint) emit changed();
}
