#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "ui/pictures/picture_key.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

/// Lets a large picture change only once the next is decoded, so that nobody sees it load. The
/// first is shown at once. With reduced effects, what is no longer shown leaves the memory.
class HeldPicture : public QObject, public QQmlParserStatus {
  Q_OBJECT
  Q_INTERFACES(QQmlParserStatus)
  QML_ELEMENT
  Q_PROPERTY(QString address READ address WRITE setAddress NOTIFY changed FINAL)
  /// These two as the `NetImage` that shows it has them.
  Q_PROPERTY(qreal pictureWidth MEMBER _pictureWidth NOTIFY changed FINAL)
  Q_PROPERTY(int bucket MEMBER _bucket NOTIFY changed FINAL)
  Q_PROPERTY(QString shown READ shown NOTIFY changed FINAL)
  /// `shown` is still the picture before.
  Q_PROPERTY(bool waiting READ isWaiting NOTIFY changed FINAL)

public:
  using QObject::QObject;

  /// The address of the 1280 pixels wide form of a movie database's picture; others as they are.
  Q_INVOKABLE static QString sharp(const QString& address);

  QString address() const { return _address; }
  void setAddress(const QString& address);
  QString shown() const { return _shown; }
  bool isWaiting() const { return _shown != _address; }

  void classBegin() override { _isComplete = false; }
  void componentComplete() override { _isComplete = true; }

signals:
  void changed();

private:
  QCoro::Task<> switchTo(QString address);
  void release(const QString& address) const;
  PictureKey keyOf(const QString& address) const;

  QString _address;
  QString _shown;
  qreal _pictureWidth = 0;
  int _bucket = 0;
  bool _isComplete = true;
  Turn _life;
};
