/*
 * Sums up the download list as a text, a flag and a progress value. Nothing is kept here: each
 * read searches the list again, and both signals of Downloads are passed on as changed.
 */
#include "shell/download_status.h"

#include "downloads/downloads.h"
#include "ui/texts/i18n.h"

namespace {

// A download under way that carries an error counts as waiting too, whatever its status.
bool isWaiting(const Download* download) {
  return download->isUnderWay() &&
         (download->status == DlStatus::queued || !download->error.isEmpty());
}

/// The first that gets its bytes.
const Download* current() {
  for (const Download* download : Downloads::get().items())
    if (download->isUnderWay() && !isWaiting(download)) return download;
  return nullptr;
}

} // namespace

DownloadStatus::DownloadStatus(QObject* parent) : QObject(parent) {
  connect(&Downloads::get(), &Downloads::changed, this, &DownloadStatus::changed);
  connect(&Downloads::get(), &Downloads::tick, this, &DownloadStatus::changed);
}

bool DownloadStatus::isDownloading() const { return current(); }

double DownloadStatus::progress() const {
  const Download* download = current();
  // Without a known total there is no share to show, hence -1, and text() leaves the percentage
  // out.
  return download && download->total > 0 ? download->progress() : -1;
}

QString DownloadStatus::text() const {
  if (!isDownloading())
    return std::ranges::any_of(Downloads::get().items(), isWaiting)
               ? I18n::l("Téléchargement en attente", "Download waiting")
               : QString();
  const QString text = I18n::l("Téléchargement", "Downloading");
  // A progress of 0.426 gives "Downloading 43 %".
  return progress() < 0 ? text : u"%1 %2 %"_qs.arg(text).arg(qRound(progress() * 100));
}
