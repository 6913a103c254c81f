#include "downloads/downloads_pages.h"

#include "downloads/downloads.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"

void addDownloadsPages(Pages& pages) {
  pages.add("downloads", "Tavlo.Downloads", "DownloadsScreen");
  pages.add("download_confirm", "Tavlo.Downloads", "DownloadConfirm");
  pages.add("download_toast", "Tavlo.Downloads", "DownloadToast");
}

void startDownloads() {
  QObject::connect(&Downloads::get(), &Downloads::recordingStalled, &Pages::get(),
                   [](const QString& title, const QString& reason) {
                     showToast(
                         Toast{.text = title + u'\n' + reason, .duration = 10s, .icon = "warning"});
                   });
  Downloads::get().init();
}
