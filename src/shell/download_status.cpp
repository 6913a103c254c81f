#include "shell/download_status.h"

#include "ui/texts/i18n.h"

DownloadStatus::DownloadStatus(QObject* parent) : QObject(parent) {
  if (!shellHooks::watchDownloads) return;
  shellHooks::watchDownloads(this, [this](DownloadActivity activity) {
    _activity = activity;
    emit changed();
  });
}

QString DownloadStatus::text() const {
  if (_activity.state == DownloadActivity::State::Idle) return {};
  if (!isDownloading()) return I18n::l("Téléchargement en attente", "Download waiting");
  const QString text = I18n::l("Téléchargement", "Downloading");
  return _activity.progress ? u"%1 %2 %"_qs.arg(text).arg(qRound(*_activity.progress * 100)) : text;
}
