#include "shell/download_status.h"

#include "downloads/downloads.h"
#include "ui/texts/i18n.h"

namespace {

const Download* firstDownload(DlStatus status) {
  const auto items = Downloads::get().items();
  const auto found = std::ranges::find(items, status, &Download::status);
  return found == items.end() ? nullptr : *found;
}

} // namespace

DownloadStatus::DownloadStatus(QObject* parent) : QObject(parent) {
  connect(&Downloads::get(), &Downloads::changed, this, &DownloadStatus::changed);
  connect(&Downloads::get(), &Downloads::tick, this, &DownloadStatus::changed);
}

bool DownloadStatus::isDownloading() const { return firstDownload(DlStatus::downloading); }

double DownloadStatus::progress() const {
  const Download* current = firstDownload(DlStatus::downloading);
  return current && current->total > 0 ? current->progress() : -1;
}

QString DownloadStatus::text() const {
  if (!isDownloading())
    return firstDownload(DlStatus::queued)
               ? I18n::l("Téléchargement en attente", "Download waiting")
               : QString();
  const QString text = I18n::l("Téléchargement", "Downloading");
  return progress() < 0 ? text : u"%1 %2 %"_qs.arg(text).arg(qRound(progress() * 100));
}
