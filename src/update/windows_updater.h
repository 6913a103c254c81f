#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "update/update_info.h"

class UpdateDownload;

/// Puts a package in place of the installed program. A running program can't overwrite its own
/// files on Windows, so a script does that after its end. What it needs of the system is given.
struct WindowsUpdater {
  QString temporaryFolder;
  QString executable;
  /// Starts a process that outlives this one.
  std::function<bool(const QString& program, const QStringList& arguments)> startDetached;
  /// Ends the program in good order.
  std::function<void()> exit;

  /// The path of the verified package, in a folder of its own. Without a checksum there is none.
  QCoro::Task<Result<QString>> download(UpdateInfo info,
                                        std::shared_ptr<UpdateDownload> transfer) const;
  QCoro::Task<Result<>> applyAndExit(QString zip) const;
  /// Removes the folders of earlier updates, and gives their number. One that is younger than half
  /// an hour stays: its script may still run, and its log may be wanted.
  QCoro::Task<int> cleanLeftovers() const;
};
