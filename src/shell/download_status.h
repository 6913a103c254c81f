#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

#include "shell/hooks.h"

/// What the download chip says.
class DownloadStatus : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// Empty when nothing is downloaded or waits.
  Q_PROPERTY(QString text READ text NOTIFY changed)
  Q_PROPERTY(bool downloading READ isDownloading NOTIFY changed)
  /// 0 to 1, or -1 when it isn't known.
  Q_PROPERTY(double progress READ progress NOTIFY changed)

public:
  explicit DownloadStatus(QObject* parent = nullptr);

  [[nodiscard]] QString text() const;
  [[nodiscard]] bool isDownloading() const {
    return _activity.state == DownloadActivity::State::Downloading;
  }
  [[nodiscard]] double progress() const { return _activity.progress.value_or(-1); }

signals:
  void changed();

private:
  DownloadActivity _activity;
};
