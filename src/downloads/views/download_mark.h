#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

struct Download;

/// How far one title of the current source is downloaded.
class DownloadMark : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString itemId MEMBER _itemId NOTIFY changed)
  Q_PROPERTY(Stage stage READ stage NOTIFY changed)
  Q_PROPERTY(double progress READ progress NOTIFY changed)

public:
  enum Stage { Absent, Failed, Begun, Done };
  Q_ENUM(Stage)

  explicit DownloadMark(QObject* parent = nullptr);

  Stage stage() const;
  double progress() const;

signals:
  void changed();

private:
  const Download* record() const;

  QString _itemId;
};
