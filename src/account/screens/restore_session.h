#pragma once

#include "account/user_account.h"

#include <QtQml/qqmlregistration.h>

/// The way back for a device that has lost the key to its secrets. The gates take it away once
/// there is a source again, or the notice is dismissed.
class RestoreSession : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString explanation READ explanation CONSTANT)
  Q_PROPERTY(QString error MEMBER _error NOTIFY changed)
  Q_PROPERTY(bool busy MEMBER _isBusy NOTIFY changed)

public:
  explicit RestoreSession(QObject* parent = nullptr);

  QString explanation() const;
  Q_INVOKABLE void signIn() { detach(signInAndPull()); }
  Q_INVOKABLE void dismiss() { UserAccount::get().dismissLostSession(); }

signals:
  void changed();

private:
  QCoro::Task<> signInAndPull();

  const UserAccount::LostSession _lost;
  QString _error;
  bool _isBusy = false;
  Turn _life;
};
