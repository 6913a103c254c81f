#pragma once

#include "base/result.h"
#include "base/waiting.h"

/// A place outside the data folder that keeps the vault's key.
class KeyService {
public:
  virtual ~KeyService() = default;
  /// Fails with `NotFound` when the service answers but holds no key.
  virtual QCoro::Task<Result<QByteArray>> read() = 0;
  virtual QCoro::Task<Result<>> write(QByteArray key) = 0;

  /// The key store of the operating system; none when the data folder is redirected.
  static std::shared_ptr<KeyService> ofSystem();
};
