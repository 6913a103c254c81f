/*
 * Reads each file below a folder whole, hidden ones too, and searches it for the bytes of every
 * secret in the forms that formsOf lists; a hit becomes a line with the relative path and the
 * form.
 */
#include "support/secret_search.h"

#include "base/address.h"

#include <QDirIterator>
#include <QUrl>

namespace {

/// Inside a longer text a secret may start at any of three places of a Base64 group. These are the
/// characters that depend on the secret alone.
QByteArray base64Core(const QByteArray& secret, int offset) {
  const QByteArray encoded = (QByteArray(offset, 0) + secret).toBase64();
  // Characters that mix in bits of neighbouring bytes are cut at both ends: offset 1 and a secret
  // of four bytes keep characters 2 to 5 of eight.
  return encoded.first((offset + secret.size()) * 8 / 6).sliced((offset * 8 + 5) / 6);
}

QList<std::pair<QString, QByteArray>> formsOf(const QString& secret) {
  const QByteArray plain = secret.toUtf8();
  return {
      {"plain", plain},
      {"percent-encoded", QUrl::toPercentEncoding(secret)},
      {"percent-encoded", Address::encoded(secret).toUtf8()},
      {"UTF-16", QByteArray(reinterpret_cast<const char*>(secret.utf16()), secret.size() * 2)},
      {"Base64", base64Core(plain, 0)},
      {"Base64", base64Core(plain, 1)},
      {"Base64", base64Core(plain, 2)},
      {"hex", plain.toHex()},
      {"hex", plain.toHex().toUpper()},
  };
}

} // namespace

QStringList findSecrets(const QStringList& secrets, const QString& folder) {
  QStringList findings;
  QDirIterator entries(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
  while (entries.hasNext()) {
    const QString path = entries.next();
    const QByteArray content = Files::read(path).valueOr({});
    for (const QString& secret : secrets)
      for (const auto& [form, bytes] : formsOf(secret))
        if (content.contains(bytes))
          findings << u"%1 (%2)"_qs.arg(QDir(folder).relativeFilePath(path), form);
  }
  // Forms can share a label, as both cases of hex do, so a file could otherwise repeat a line.
  findings.removeDuplicates();
  return findings;
}
