#pragma once

#include <QByteArray>
#include <QString>

/// The fetched pictures on disk, named by the hash of their address. Qt's own disk cache would not
/// serve them, since providers send no expiry. All of these block, and any thread may call.
namespace PictureFiles {

/// Empty when the picture isn't stored.
QByteArray read(const QString& address);
/// A picture that can't be stored is simply fetched again.
void write(const QString& address, const QByteArray& bytes);
/// Removes what is older than 30 days, then the oldest until 500 MiB remain.
void trim();

} // namespace PictureFiles
