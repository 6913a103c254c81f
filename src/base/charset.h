#pragma once

#include <QStringConverter>

/// The rule for text that names no charset: that of its byte-order mark, else UTF-8 where it can
/// be, else Latin-1.
QStringConverter::Encoding guessedEncoding(QByteArrayView bytes);

/// Tells a text, which may go on for long, from a video or a picture.
bool looksLikeText(QByteArrayView beginning);

/// A few bad bytes among many good sequences are damage, not another charset.
bool looksLikeUtf8(QByteArrayView bytes);
