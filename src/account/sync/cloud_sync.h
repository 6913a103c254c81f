#pragma once

#include "account/sync/last_push.h"
#include "account/sync/sync_report.h"
#include "base/result.h"
#include "base/waiting.h"

#include <QObject>

class UserAccount;

/// Keeps the household the same on all devices of an account. The backend holds one document and
/// merges nothing, so every push stands on a pull of a moment ago, and the two never overlap.
///
/// A merge is worked out on a copy, off the interface thread, and takes effect in one step: and
/// only if household and account are still what they were. Nothing here fails, or shows anything.
class CloudSync : public QObject {
  Q_OBJECT

public:
  /// Where the documents lie, by their keys. The backend's are `backendCloud`.
  struct Cloud {
    std::function<QCoro::Task<Result<Json>>(QString key)> pull;
    std::function<QCoro::Task<bool>(QString key, Json document)> push;
  };

  /// The one of the process, with the backend.
  static CloudSync& get();
  CloudSync(Store& store, UserAccount& account, Cloud cloud,
            std::function<Millis()> clock = Clock::steady);

  /// True when the cloud copy was merged. Who asks while a pull runs shares it.
  QCoro::Task<bool> pull();
  /// One that doesn't get through is made up for after the next pull.
  QCoro::Task<> push();
  QCoro::Task<> sync();
  /// Gathers changes that follow each other closely, and holds back while a player is open.
  void pushSoon();
  /// Coming to the front pulls; behind other windows nothing is pulled.
  void setInFront(bool isInFront);

  /// The backend no longer takes this sign-in: nothing is synced until the user signs in again.
  bool isRefused() const { return _isRefused; }
  /// Signed in, but the cloud copy hasn't been asked for what it holds.
  bool isRestoring() const { return _isRestoring; }
  bool isPushPending() const { return _isPushPending; }
  bool isIdle() const { return _lastExchange.isResolved(); }

signals:
  /// `isRefused` or `isRestoring`.
  void changed();
  /// The household holds something that it didn't.
  void merged();

private:
  QCoro::Task<bool> inTurn(QCoro::Task<bool> (CloudSync::*exchange)());
  QCoro::Task<bool> pullAndCatchUp();
  QCoro::Task<bool> fetchAndMerge();
  QCoro::Task<bool> merge(std::shared_ptr<const Json> document);
  QCoro::Task<bool> send();
  bool isWithin(const std::optional<Millis>& then, Millis span) const;
  void set(bool& state, bool value);
  void followAccount();
  void pushAsScheduled();

  Store& _store;
  UserAccount& _account;
  const Cloud _cloud;
  const std::function<Millis()> _clock;
  SyncReport _report{_store};
  LastPush _lastPush{_store};

  QString _key; ///< empty while signed out
  Pending<> _lastExchange;
  SingleFlight<bool> _pull;
  std::optional<Millis> _pulledAt;
  std::optional<Millis> _mergeFailedAt;
  std::optional<Millis> _lastPushAt;
  bool _isRefused = false;
  bool _isRestoring = false;
  bool _isPushPending = false;
  bool _isInFront = true;
  Timer _pushTimer;
  Timer _pullTimer;
  Timer _afterPlayback;
  Turn _session; ///< of one account
};

/// The documents that the backend keeps. A pull fails with status 401 once the sign-in that the key
/// stands for was withdrawn.
CloudSync::Cloud backendCloud();
