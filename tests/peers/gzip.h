#pragma once

#include <QByteArray>

/// The bytes as a gzip file.
[[nodiscard]] QByteArray gzipped(QByteArray bytes);
