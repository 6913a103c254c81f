#include "ui/pictures/picture_decoding.h"

#include <QBuffer>
#include <QImageReader>
#include <QPainter>
#include <QSvgRenderer>
#include <QtEndian>

#include <algorithm>
#include <array>

namespace {

constexpr qint64 mostPixels = 50'000'000;
constexpr int mostHeightPerWidth = 4;

QSize fitted(const QSize& size, int width) {
  return size.scaled(width, width * mostHeightPerWidth, Qt::KeepAspectRatio).expandedTo({1, 1});
}

/// An <image> in a drawing would read files of this machine; entities, compression and other
/// encodings than UTF-8 could hide one.
bool isHarmlessDrawing(const QByteArray& bytes) {
  if (bytes.startsWith("\x1F\x8B")) return false;
  const auto lower = bytes.toLower();
  return lower.contains("<svg") && !lower.contains('\0') && !lower.contains("<image") &&
         !lower.contains(":image") && !lower.contains("<!entity") && !lower.contains("stylesheet");
}

QImage drawSvg(const QByteArray& bytes, int width) {
  QSvgRenderer drawing(bytes);
  if (!drawing.isValid() || drawing.defaultSize().isEmpty()) return {};
  QImage picture(fitted(drawing.defaultSize(), width), QImage::Format_ARGB32_Premultiplied);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  drawing.render(&painter);
  painter.end();
  return picture;
}

QImage readRaster(QImageReader& reader, int width) {
  const auto stored = reader.size();
  if (stored.isEmpty() || qint64(stored.width()) * stored.height() > mostPixels) return {};
  const bool turned = reader.transformation() & QImageIOHandler::TransformationRotate90;
  const auto upright = turned ? stored.transposed() : stored;
  if (const auto shown = fitted(upright, width); shown.width() < upright.width())
    reader.setScaledSize(turned ? shown.transposed() : shown);
  return reader.read();
}

/// Averages each pixel with `reach` neighbours on both sides, and turns rows into columns.
QImage averagedAndTransposed(const QImage& picture, int reach) {
  QImage result(picture.size().transposed(), picture.format());
  const int last = picture.width() - 1;
  for (int y = 0; y < picture.height(); ++y) {
    const auto* row = picture.constScanLine(y);
    for (int x = 0; x <= last; ++x) {
      auto* target = result.scanLine(x) + ptrdiff_t(4) * y;
      for (int channel = 0; channel < 4; ++channel) {
        int sum = reach;
        for (int beside = x - reach; beside <= x + reach; ++beside)
          sum += row[4 * std::clamp(beside, 0, last) + channel];
        target[channel] = uchar(sum / (2 * reach + 1));
      }
    }
  }
  return result;
}

/// Qt would convert any other format on the render thread.
QImage forTexture(const QImage& picture) {
  return picture.convertToFormat(picture.hasAlphaChannel() ? QImage::Format_RGBA8888_Premultiplied
                                                           : QImage::Format_RGBX8888);
}

/// Decided here and not by Qt, whose probing hands unknown bytes to its SVG reader.
QByteArray rasterFormatOf(const QByteArray& bytes) {
  constexpr std::array<std::pair<const char*, const char*>, 5> marks{
      {{"\xFF\xD8", "jpeg"}, {"\x89PNG", "png"}, {"GIF8", "gif"}, {"RIFF", "webp"}, {"BM", "bmp"}}};
  for (const auto& [mark, format] : marks)
    if (bytes.startsWith(mark)) return format;
  return {};
}

/// Without the texts that a PNG may hold. Qt would unpack them all, from a few kilobytes to
/// gigabytes.
QByteArray withoutPackedTexts(const QByteArray& png) {
  constexpr qsizetype signature = 8, frame = 12; // length, type and checksum
  if (!png.contains("zTXt") && !png.contains("iTXt")) return png;
  QByteArray lean = png.first(std::min(signature, png.size()));
  for (qsizetype at = signature; at + frame <= png.size();) {
    const qsizetype size = frame + qFromBigEndian<quint32>(png.constData() + at);
    const QByteArray chunk = png.mid(at, size);
    if (const auto type = chunk.mid(4, 4); type != "zTXt" && type != "iTXt") lean += chunk;
    at += size;
  }
  return lean;
}

} // namespace

QImage decodePicture(const QByteArray& bytes, int width) {
  if (width <= 0) return {};
  const auto format = rasterFormatOf(bytes);
  if (format.isEmpty())
    return isHarmlessDrawing(bytes) ? forTexture(drawSvg(bytes, width)) : QImage();

  QBuffer buffer;
  buffer.setData(format == "png" ? withoutPackedTexts(bytes) : bytes);
  QImageReader reader(&buffer, format);
  reader.setAutoDetectImageFormat(false);
  reader.setAutoTransform(true);
  return forTexture(readRaster(reader, width));
}

bool isWholePicture(const QByteArray& bytes) {
  return rasterFormatOf(bytes) != "jpeg" || bytes.right(1024).contains("\xFF\xD9");
}

QImage blurred(const QImage& picture, int sigma) {
  // A blurred picture has no detail to lose: shrink it until the blur is a few pixels wide.
  const int reach = std::min(sigma, 4);
  const auto size = (picture.size() * reach / sigma).expandedTo({1, 1});
  auto result = forTexture(picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
  // Three box blurs in each direction come close to a Gaussian one.
  for (int pass = 0; pass < 6; ++pass) result = averagedAndTransposed(result, reach);
  return result;
}
