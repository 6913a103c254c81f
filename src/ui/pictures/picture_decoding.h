#pragma once

#include <QImage>

/// Decodes a picture from outside, at most `width` pixels wide and ready to become a texture.
/// A drawing gets exactly that width. Null when the bytes are no picture, or a dangerous one.
QImage decodePicture(const QByteArray& bytes, int width);

/// False for a JPEG that broke off: it decodes, but with a grey lower part.
bool isWholePicture(const QByteArray& bytes);

/// The picture under a blur of `sigma` of its pixels. The result may be smaller.
QImage blurred(const QImage& picture, int sigma);
