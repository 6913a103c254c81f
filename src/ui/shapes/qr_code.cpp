/*
 * Turns a text into an image with one pixel per QR module and stretches it over the item's bounds
 * when painted.
 */
#include "ui/shapes/qr_code.h"

#include <QPainter>
#include <memory>
#include <qrencode.h>

namespace {

QImage modulesOf(const QString& text) {
  const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(
      QRcode_encodeString8bit(text.toUtf8().constData(), 0, QR_ECLEVEL_M), QRcode_free);
  // Encoding fails when the text is too long for a code; the null image then draws nothing.
  if (!code) return {};
  QImage modules(code->width, code->width, QImage::Format_Grayscale8);
  for (int y = 0; y < code->width; ++y)
    for (int x = 0; x < code->width; ++x)
      modules.scanLine(y)[x] = code->data[y * code->width + x] & 1 ? 0 : 255;
  return modules;
}

} // namespace

void QrCode::setText(const QString& text) {
  if (text == _text) return;
  _text = text;
  _modules = modulesOf(text);
  update();
  emit textChanged();
}

void QrCode::paint(QPainter* painter) {
  // Smoothing would blur the edges between the enlarged modules.
  painter->setRenderHint(QPainter::SmoothPixmapTransform, false);
  painter->drawImage(boundingRect(), _modules);
}
