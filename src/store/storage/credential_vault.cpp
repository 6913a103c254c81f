/*
 * Stores each secret as a sealed text in a file of its own, with a .bak copy next to it that
 * read() falls back on. open() comes first: it decides between the service's key and the key file,
 * and leaves _serviceKey empty when the file's key is to be used. write() and read() go through
 * seal() and unseal(), which pick the key by that member and by the text's prefix. The key file
 * has such a copy as well.
 */
#include "store/storage/credential_vault.h"

#include "base/app_log.h"
#include "base/files.h"
#include "store/storage/cipher.h"
#include "store/storage/storage_reports.h"

#include <QFile>

namespace {

constexpr QLatin1StringView byService("sealed:service:");
constexpr QLatin1StringView byFile("sealed:file:");
const QString keyFile = u"/key"_qs;
const QString copySuffix = u".bak"_qs;
const QString serviceNote = u"/key-is-with-the-system"_qs;

// A service that holds our key may be asking the user to unlock it. One that doesn't yet is not
// worth waiting for.
constexpr Millis patienceToFetch = 30s;
constexpr Millis patienceToDeposit = 1s;

/// The service's key, which is made first when it has none.
QCoro::Task<Result<QByteArray>> deposit(std::shared_ptr<KeyService> service) {
  const auto held = co_await service->read();
  // A new key is made only when the service says that it has none. After another failure, a write
  // might replace a key that is there but out of reach.
  if (held || held.failure().kind != Failure::NotFound) co_return held;
  if (const auto written = co_await service->write(Cipher::randomBytes(Cipher::keySize)); !written)
    co_return written.failure();
  co_return co_await service->read();
}

Result<QByteArray> readKey(const QString& path) {
  auto key = Files::read(path);
  if (key && key->size() != Cipher::keySize) return Failure(Failure::Unreadable, "not a key");
  return key;
}

/// The copy comes second: when that fails, it is still the last good one.
Result<> writeWithCopy(const QString& path, const QByteArray& content) {
  auto written = Files::writeAtomic(path, content, Files::Access::OwnerOnly);
  if (written)
    std::ignore = Files::writeAtomic(path + copySuffix, content, Files::Access::OwnerOnly);
  return written;
}

void addMissingCopy(const QString& path, const QByteArray& content) {
  if (!QFile::exists(path + copySuffix))
    std::ignore = Files::writeAtomic(path + copySuffix, content, Files::Access::OwnerOnly);
}

/// A damaged key may still be mended by somebody who knows how, so it is never overwritten.
bool moveAside(const QString& path) {
  // True also when nothing is there. The random suffix of eight hex digits keeps one damaged file
  // from meeting the name of another.
  return !QFile::exists(path) ||
         QFile::rename(path, path + ".damaged-" + Cipher::randomBytes(4).toHex());
}

void noteCopyStandsIn(const QString& what) {
  AppLog::add("store", what + " is damaged or missing; its copy stands in");
  StorageReports::get().note(StorageReports::Trouble::SecretsFromCopy);
}

void restoreKey(const QString& path, const QByteArray& key) {
  noteCopyStandsIn(u"the vault's key"_qs);
  if (moveAside(path)) std::ignore = Files::writeAtomic(path, key, Files::Access::OwnerOnly);
}

} // namespace

CredentialVault::CredentialVault(QString folder, std::shared_ptr<KeyService> service)
    : _folder(std::move(folder)), _service(std::move(service)) {}

QCoro::Task<> CredentialVault::open() {
  const bool isDeposited = QFile::exists(_folder + serviceNote);
  const bool hasKeyFile =
      QFile::exists(_folder + keyFile) || QFile::exists(_folder + keyFile + copySuffix);
  // A key file without the note means that an earlier start settled on the file, so the service
  // isn't asked. With the note, it is asked even if a key file exists.
  if (!_service || (!isDeposited && hasKeyFile)) co_return;

  const auto key = co_await withTimeout(isDeposited ? _service->read() : deposit(_service),
                                        isDeposited ? patienceToFetch : patienceToDeposit);
  const bool hasKey = key && *key && (*key)->size() == Cipher::keySize;
  // The note goes to disk before the key is used: without it, the next start couldn't tell that
  // the service holds the key of the entries sealed in this run.
  if (hasKey && (isDeposited || Files::writeAtomic(_folder + serviceNote, {}))) {
    _serviceKey = **key;
    co_return;
  }
  AppLog::add("store", "no key from the system's key store: sealing with the key file");
  std::ignore = fileKey(); // settles the choice, so that the next start asks nobody
}

