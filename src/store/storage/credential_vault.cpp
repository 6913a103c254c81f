#include "store/storage/credential_vault.h"

#include "base/app_log.h"
#include "base/files.h"
#include "store/storage/cipher.h"

#include <QFile>

namespace {

constexpr QLatin1StringView byService("sealed:service:");
constexpr QLatin1StringView byFile("sealed:file:");
const QString keyFile = u"/key"_qs;
const QString serviceNote = u"/key-is-with-the-system"_qs;

// A service that holds our key may be asking the user to unlock it. One that doesn't yet is not
// worth waiting for.
constexpr Millis patienceToFetch = 30s;
constexpr Millis patienceToDeposit = 1s;

/// The service's key, which is made first when it has none.
QCoro::Task<Result<QByteArray>> deposit(std::shared_ptr<KeyService> service) {
  const auto held = co_await service->read();
  if (held || held.failure().kind != Failure::NotFound) co_return held;
  if (const auto written = co_await service->write(cipher::randomBytes(cipher::keySize)); !written)
    co_return written.failure();
  co_return co_await service->read();
}

} // namespace

CredentialVault::CredentialVault(QString folder, std::shared_ptr<KeyService> service)
    : _folder(std::move(folder)), _service(std::move(service)) {}

QCoro::Task<> CredentialVault::open() {
  const bool isDeposited = QFile::exists(_folder + serviceNote);
  if (!_service || (!isDeposited && QFile::exists(_folder + keyFile))) co_return;

  const auto key = co_await withTimeout(isDeposited ? _service->read() : deposit(_service),
                                        isDeposited ? patienceToFetch : patienceToDeposit);
  const bool hasKey = key && *key && (*key)->size() == cipher::keySize;
  if (hasKey && (isDeposited || files::writeAtomic(_folder + serviceNote, {}))) {
    _serviceKey = **key;
    co_return;
  }
  AppLog::add("store", "no key from the system's key store: sealing with the key file");
  std::ignore = fileKey(); // settles the choice, so that the next start asks nobody
}

Result<QString> CredentialVault::read(const QString& name) {
  const auto sealed = files::read(pathOf(name));
  if (!sealed) return sealed.failure();
  return unseal(name, QString::fromLatin1(*sealed));
}

Result<> CredentialVault::write(const QString& name, const QString& secret) {
  const auto sealed = seal(name, secret);
  if (!sealed) return sealed.failure();
  return files::writeAtomic(pathOf(name), sealed->toLatin1(), files::Access::OwnerOnly);
}

void CredentialVault::remove(const QString& name) { QFile::remove(pathOf(name)); }

Result<QString> CredentialVault::seal(const QString& name, const QString& secret) {
  const bool usesFile = _serviceKey.isEmpty();
  const auto key = usesFile ? fileKey() : _serviceKey;
  if (!key) return key.failure();
  const auto sealed = cipher::seal(*key, name.toUtf8(), secret.toUtf8());
  if (!sealed) return Failure(Failure::Other, "sealing failed");
  return (usesFile ? byFile : byService) + QString::fromLatin1(sealed->toBase64());
}

Result<QString> CredentialVault::unseal(const QString& name, const QString& sealed) {
  const auto key = sealed.startsWith(byFile) ? fileKey() : _serviceKey;
  if (!key) return key.failure();
  const auto bytes = QByteArray::fromBase64(sealed.section(u':', 2).toLatin1());
  const auto secret = cipher::open(*key, name.toUtf8(), bytes);
  if (!secret) return Failure(Failure::Unreadable, "no key fits");
  return QString::fromUtf8(*secret);
}

bool CredentialVault::isSealed(const QString& text) {
  return text.startsWith(byService) || text.startsWith(byFile);
}

Result<QByteArray> CredentialVault::fileKey() {
  if (!_fileKey.isEmpty()) return _fileKey;
  const QString path = _folder + keyFile;
  const auto stored = files::read(path);
  if (stored && stored->size() == cipher::keySize) return _fileKey = *stored;
  if (!stored && stored.failure().kind != Failure::NotFound) return stored;

  const QByteArray made = cipher::randomBytes(cipher::keySize);
  if (const auto written = files::writeAtomic(path, made, files::Access::OwnerOnly); !written)
    return written.failure();
  return _fileKey = made;
}

QString CredentialVault::pathOf(const QString& name) const {
  return _folder + u'/' + files::safeName(name) + ".sealed";
}
