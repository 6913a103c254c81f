#include "base/charset.h"

#include <QString>

QStringConverter::Encoding guessedEncoding(QByteArrayView bytes) {
  if (const auto marked = QStringConverter::encodingForData(bytes)) return *marked;
  return looksLikeUtf8(bytes) ? QStringConverter::Utf8 : QStringConverter::Latin1;
}

bool looksLikeText(QByteArrayView beginning) {
  return !beginning.contains('\0') || QStringConverter::encodingForData(beginning);
}

bool looksLikeUtf8(QByteArrayView bytes) {
  if (bytes.isValidUtf8()) return true;
  const QString text = QString::fromUtf8(bytes);
  const auto damaged = text.count(QChar::ReplacementCharacter);
  return std::ranges::count_if(text, [](QChar c) { return c > u'\x7f'; }) > 2 * damaged;
}
