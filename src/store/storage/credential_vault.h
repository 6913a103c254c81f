#pragma once

#include "store/storage/key_service.h"

/// Secrets as sealed files in one folder. The key lies with the key service or, where there is
/// none, in a file that only its owner can read. Each sealed text names the key that it needs, so a
/// run in which the service is silent seals with the file's key and spoils nothing.
class CredentialVault {
public:
  explicit CredentialVault(QString folder, std::shared_ptr<KeyService> service = nullptr);

  /// Fetches the service's key; at the very first start it chooses where the key will lie.
  QCoro::Task<> open();

  /// Fails with `NotFound` when there is no such entry, with `Storage` when it can't be read just
  /// now, and with `Unreadable` when its key is missing or doesn't fit.
  Result<QString> read(const QString& name);
  Result<> write(const QString& name, const QString& secret);
  void remove(const QString& name);

  /// For a secret that is stored elsewhere, under `name`.
  Result<QString> seal(const QString& name, const QString& secret);
  Result<QString> unseal(const QString& name, const QString& sealed);
  static bool isSealed(const QString& text);

private:
  Result<QByteArray> fileKey();
  QString pathOf(const QString& name) const;

  QString _folder;
  std::shared_ptr<KeyService> _service;
  QByteArray _serviceKey;
  QByteArray _fileKey;
};
