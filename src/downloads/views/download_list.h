#pragma once

#include "base/system_info.h"
#include "base/waiting.h"
#include "downloads/download.h"
#include "ui/lists/rows_model.h"

struct DownloadRow {
  Q_GADGET
  Q_PROPERTY(QString key MEMBER key)
  Q_PROPERTY(QVariant item MEMBER item)
  Q_PROPERTY(bool recording MEMBER recording)
  Q_PROPERTY(bool incomplete MEMBER incomplete)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString line MEMBER line)
  Q_PROPERTY(QString tone MEMBER tone)
  Q_PROPERTY(double progress MEMBER progress)
  Q_PROPERTY(QString action MEMBER action)

public:
  QString key;
  QVariant item;          ///< a `MediaItem`
  bool recording = false; ///< its cover is a channel's logo
  bool incomplete = false;
  QString title;
  QString line;
  QString tone;        ///< "waiting", "running", "done" or "failed"
  double progress = 0; ///< -1 for a running transfer of unknown size
  QString action;      ///< of its first button: "pause", "stop", "resume", "retry" or none

  static DownloadRow of(const Download& download);
  bool operator==(const DownloadRow&) const = default;
};

/// "0 MB", "1023 KB", "1.0 MB", "1.41 GB": fine enough to be seen moving.
QString fmtBytes(qint64 bytes);

/// The controller of `DownloadsView`: the records that the viewer may see, and the disk.
class DownloadList : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// While it isn't, nothing is followed.
  Q_PROPERTY(bool shown MEMBER _shown WRITE setShown NOTIFY changed)
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)
  Q_PROPERTY(bool hasFinished READ hasFinished NOTIFY changed)
  Q_PROPERTY(bool blockedByWifi READ blockedByWifi NOTIFY changed)
  /// Empty while the disk isn't known.
  Q_PROPERTY(QString spaceText READ spaceText NOTIFY changed)
  Q_PROPERTY(double spaceUsed READ spaceUsed NOTIFY changed)
  Q_PROPERTY(bool spaceLow READ isSpaceLow NOTIFY changed)

public:
  explicit DownloadList(QObject* parent = nullptr);

  void setShown(bool shown);
  Q_INVOKABLE void play(const QString& key);
  /// Does the row's `action`.
  Q_INVOKABLE void act(const QString& key);
  Q_INVOKABLE void remove(const QString& key);
  /// By so many rows; up when negative.
  Q_INVOKABLE void move(const QString& key, int rows);
  Q_INVOKABLE void clearFinished();

  RowsModelBase* rows() { return &_rows; }
  bool hasFinished() const;
  bool blockedByWifi() const;
  QString spaceText() const;
  double spaceUsed() const;
  bool isSpaceLow() const;

signals:
  void changed();

private:
  QCoro::Task<> refresh();
  void refreshFigures();
  QCoro::Task<> playIfAllowed(Download download);
  QCoro::Task<> measureDisk();

  bool _shown = false;
  RowsModel<DownloadRow, &DownloadRow::key> _rows{this};
  std::optional<SystemInfo::DiskSpace> _space;
  Turn _refreshing;
  Turn _measuring;
  Turn _playing;
};
