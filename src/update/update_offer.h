#pragma once

#include "update/update_download.h"
#include "update/update_info.h"

#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// What the update's screen shows and does.
class UpdateOffer : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QVariant info READ info WRITE setInfo NOTIFY infoChanged)
  /// The user has asked for this screen, and may leave it whatever the update says.
  Q_PROPERTY(bool wasAskedFor MEMBER _wasAskedFor NOTIFY changed)
  Q_PROPERTY(QString version READ version NOTIFY infoChanged)
  Q_PROPERTY(Phase phase MEMBER _phase NOTIFY changed)
  /// From 0 to 1; negative while it is unknown.
  Q_PROPERTY(double progress READ progress NOTIFY changed)
  Q_PROPERTY(QString progressText READ progressText NOTIFY changed)
  /// Empty during the first attempt.
  Q_PROPERTY(QString attemptText READ attemptText NOTIFY changed)
  /// The words of the way out; empty while there is none.
  Q_PROPERTY(QString leaveText READ leaveText NOTIFY changed)

public:
  enum Phase { Idle, Downloading, Installing, Failed };
  Q_ENUM(Phase)

  ~UpdateOffer() override;

  QVariant info() const { return QVariant::fromValue(_info); }
  void setInfo(const QVariant& info);
  QString version() const { return _info.version; }
  double progress() const;
  QString progressText() const;
  QString attemptText() const;
  QString leaveText() const;

  Q_INVOKABLE void start();
  Q_INVOKABLE void cancelDownload();

signals:
  void infoChanged();
  void changed();

private:
  QCoro::Task<> update();
  void enter(Phase phase);

  UpdateInfo _info;
  bool _wasAskedFor = false;
  /// After a cancel or a failure: a broken update never locks the user out.
  bool _canLeave = false;
  Phase _phase = Idle;
  UpdateDownload::Progress _progress;
  std::shared_ptr<UpdateDownload> _download;
  Turn _turn;
};
