#pragma once

#include <QByteArray>
#include <optional>

/// AES-256-GCM. A sealed value is nonce, cipher text and tag; it opens only with the key and the
/// label that it was sealed with, and only when no bit of it has changed.
namespace Cipher {

constexpr qsizetype keySize = 32;

QByteArray randomBytes(qsizetype count);
std::optional<QByteArray> seal(QByteArrayView key, QByteArrayView label, QByteArrayView plain);
/// The same text always gives the same value, so that sealed values can be compared.
std::optional<QByteArray> sealRepeatably(QByteArrayView key, QByteArrayView label,
                                         QByteArrayView plain);
std::optional<QByteArray> open(QByteArrayView key, QByteArrayView label, QByteArrayView sealed);

} // namespace Cipher
