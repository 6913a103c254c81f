#include "downloads/transfer/growing_file.h"

#include <QDir>
#include <algorithm>

bool GrowingFile::open(const QString& path, qint64 at) {
  _file.close();
  _file.setFileName(path);
  QDir().mkpath(QFileInfo(path).path());
  if (!_file.open(QFile::ReadWrite | QFile::Unbuffered)) return false;
  _size = _file.size();
  _at = std::min(at, _size);
  return true;
}

GrowingFile::Taken GrowingFile::take(QByteArrayView piece) {
  if (const qint64 known = std::min(_size - _at, qint64(piece.size())); known > 0) {
    if (!_file.seek(_at)) return Unwritable;
    const QByteArray there = _file.read(known);
    const auto same = std::ranges::mismatch(there, piece.first(there.size())).in1 - there.begin();
    _at += same;
    if (same < known) return there.size() < known ? Unwritable : Differs;
    piece = piece.sliced(known);
  }
  if (piece.isEmpty()) return All;
  if (!_file.seek(_size)) return Unwritable;
  const qint64 written = _file.write(piece.data(), piece.size());
  if (written < 0) return _file.error() == QFile::ResourceError ? DiskFull : Unwritable;
  _added += written;
  _at = _size += written;
  // A disk that fills up takes what fits, without a complaint.
  return written < piece.size() ? DiskFull : All;
}

bool GrowingFile::cut(qint64 size) {
  if (!_file.resize(size)) return false;
  _at = _size = size;
  return true;
}

bool GrowingFile::isThere() const {
  return !_file.isOpen() || QFileInfo(_file.fileName()).size() == _size;
}
