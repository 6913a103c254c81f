#include "base/random_token.h"

#include <QRandomGenerator>
#include <array>

QString randomToken() {
  std::array<quint32, 4> words;
  QRandomGenerator::system()->fillRange(words.data(), words.size());
  const QByteArray bytes(reinterpret_cast<const char*>(words.data()), sizeof words);
  return QString::fromLatin1(bytes.toHex());
}
