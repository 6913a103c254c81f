#pragma once

#include "base/waiting.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The account as the settings show it: in their banner and in its tile.
class AccountStatus : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// Not to whoever has limits, and not without a backend.
  Q_PROPERTY(bool showsBanner READ showsBanner NOTIFY changed)
  Q_PROPERTY(bool signedIn READ isSignedIn NOTIFY changed)
  /// Signed in, but the backend wants the password again.
  Q_PROPERTY(bool expired READ isExpired NOTIFY changed)
  /// What the account holds is on its way here.
  Q_PROPERTY(bool restoring READ isRestoring NOTIFY changed)
  Q_PROPERTY(QString email READ email NOTIFY changed)

public:
  explicit AccountStatus(QObject* parent = nullptr);

  static bool showsBanner();
  static bool isSignedIn();
  static bool isExpired();
  static bool isRestoring();
  static QString email();

  Q_INVOKABLE void registerFromBanner();
  Q_INVOKABLE void signInFromBanner();
  /// To the same account once it has expired, else to any.
  Q_INVOKABLE static void signIn();
  /// Asks first whether that is meant, and whoever has limits for an adult.
  Q_INVOKABLE void signOut();

signals:
  void changed();
};

/// The signed-in user's wish to test new versions.
class BetaRequest : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool canAsk READ canAsk NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString text READ text NOTIFY changed)
  Q_PROPERTY(bool busy MEMBER _isBusy NOTIFY changed)
  Q_PROPERTY(bool failed MEMBER _hasFailed NOTIFY changed)

public:
  explicit BetaRequest(QObject* parent = nullptr);

  bool canAsk() const { return _status != u"pending" && _status != u"beta"; }
  QString title() const;
  QString text() const;
  Q_INVOKABLE void ask();

signals:
  void changed();

private:
  QString _status; ///< the backend's word
  bool _isBusy = false;
  bool _hasFailed = false;
  Turn _question;
};
