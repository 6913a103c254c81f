/*
 * Registers the download screens, and shows a toast when a recording stalls.
 */
#include "downloads/downloads_pages.h"

#include "downloads/downloads.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"

namespace {

/// Says why a recording gets nothing. A wait is no news any more once it is over.
void showStall(const QString& title, const QString& reason) {
  showToast(Toast{.text = title + u'\n' + reason, .duration = 10s, .icon = "warning"});
  Page* const toast = Pages::get().toast();
  const auto isWaiting = [reason] {
    return std::ranges::any_of(Downloads::get().items(), [&](const Download* record) {
      return record->isUnderWay() && record->error == reason;
    });
  };
  if (!toast || !isWaiting()) return;
  // The toast is the connection's context, so the connection ends with it. A recording that has
  // failed isn't under way, and its toast simply runs its 10 s.
  QObject::connect(&Downloads::get(), &Downloads::changed, toast, [toast, isWaiting] {
    if (!isWaiting()) toast->close();
  });
}

} // namespace

void addDownloadsPages(Pages& pages) {
  pages.add("downloads", "Tavlo.Downloads", "DownloadsScreen");
  pages.add("download_confirm", "Tavlo.Downloads", "DownloadConfirm");
  pages.add("download_toast", "Tavlo.Downloads", "DownloadToast");
}

void startDownloads() {
  // Connected before `init`, which may already start transfers.
  QObject::connect(&Downloads::get(), &Downloads::recordingStalled, &Pages::get(), showStall);
  Downloads::get().init();
}
