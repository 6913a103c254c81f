#pragma once

#include "base/waiting.h"

/// The two entries of the settings. Each asks what it needs, and tells how it went.
namespace Backup {

/// The downloads folder, else the documents folder.
QString folder();

QCoro::Task<> askToExport();
/// Offers the backups of `folder`, the newest first. Whoever has limits needs an adult for that.
QCoro::Task<> askToImport();

} // namespace Backup