Result<QString> CredentialVault::read(const QString& name) {
  const QString path = pathOf(name);
  const auto sealed = Files::read(path);
  auto secret = sealed ? unseal(name, QString::fromLatin1(*sealed)) : sealed.failure();
  if (secret) addMissingCopy(path, *sealed);
  // A file that can't be read just now may be whole and newer than its copy, so the copy must not
  // replace it.
  if (secret || secret.failure().kind == Failure::Storage) return secret;
  // Without the service's key a sound entry looks damaged. It is left as it is for a run that has
  // the key.
  const bool onlyLacksItsKey =
      sealed && sealed->startsWith(byService.data()) && _serviceKey.isEmpty();
  if (onlyLacksItsKey) return secret;

  const auto copy = Files::read(path + copySuffix);
  if (!copy) return secret;
  auto lastGood = unseal(name, QString::fromLatin1(*copy));
  if (!lastGood) return lastGood;
  noteCopyStandsIn(u"an entry of the vault"_qs);
  std::ignore = Files::writeAtomic(path, *copy, Files::Access::OwnerOnly);
  return lastGood;
}

Result<> CredentialVault::write(const QString& name, const QString& secret) {
  const auto sealed = seal(name, secret);
  if (!sealed) return sealed.failure();
  return writeWithCopy(pathOf(name), sealed->toLatin1());
}

void CredentialVault::remove(const QString& name) {
  // The copy goes first. If it outlived the file, the next read() would bring the entry back from
  // it.
  QFile::remove(pathOf(name) + copySuffix);
  QFile::remove(pathOf(name));
}

Result<QString> CredentialVault::seal(const QString& name, const QString& secret) {
  const bool usesFile = _serviceKey.isEmpty();
  const auto key = usesFile ? fileKey() : _serviceKey;
  if (!key) return key.failure();
  // The name is the label, so a sealed text moved to another entry's file doesn't open.
  const auto sealed = Cipher::seal(*key, name.toUtf8(), secret.toUtf8());
  if (!sealed) return Failure(Failure::Other, "sealing failed");
  return (usesFile ? byFile : byService) + QString::fromLatin1(sealed->toBase64());
}

Result<QString> CredentialVault::unseal(const QString& name, const QString& sealed) {
  // An empty service key isn't a failure at this point; Cipher::open refuses it for its length.
  const auto key = sealed.startsWith(byFile) ? fileKey() : _serviceKey;
  if (!key) return key.failure();
  // Both prefixes hold two colons, so what follows the second is the Base64 text.
  const auto bytes = QByteArray::fromBase64(sealed.section(u':', 2).toLatin1());
  if (const auto secret = Cipher::open(*key, name.toUtf8(), bytes))
    return QString::fromUtf8(*secret);
  if (sealed.startsWith(byService) && key->isEmpty())
    StorageReports::get().note(StorageReports::Trouble::KeyringLocked);

  // A key with a wrong bit looks like any other: only a text that its copy opens gives it away.
  const QString path = _folder + keyFile;
  const auto copy = readKey(path + copySuffix);
  const auto secret = copy ? Cipher::open(*copy, name.toUtf8(), bytes) : std::nullopt;
  if (!secret) return Failure(Failure::Unreadable, "no key fits");
  restoreKey(path, _fileKey = *copy);
  return QString::fromUtf8(*secret);
}

bool CredentialVault::isSealed(const QString& text) {
  return text.startsWith(byService) || text.startsWith(byFile);
}

Result<QByteArray> CredentialVault::fileKey() {
  if (!_fileKey.isEmpty()) return _fileKey;
  const QString path = _folder + keyFile;
  const auto stored = readKey(path);
  if (stored) {
    addMissingCopy(path, *stored);
    return _fileKey = *stored;
  }
  const auto copy = readKey(path + copySuffix);
  // A key file that can't be read just now may still be good, so the failure goes back to the
  // caller even when the copy was readable.
  if (stored.failure().kind == Failure::Storage) return stored;
  if (copy) {
    restoreKey(path, *copy);
    return _fileKey = *copy;
  }
  if (copy.failure().kind == Failure::Storage) return copy;

  if (!moveAside(path) || !moveAside(path + copySuffix))
    return Failure(Failure::Storage, "a damaged key is in the way");
  const QByteArray made = Cipher::randomBytes(Cipher::keySize);
  // The key is kept in memory only after it is on disk; a secret sealed with an unsaved key would
  // be lost at the next start.
  if (const auto written = writeWithCopy(path, made); !written) return written.failure();
  return _fileKey = made;
}

QString CredentialVault::pathOf(const QString& name) const {
  return _folder + u'/' + Files::safeName(name) + ".sealed";
}
