/*
 * Seals and opens byte strings through OpenSSL. Both directions share transform(), which takes the
 * tag in or hands it out by reference. The two ways of sealing differ only in their nonce, random
 * or derived from the message, and both put it in front of the result, where open() cuts it off
 * again. A failure at any step gives an empty result, never partial text.
 */
#include "store/storage/cipher.h"

#include <QMessageAuthenticationCode>
#include <QRandomGenerator>
#include <memory>
#include <openssl/evp.h>

namespace {

constexpr int nonceSize = 12;
constexpr int tagSize = 16;

// The values are those that EVP_CipherInit_ex expects as its last argument.
enum Direction { Decrypt = 0, Encrypt = 1 };

const uchar* bytesOf(QByteArrayView view) { return reinterpret_cast<const uchar*>(view.data()); }

/// Encrypting writes the tag, decrypting checks it.
std::optional<QByteArray> transform(Direction direction, QByteArrayView key, QByteArrayView nonce,
                                    QByteArrayView label, QByteArrayView input, QByteArray& tag) {
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> owner(EVP_CIPHER_CTX_new(),
                                                                              EVP_CIPHER_CTX_free);
  EVP_CIPHER_CTX* context = owner.get();
  QByteArray output(input.size(), Qt::Uninitialized);
  auto* out = reinterpret_cast<uchar*>(output.data());
  int count = 0;
  // The order is fixed by GCM: key and nonce, the label as authenticated data without output, then
  // the text. When decrypting, the tag must be set before the final call, which checks it; when
  // encrypting, it exists only after that call. The key's length is tested first because OpenSSL
  // reads 32 bytes whatever the view holds.
  const bool ok =
      context && key.size() == Cipher::keySize &&
      EVP_CipherInit_ex(context, EVP_aes_256_gcm(), nullptr, bytesOf(key), bytesOf(nonce),
                        direction) == 1 &&
      EVP_CipherUpdate(context, nullptr, &count, bytesOf(label), int(label.size())) == 1 &&
      EVP_CipherUpdate(context, out, &count, bytesOf(input), int(input.size())) == 1 &&
      (direction == Encrypt ||
       EVP_CIPHER_CTX_ctrl(context, EVP_CTRL_GCM_SET_TAG, tagSize, tag.data()) == 1) &&
      EVP_CipherFinal_ex(context, out + count, &count) == 1 &&
      (direction == Decrypt ||
       EVP_CIPHER_CTX_ctrl(context, EVP_CTRL_GCM_GET_TAG, tagSize, tag.data()) == 1);
  return ok ? std::optional(output) : std::nullopt;
}

std::optional<QByteArray> sealWith(const QByteArray& nonce, QByteArrayView key,
                                   QByteArrayView label, QByteArrayView plain) {
  QByteArray tag(tagSize, 0);
  const auto text = transform(Encrypt, key, nonce, label, plain, tag);
  if (!text) return std::nullopt;
  return nonce + *text + tag;
}

} // namespace

QByteArray Cipher::randomBytes(qsizetype count) {
  QByteArray bytes(count, Qt::Uninitialized);
  for (char& byte : bytes) byte = char(QRandomGenerator::system()->generate());
  return bytes;
}

std::optional<QByteArray> Cipher::seal(QByteArrayView key, QByteArrayView label,
                                       QByteArrayView plain) {
  return sealWith(randomBytes(nonceSize), key, label, plain);
}

// The zero byte keeps label and text apart, so that "ab" with "c" and "a" with "bc" give different
// digests.
std::optional<QByteArray> Cipher::sealRepeatably(QByteArrayView key, QByteArrayView label,
                                                 QByteArrayView plain) {
  // A keyed digest as the nonce: it repeats only when the whole message does.
  const QByteArray digest =
      QMessageAuthenticationCode::hash(label.toByteArray() + '\0' + plain.toByteArray(),
                                       "nonce" + key.toByteArray(), QCryptographicHash::Sha256);
  return sealWith(digest.first(nonceSize), key, label, plain);
}

std::optional<QByteArray> Cipher::open(QByteArrayView key, QByteArrayView label,
                                       QByteArrayView sealed) {
  // Nonce and tag take 28 bytes, so a shorter value can't be cut up; exactly 28 is a sealed empty
  // text.
  if (sealed.size() < nonceSize + tagSize) return std::nullopt;
  QByteArray tag = sealed.last(tagSize).toByteArray();
  return transform(Decrypt, key, sealed.first(nonceSize), label,
                   sealed.sliced(nonceSize).chopped(tagSize), tag);
}
