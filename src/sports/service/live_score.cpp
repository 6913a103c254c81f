/*
 * Fetches the fixtures once, then looks every two minutes for a match under way and builds its
 * line of text. Without fixtures no timer is started.
 */
#include "sports/service/live_score.h"

#include "sports/service/sports_tonight.h"

LiveScore::LiveScore(QObject* parent) : QObject(parent) { detach(start()); }

QCoro::Task<> LiveScore::start() {
  const auto alive = _turn.now();
  const auto fixtures = co_await SportsTonight::fixtures();
  if (!alive() || !fixtures || fixtures->isEmpty()) co_return;
  _fixtures = *fixtures;
  _timer.every(120s, [this] { detach(tick()); });
  co_await tick();
}

QCoro::Task<> LiveScore::tick() {
  // A tick that is still waiting gives way to the newer one, so an old score can't overwrite a
  // later one.
  const auto wanted = _turn.next();
  std::optional<SportScore> score;
  if (const auto match = SportsTonight::underWay(_fixtures, Clock::now()))
    score = co_await SportsDb::score(match->id);
  if (!wanted()) co_return;
  // No match, a failed request or a missing score all lead to an empty text.
  const bool counts = score && score->homeScore && score->awayScore && !score->notStarted();
  const QString text = counts ? score->line() + " · " + score->state() : QString();
  if (std::exchange(_text, text) != text) emit changed();
}
