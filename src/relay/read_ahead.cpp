#include "relay/read_ahead.h"

#include "base/files.h"
#include "base/worker.h"

#include <QDir>
#include <QStorageInfo>

namespace {

/// Always left to the rest of the system.
constexpr qint64 reserve = 3 * GiB / 2;

QString prepared;
std::optional<qint64> pretended;

bool makeEmpty(const QString& path) {
  if (QFileInfo(path).isSymLink()) QFile::remove(path);
  QDir(path).removeRecursively(); // it removes a link, never what that points to
  return QDir().mkpath(path);
}

qint64 spare(qint64 free) { return std::max<qint64>(free - reserve, 0); }

} // namespace

QCoro::Task<> ReadAhead::init() {
  const QString path = Paths::cache(u"mpv-cache"_qs);
  if (co_await inBackground([path] { return makeEmpty(path); })) prepared = path;
}

QString ReadAhead::folder() { return prepared; }

QString ReadAhead::pieceFolder() {
  return prepared.isEmpty() ? QString() : QDir(prepared).filePath(u"prefetch"_qs);
}

QCoro::Task<std::optional<qint64>> ReadAhead::freeBytes() {
  return inBackground([path = prepared, pretended = pretended] {
    if (pretended) return pretended;
    const QStorageInfo drive(path);
    const qint64 free = drive.isValid() && drive.isReady() ? drive.bytesAvailable() : -1;
    return free < 0 ? std::nullopt : std::optional(free);
  });
}

void ReadAhead::pretendFree(qint64 bytes) { pretended = bytes; }

qint64 ReadAhead::titleBudget(std::optional<qint64> free) {
  return free ? std::min(spare(*free) * 7 / 10, 8 * GiB) : GiB;
}

qint64 ReadAhead::guessBudget(std::optional<qint64> free) {
  return free ? std::min(spare(*free) / 2, 3 * GiB / 2) : 512 * MiB;
}
