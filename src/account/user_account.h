#pragma once

#include "base/result.h"
#include "base/waiting.h"

#include <QObject>

class Store;

/// The optional account that this device is signed in to, and whose data the device holds. When
/// another account signs in, those data are parked until their owner returns.
class UserAccount : public QObject {
  Q_OBJECT

public:
  /// What the device was signed in to before it lost the key to its secrets.
  struct LostSession {
    QString email;
    int sources = 0;
  };

  /// The one of the process, on `Store::get()`.
  static UserAccount& get();
  /// Accounts need a backend; without one nothing of them is shown.
  static bool isOffered();

  explicit UserAccount(Store& store);
  /// Awaited once, after `Store::init`.
  QCoro::Task<> load();

  bool isSignedIn() const { return !_token.isEmpty(); }
  /// A secret. Empty while signed out.
  const QString& token() const { return _token; }
  /// The user's name at the backend. Empty while signed out.
  const QString& email() const { return _email; }
  /// Where the backend keeps the household's cloud copy. Empty while signed out.
  QString cloudKey() const;
  const std::optional<LostSession>& lostSession() const { return _lostSession; }
  /// The device had no account before, and hasn't yet heard what the household has decided.
  bool isJoining() const;
  void setJoining(bool isJoining);

  /// Whether signing in with this address would put another account's household aside.
  bool wouldParkDataFor(const QString& email) const;
  /// Fails with `Storage`, and changes nothing, when that household can't be put aside safely.
  QCoro::Task<Result<>> setAccount(QString token, QString email);
  /// The data stay on the device, and stay their owner's.
  void logout();
  void dismissLostSession();

signals:
  /// Signed in, signed out, or `lostSession` has ended.
  void changed();

private:
  bool holdsAHousehold() const;
  Result<> park(const QString& owner);
  QCoro::Task<> unpark(QString owner);
  void become(const QString& token, const QString& email);
  void followSources();
  void writeRestoreHint();

  Store& _store;
  QString _token;
  QString _email;
  std::optional<LostSession> _lostSession;
};
