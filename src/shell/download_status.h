#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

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

  QString text() const;
  bool isDownloading() const;
  double progress() const;

signals:
  void changed();
};
