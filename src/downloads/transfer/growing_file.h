#pragma once

#include <QFile>

/// A file that only ever grows: what comes again has to be what is there.
class GrowingFile {
public:
  enum Taken {
    All,
    Differs, ///< from what is there, at `at`
    DiskFull,
    Unwritable,
  };

  /// Makes the file, and its folder, where there is none. The next bytes are those from `at` on.
  bool open(const QString& path, qint64 at);
  Taken take(QByteArrayView piece);
  /// Forgets what follows, and goes on there.
  bool cut(qint64 size);
  void close() { _file.close(); }

  qint64 at() const { return _at; }
  qint64 size() const { return _size; }
  /// Since this object was made.
  qint64 added() const { return _added; }
  /// Where an open file can be deleted, writing to it goes on without a complaint.
  bool isThere() const;
  QFile& file() { return _file; }

private:
  QFile _file;
  qint64 _at = 0;
  qint64 _size = 0;
  qint64 _added = 0;
};
