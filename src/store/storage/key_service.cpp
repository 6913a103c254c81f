/*
 * Keeps the vault's key in the system's key store through QtKeychain, wrapping its signal-driven
 * jobs so that a coroutine can wait for them.
 */
#include "store/storage/key_service.h"

#include "base/files.h"

#include <qt6keychain/keychain.h>

namespace {

const QString serviceName = u"Tavlo"_qs;
const QString entryName = u"vault-key"_qs;

/// Starts a job, which deletes itself afterwards, and gives what `answer` takes from it.
template <class T, class Job, class Take> Pending<Result<T>> run(Job* job, Take answer) {
  const Pending<Result<T>> pending;
  job->setKey(entryName);
  QObject::connect(job, &Job::finished, job, [=] {
    if (job->error() == QKeychain::NoError) return pending.resolve(answer(*job));
    // CredentialVault makes a new key only after NotFound, so no other error may be reported as
    // that.
    const bool isAbsent = job->error() == QKeychain::EntryNotFound;
    pending.resolve(Failure(isAbsent ? Failure::NotFound : Failure::Other, job->errorString()));
  });
  job->start();
  return pending;
}

class Keychain : public KeyService {
  QCoro::Task<Result<QByteArray>> read() override {
    return asTask(run<QByteArray>(new QKeychain::ReadPasswordJob(serviceName), [](auto& job) {
      return QByteArray::fromHex(job.textData().toLatin1());
    }));
  }

  QCoro::Task<Result<>> write(QByteArray key) override {
    auto* job = new QKeychain::WritePasswordJob(serviceName);
    // The key is stored as text: 32 bytes become 64 hex digits, which read() turns back.
    job->setTextData(key.toHex());
    return asTask(run<std::monostate>(job, [](auto&) { return std::monostate(); }));
  }
};

} // namespace

std::shared_ptr<KeyService> KeyService::ofSystem() {
  // With null, CredentialVault::open() returns at once and the key file is used.
  return Paths::isRedirected() ? nullptr : std::make_shared<Keychain>();
}
