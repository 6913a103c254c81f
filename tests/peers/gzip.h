#pragma once

#include <QByteArray>

/// The bytes as a gzip file.
[[nodiscard]] QByteArray gzipped(QByteArray bytes);

/// A small gzip file that unpacks to `megabytes`.
[[nodiscard]] QByteArray gzipBomb(int megabytes);
