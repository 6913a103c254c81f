#pragma once

// What the title pages put around `Downloads::start`.

#include "base/system_info.h"
#include "base/waiting.h"
#include "downloads/download.h"

#include <QtQml/qqmlregistration.h>

/// Asks, queues the title if the answer is yes and that is still `wanted`, and says `added`.
QCoro::Task<> offerDownload(DownloadWish wish, QString added, std::function<bool()> wanted);
/// A toast that takes the focus, and leads to the downloads.
void showDownloadSnack(const QString& message);

/// The figures of the question before a download.
class DownloadEstimate : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// Setting it starts the measuring. Empty where the provider can't be asked now.
  Q_PROPERTY(QString url MEMBER _url WRITE setUrl NOTIFY changed)
  Q_PROPERTY(bool loading MEMBER _loading NOTIFY changed)
  Q_PROPERTY(QString size READ sizeText NOTIFY changed)
  /// These two are empty where they aren't known.
  Q_PROPERTY(QString free READ freeText NOTIFY changed)
  Q_PROPERTY(QString after READ afterText NOTIFY changed)
  Q_PROPERTY(bool almostFull READ isAlmostFull NOTIFY changed)

public:
  using QObject::QObject;

  void setUrl(const QString& url);
  void show(qint64 size, std::optional<SystemInfo::DiskSpace> space);

  QString sizeText() const;
  QString freeText() const;
  QString afterText() const;
  bool isAlmostFull() const;

signals:
  void changed();

private:
  QCoro::Task<> measure();

  QString _url;
  bool _loading = true;
  qint64 _size = 0;
  std::optional<SystemInfo::DiskSpace> _space;
  Turn _measuring;
};
