#pragma once

#include <QByteArray>

/// The bytes as a gzip file.
QByteArray gzipped(QByteArray bytes);

/// A small gzip file that unpacks to `megabytes`.
QByteArray gzipBomb(int megabytes);
