#pragma once

#include "base/turn.h"
#include "base/waiting.h"

#include <QtQml/qqmlregistration.h>

/// The words around the home's rows: the greeting above, the account's expiry below.
class HomeHeader : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of HomeSection")
  Q_PROPERTY(QString greeting READ greeting NOTIFY changed)
  Q_PROPERTY(QString profileName READ profileName NOTIFY changed)
  /// "Expires: 5 Jan 2027", or that the subscription has ended; empty when the provider doesn't
  /// tell.
  Q_PROPERTY(QString expiry READ expiry NOTIFY changed)

public:
  using QObject::QObject;

  static QString greetingAt(QTime time, const QString& name);

  /// Asks the provider. What it has said before stays until it answers.
  Q_INVOKABLE void learnExpiry();

  QString greeting() const { return greetingAt(Clock::now().time(), profileName()); }
  QString profileName() const;
  QString expiry() const;

signals:
  void changed();

private:
  QCoro::Task<> askExpiry();

  QDate _expiry;
  bool _hasExpired = false;
  SingleFlight<> _asking;
  Turn _life;
};
