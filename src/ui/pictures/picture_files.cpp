/*
 * Keeps each picture as one file in a flat cache folder. Failures to read or write are not
 * reported.
 */
#include "ui/pictures/picture_files.h"

#include "base/clock.h"
#include "base/files.h"

#include <QCryptographicHash>
#include <QDir>

namespace {

QString folder() { return Paths::cache(u"pictures"_qs); }

QString fileOf(const QString& address) {
  const auto hash = QCryptographicHash::hash(address.toUtf8(), QCryptographicHash::Sha256);
  // 20 of the 32 bytes give a name of 40 hex digits, whatever characters the address has.
  return folder() + u'/' + QString::fromLatin1(hash.first(20).toHex());
}

} // namespace

QByteArray PictureFiles::read(const QString& address) {
  return Files::read(fileOf(address)).valueOr({});
}

void PictureFiles::write(const QString& address, const QByteArray& bytes) {
  std::ignore = Files::writeAtomic(fileOf(address), bytes);
}

void PictureFiles::trim() {
  const auto oldest = Clock::now().addDays(-30);
  qint64 room = qint64(500) << 20;
  // Sorted newest first, so the newest files use up the room and those after them go.
  for (const auto& file : QDir(folder()).entryInfoList(QDir::Files, QDir::Time)) {
    room -= file.size();
    if (room < 0 || file.lastModified() < oldest) QFile::remove(file.filePath());
  }
}
