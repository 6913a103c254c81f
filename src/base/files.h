#pragma once

#include "base/result.h"

#include <QByteArray>

class QFileDevice;

/// Where the program keeps its files. Any thread may ask.
namespace Paths {

/// The folder of all stored state, or a name inside it. The folder exists.
QString data(const QString& name = {});
/// The folder of what can be fetched again, or a name inside it. The folder exists.
QString cache(const QString& name = {});
/// Keeps all files below `folder`, as the variable TAVLO_DATA does: for tests and the demo.
void redirect(const QString& folder);
/// Then nothing outside the folder may be touched, the system's key store included.
bool isRedirected();

} // namespace Paths

/// These block: keep large files off the interface thread.
namespace Files {

/// Fails with `NotFound` when there is no such file, else with `Storage`.
Result<QByteArray> read(const QString& path);

enum class Access { Usual, OwnerOnly };
/// Writes beside, flushes to the disk, renames: readers find the old content or the new, and a
/// failure leaves the old. Makes the folder when it is missing.
Result<> writeAtomic(const QString& path, QByteArrayView content, Access access = Access::Usual);
/// Waits until what was written to the open file is on the disk.
Result<> flushToDisk(QFileDevice& file);
/// Renames in one step, over `to` if that exists.
Result<> replace(const QString& from, const QString& to);

/// An id as part of a file name: all but ASCII letters, digits, "_" and "-" becomes "_".
QString safeName(const QString& id);

} // namespace Files
