#pragma once

#include <list>
#include <map>

#include "base/http_server.h"
#include "peers/logins.h"
#include "peers/stopwatch.h"

/// The providers' connection limits, and whose subscription has ended.
class Lines {
public:
  /// 0 for no limit.
  void setLimit(Account account, int limit) { _accounts[account].limit = limit; }
  int limit(Account account) { return _accounts[account].limit; }
  void setHabits(Account account, LineHabits habits) { _accounts[account].habits = habits; }

  /// A seek or the next segment goes on: it takes over its stream's line however the provider
  /// counts. Within a session it does so only until a later stream has taken that line.
  enum class Errand { Begin, GoOn, GoOnInSession };
  /// Gives the call a line until it closes; false when there is none.
  [[nodiscard]] bool take(Account account, const QString& stream, HttpCall& call, Errand errand);
  bool latestWins(Account account) { return _accounts[account].habits.latestWins; }
  Refusal refusal(Account account) { return _accounts[account].habits.refusal; }
  /// Its streams are closed. None renews the subscription.
  void setLapse(Account account, std::optional<Lapse> lapse);
  const std::optional<Lapse>& lapse(Account account) { return _accounts[account].lapse; }

  /// Somebody in another house starts to watch, and all of them stop.
  void occupy(Account account);
  void vacate(Account account) {
    _accounts[account].lines.remove_if([](const Line& line) { return line.isStrangers(); });
  }

  /// Without the strangers.
  [[nodiscard]] int open(Account account);
  /// What the panel tells, with them.
  int told(Account account);
  int refused(Account account) { return _accounts[account].refused; }
  /// Streams, and strangers, that lost their line to a later one.
  int cut(Account account) { return _accounts[account].cut; }

private:
  struct Line {
    QString stream;
    std::weak_ptr<HttpCall> call;
    Stopwatch opened;
    std::optional<Stopwatch> closed;
    bool takenOver = false;

    bool isStrangers() const { return stream.isEmpty(); }
  };

  struct Subscription {
    int limit = 0;
    LineHabits habits;
    std::optional<Lapse> lapse;
    int refused = 0;
    int cut = 0;
    std::list<Line> lines;
    QStringList streams; ///< the one that has asked for a line last at the end

    bool isFull() const;
    bool hasLost(const QString& stream) const;
    void takeOver(const QString& stream);
    void makeRoom();
    void release(Line& line);
  };

  std::map<Account, Subscription> _accounts;
};
