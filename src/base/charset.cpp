#include "base/charset.h"

#include <QStringConverter>

QString decodedText(QByteArrayView bytes, const QByteArray& charset) {
  using enum QStringConverter::Encoding;
  const auto marked = QStringConverter::encodingForData(bytes);
  const auto named = marked ? marked : QStringConverter::encodingForName(charset);
  const bool mayBeUtf8 = !named || named == Utf8 || named == Latin1;
  if (!mayBeUtf8 || marked || looksLikeUtf8(bytes))
    return QStringDecoder(mayBeUtf8 ? Utf8 : *named, QStringConverter::Flag::Stateless)
        .decode(bytes);
  // "windows-1251" and the like, which only the system's library knows.
  if (!named && !charset.isEmpty() && !charset.toLower().contains("ascii"))
    if (QStringDecoder other(charset.constData()); other.isValid()) return other.decode(bytes);
  return fromLatin1(bytes);
}

QString fromLatin1(QByteArrayView bytes) {
  // The five that mean nothing stay as they are.
  static constexpr char16_t from80To9F[] = u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f"
                                           u"\u0090‘’“”•–—˜™š›œ\u009džŸ";
  QString text = QString::fromLatin1(bytes);
  for (QChar& letter : text)
    if (letter >= u'\x80' && letter <= u'\x9f') letter = from80To9F[letter.unicode() - 0x80];
  return text;
}

bool looksLikeText(QByteArrayView beginning) {
  return !beginning.contains('\0') || QStringConverter::encodingForData(beginning);
}

bool looksLikeWebPage(QByteArrayView beginning) {
  const QByteArray head =
      beginning.first(std::min<qsizetype>(beginning.size(), 1024)).toByteArray();
  return head.toLower().contains("<html");
}

bool looksLikeUtf8(QByteArrayView bytes) {
  if (bytes.isValidUtf8()) return true;
  const QString text = QString::fromUtf8(bytes);
  const auto damaged = text.count(QChar::ReplacementCharacter);
  return std::ranges::count_if(text, [](QChar c) { return c > u'\x7f'; }) > 2 * damaged;
}
