#pragma once

#include <list>
#include <map>

#include "base/http_server.h"
#include "peers/logins.h"
#include "peers/stopwatch.h"

/// The providers' connection limits. A new request for the same stream takes over the line of the
/// old one at once, as a seek needs; another stream gets it one second after the old one closed.
class Lines {
public:
  /// 0 for no limit.
  void setLimit(Account account, int limit) { _accounts[account].limit = limit; }
  [[nodiscard]] int limit(Account account) { return _accounts[account].limit; }

  /// Gives the call a line until it closes; false when there is none.
  [[nodiscard]] bool take(Account account, const QString& stream, HttpCall& call);
  /// Somebody in another house starts to watch, and all of them stop.
  void occupy(Account account) { ++_accounts[account].strangers; }
  void vacate(Account account) { _accounts[account].strangers = 0; }

  /// Without the strangers.
  [[nodiscard]] int open(Account account);
  /// With them.
  [[nodiscard]] int active(Account account) { return open(account) + _accounts[account].strangers; }
  [[nodiscard]] int refused(Account account) { return _accounts[account].refused; }

private:
  struct Line {
    QString stream;
    std::weak_ptr<HttpCall> call;
    std::optional<Stopwatch> closed;
  };

  struct Subscription {
    int limit = 0;
    int strangers = 0;
    int refused = 0;
    std::list<Line> lines;

    [[nodiscard]] bool isFull() const {
      return limit > 0 && strangers + std::ssize(lines) >= limit;
    }
    void release(std::list<Line>::iterator line);
  };

  std::map<Account, Subscription> _accounts;
};
