#pragma once

#include "base/address.h"
#include "base/http.h"
#include "store/source.h"

/// The line to a Stalker-style portal: finds its API, passes as a set-top box, holds the token and
/// renews it. Its owner must outlive its tasks.
///
/// A portal keeps one session for each MAC address: to sign in anew ends that of another television
/// in the household, which then takes it back in the same way.
class StalkerSession {
public:
  /// Who wants to know. Viewers get their answer in any case. The program leaves the session where
  /// it is for some minutes after it was last taken back, and waits.
  enum class Asker { Viewer, Program };
  struct Patience {
    int tries;
    Millis timeout;
  };

  explicit StalkerSession(const Source& source);

  /// Opens a session unless one is held. Callers that overlap share one attempt.
  QCoro::Task<Result<>> connect();
  /// One call, after `connect`; gives the reply's "js". A lost session is renewed. `NotFound`
  /// for a question that this portal never answers.
  QCoro::Task<Result<Json>> get(Address::Query parameters, Patience patience = {3, 25s},
                                Asker asker = Asker::Viewer);

  /// What stays of a typed address without the portal's own pages.
  static QString stalkerBase(const QString& address);
  /// Six pairs in capitals, when there are twelve digits.
  static QString normMac(const QString& mac);

private:
  enum class OnRejection { GiveUp, TryAgain };

  QCoro::Task<Result<>> findPortal();
  QCoro::Task<Result<>> renew(QString lostToken, Asker asker);
  QCoro::Task<Result<Json>> call(QString api, Address::Query parameters, Patience patience,
                                 OnRejection onRejection);
  HttpHeaders headers() const;

  const QString _base;
  const QString _mac;
  QString _api;
  QString _token;
  std::optional<Millis> _renewedAt;
  SingleFlight<Result<>> _connecting;
};
