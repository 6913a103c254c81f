#pragma once

#include "base/json.h"
#include "base/waiting.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

struct AuthResult;

/// Signing in, creating an account, confirming its address and resetting its password. The backend
/// checks everything; nothing that was typed is ever cleared.
class AccountForm : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Mode mode MEMBER _mode WRITE setMode NOTIFY changed)
  Q_PROPERTY(QString email MEMBER _email NOTIFY changed)
  /// Grows when the address comes from elsewhere than the keyboard.
  Q_PROPERTY(int emailRevision MEMBER _emailRevision NOTIFY changed)
  Q_PROPERTY(QString password MEMBER _password NOTIFY changed)
  Q_PROPERTY(QString code MEMBER _code NOTIFY changed)
  Q_PROPERTY(bool asksForCode READ asksForCode NOTIFY changed)
  Q_PROPERTY(bool wantsBeta MEMBER _wantsBeta NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  /// The label of the main button.
  Q_PROPERTY(QString action READ action NOTIFY changed)
  Q_PROPERTY(QString info MEMBER _info NOTIFY changed)
  Q_PROPERTY(QString error MEMBER _error NOTIFY changed)
  Q_PROPERTY(bool busy MEMBER _isBusy NOTIFY changed)

public:
  enum Mode { Login, Register, Verify, ResetRequest, Reset };
  Q_ENUM(Mode)

  explicit AccountForm(QObject* parent = nullptr);

  void setMode(Mode mode);
  bool asksForCode() const { return _mode == Verify || _mode == Reset; }
  QString title() const;
  QString action() const;

  Q_INVOKABLE void submit();
  Q_INVOKABLE void resend() { detach(askForNewCode()); }
  /// Drops the request that runs: the screen is closing.
  Q_INVOKABLE void cancel() { _life.end(); }

signals:
  void changed();
  void signedIn(bool isNewAccount);

private:
  QCoro::Task<AuthResult> post() const;
  QCoro::Task<> send();
  QCoro::Task<> signIn(QString token, QString email);
  QCoro::Task<> askForNewCode();
  void goOnWith(Mode mode, const QString& info);
  void stop(const QString& error);

  Mode _mode = Login;
  QString _email;
  int _emailRevision = 0;
  QString _password;
  QString _code;
  bool _wantsBeta = false;
  QString _registeredEmail; ///< of an account that was created in this form
  QString _info;
  QString _error;
  bool _isBusy = false;
  bool _offersRetry = false;
  Turn _life;
};

using AuthMode = AccountForm::Mode;

enum class SignIn { None, ToAnAccount, ToANewAccount };
/// Shows the account screen until it closes. Whoever has limits needs an adult for that; after a
/// lost session only once they sign in to another account than its own.
QCoro::Task<SignIn> openAccount(AuthMode mode, QString email = {});
/// The same, and tells the diagnostics where the user came from. True when somebody is signed in.
QCoro::Task<bool> openAccountFrom(AuthMode mode, QString from);
