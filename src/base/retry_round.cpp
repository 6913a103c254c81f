/*
 * Gathers actions that wait for a network and runs them together when one shared timer fires. The
 * first action of a round starts the timer, and later ones join it.
 */
#include "base/retry_round.h"

#include <QCoreApplication>
#include <QPointer>

namespace {

struct Round : QObject {
  using QObject::QObject;
  Timer timer;
  std::vector<std::pair<QPointer<QObject>, std::function<void()>>> waiting;
};

} // namespace

void onNextRetry(QObject* owner, std::function<void()> action) {
  static QPointer<Round> round;
  if (!round) round = new Round(qApp);
  round->waiting.emplace_back(owner, std::move(action));
  if (round->timer.isActive()) return;
  round->timer.once(retryRoundEvery, [] {
    // The list is emptied before its actions run, so an action that asks again joins a new list
    // instead of changing the one being walked.
    for (const auto& [owner, action] : std::exchange(round->waiting, {}))
      if (owner) action();
  });
}
