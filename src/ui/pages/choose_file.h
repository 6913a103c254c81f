#pragma once

#include <QStandardPaths>
#include <QStringList>

#include "base/waiting.h"

struct FileQuestion {
  QString title;
  QString icon;
  QStringList patterns; ///< such as "*.csv"
  QStandardPaths::StandardLocation place = QStandardPaths::DownloadLocation;
};

/// Has the user choose one of his files with nothing but arrows and OK, which no desktop's own file
/// window can do. Gives its path; empty after BACK.
QCoro::Task<QString> chooseFile(FileQuestion question);
