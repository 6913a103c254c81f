#include "base/files.h"

#include "base/pattern.h"

#include <QDir>
#include <QSaveFile>
#include <QStandardPaths>
#include <filesystem>
#include <mutex>

#ifdef Q_OS_WIN
#include <io.h>
#else
#include <unistd.h>
#endif

namespace {

std::mutex redirection;

QString& redirectedTo() {
  static QString folder = qEnvironmentVariable("TAVLO_DATA");
  return folder;
}

QString redirectedFolder() {
  const std::scoped_lock lock(redirection);
  return redirectedTo();
}

QString inside(const QString& folder, const QString& name) {
  QDir().mkpath(folder);
  return name.isEmpty() ? folder : folder + u'/' + name;
}

} // namespace

QString Paths::data(const QString& name) {
  return inside(isRedirected() ? redirectedFolder()
                               : QStandardPaths::writableLocation(QStandardPaths::AppDataLocation),
                name);
}

QString Paths::cache(const QString& name) {
  return inside(isRedirected() ? redirectedFolder() + "/cache"
                               : QStandardPaths::writableLocation(QStandardPaths::CacheLocation),
                name);
}

void Paths::redirect(const QString& folder) {
  const std::scoped_lock lock(redirection);
  redirectedTo() = folder;
}

bool Paths::isRedirected() { return !redirectedFolder().isEmpty(); }

Result<QByteArray> Files::read(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly))
    return Failure(file.exists() ? Failure::Storage : Failure::NotFound, file.errorString());
  QByteArray content = file.readAll();
  if (file.error() != QFile::NoError) return Failure(Failure::Storage, file.errorString());
  return content;
}

Result<> Files::writeAtomic(const QString& path, QByteArrayView content, Access access) {
  QDir().mkpath(QFileInfo(path).path());
  QSaveFile file(path);
  const bool written =
      file.open(QIODevice::WriteOnly) &&
      (access == Access::Usual || file.setPermissions(QFile::ReadOwner | QFile::WriteOwner)) &&
      file.write(content.data(), content.size()) == content.size() && file.flush() && file.commit();
  if (!written) return Failure(Failure::Storage, file.errorString());
  return {};
}

Result<> Files::flushToDisk(QFileDevice& file) {
#ifdef Q_OS_WIN
  const auto sync = _commit;
#else
  const auto sync = fsync;
#endif
  if (!file.flush()) return Failure(Failure::Storage, file.errorString());
  if (sync(file.handle()) != 0) return Failure(Failure::Storage, "flush to disk failed");
  return {};
}

Result<> Files::replace(const QString& from, const QString& to) {
  std::error_code error;
  std::filesystem::rename(from.toStdU16String(), to.toStdU16String(), error);
  if (error) return Failure(Failure::Storage, QString::fromLocal8Bit(error.message().c_str()));
  return {};
}

QString Files::safeName(const QString& id) {
  static const Pattern unsafe(u"[^A-Za-z0-9_-]");
  return unsafe.replaced(id, u"_");
}
