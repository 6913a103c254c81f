/*
 * Fetches a package into a temporary folder of its own and hands it to a PowerShell script that
 * outlives the program. `download` gives the path that `applyAndExit` expects, and the script is
 * written beside the zip. That folder has to survive the exit, so it is left for `cleanLeftovers`,
 * which runs before later downloads.
 */
#include "update/windows_updater.h"

#include "base/endpoints.h"
#include "base/files.h"
#include "base/worker.h"
#include "update/update_download.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTemporaryFile>

namespace {

const auto folderPrefix = u"tavlo_update_"_qs;

/// In a folder of the administrator's, the script would fail at file after file for hours.
bool canWriteBeside(const QString& executable) {
  // Tries a real file instead of reading permissions; it vanishes with the temporary object.
  return QTemporaryFile(QFileInfo(executable).path() + "/update_XXXXXX").open();
}

} // namespace

QCoro::Task<Result<QString>>
WindowsUpdater::download(UpdateInfo info, std::shared_ptr<UpdateDownload> transfer) const {
  if (info.sha256.isEmpty()) co_return Failure(Failure::Unreadable, "The update has no checksum");
  if (!canWriteBeside(executable))
    co_return Failure(Failure::Storage, "The program's folder can't be written");
  co_await cleanLeftovers();
  // Removes itself on each early return below, so a failed or cancelled transfer leaves nothing.
  QTemporaryDir folder(temporaryFolder + u'/' + folderPrefix + "XXXXXX");
  if (!folder.isValid()) co_return Failure(Failure::Storage, "No folder for the update");

  QString zip = folder.filePath("tavlo-windows.zip");
  const auto done = co_await transfer->download(info.url, zip, info.sha256);
  if (!done) co_return done.failure();
  // From here on the script needs the zip, after this program has ended.
  folder.setAutoRemove(false);
  co_return zip;
}

QCoro::Task<Result<>> WindowsUpdater::applyAndExit(QString zip) const {
  const QString script = QFileInfo(zip).dir().filePath("apply_update.ps1");
  const auto text = Files::read(":/update/apply_update.ps1");
  if (!text) co_return text.failure();
  if (auto written = Files::writeAtomic(script, *text); !written) co_return written;

  // No shell in between: cmd would read these paths in the OEM code page and expand their "%".
  const auto native = QDir::toNativeSeparators;
  QStringList arguments{"-NoProfile", "-ExecutionPolicy", "Bypass", "-WindowStyle", "Hidden"};
  // What follows the script's path after "-File" goes to the script, not to PowerShell.
  arguments << "-File" << native(script) << "-Zip" << native(zip) << "-InstallDir"
            << native(QFileInfo(executable).path()) << "-Exe" << native(executable);
  if (const QString site = Endpoints::get().site; !site.isEmpty()) arguments << "-Site" << site;
  // If the script doesn't start, the program keeps running and reports the failure.
  if (!startDetached("powershell.exe", arguments))
    co_return Failure(Failure::Other, "The update's script did not start");
  co_await delay(400ms);
  exit();
  co_return Result<>();
}

QCoro::Task<int> WindowsUpdater::cleanLeftovers() const {
  // Folder and limit are copied before the work leaves this thread. A folder of exactly 1800 s
  // already goes.
  return inBackground([parent = temporaryFolder, cutoff = Clock::now().addSecs(-1800)] {
    int removed = 0;
    // `removeRecursively` adds 1 for a folder that went completely and 0 otherwise.
    for (const QFileInfo& folder :
         QDir(parent).entryInfoList({folderPrefix + u'*'}, QDir::Dirs | QDir::NoSymLinks))
      if (folder.lastModified() <= cutoff) removed += QDir(folder.filePath()).removeRecursively();
    return removed;
  });
}
