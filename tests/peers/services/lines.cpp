/*
 * Decides whether a call gets one of an account's connections, by the provider's habits. A call
 * that is let in leaves a line in the account's list, and its closing calls back to stamp that
 * line. Closed lines stay for a while, because both the limit and the count that is told look back
 * at them.
 */
#include "peers/services/lines.h"

#include <algorithm>

bool Lines::take(Account account, const QString& stream, HttpCall& call, Errand errand) {
  auto& subscription = _accounts[account];
  auto& lines = subscription.lines;
  lines.remove_if([](const Line& line) { return line.closed && line.closed->elapsed() > 1min; });
  const bool isLost = errand == Errand::GoOnInSession && subscription.hasLost(stream);
  if (errand == Errand::Begin) {
    subscription.streams.removeAll(stream);
    subscription.streams << stream;
  }
  if (errand != Errand::Begin || !subscription.habits.countsConnections)
    subscription.takeOver(stream);
  // Comes after the stream has taken over its own closed lines, so that these don't cost another
  // stream its place. A lost stream may not cut anybody.
  if (subscription.habits.latestWins && !isLost) subscription.makeRoom();
  if (isLost || subscription.isFull()) {
    ++subscription.refused;
    return false;
  }
  auto& line = lines.emplace_back(stream, call.weak_from_this());
  // The callback keeps references. They hold because the map and the list don't move their
  // elements, and a named stream's line leaves the list only after it has closed.
  call.whenClosed([&] { subscription.release(line); });
  return true;
}

void Lines::setLapse(Account account, std::optional<Lapse> lapse) {
  auto& subscription = _accounts[account];
  subscription.lapse = lapse;
  if (!lapse) return;
  for (auto& line : subscription.lines)
    if (const auto call = line.call.lock(); call && !line.closed) call->drop();
}

void Lines::occupy(Account account) {
  auto& subscription = _accounts[account];
  if (subscription.habits.latestWins) subscription.makeRoom();
  subscription.lines.emplace_back();
  subscription.streams << QString();
}

int Lines::open(Account account) {
  const auto isOpen = [](const Line& line) { return !line.closed && !line.isStrangers(); };
  return int(std::ranges::count_if(_accounts[account].lines, isOpen));
}

int Lines::told(Account account) {
  const auto& subscription = _accounts[account];
  const auto lag = subscription.habits.countLag;
  const auto wasOpen = [lag](const Line& line) {
    return line.isStrangers() ||
           (line.opened.elapsed() >= lag && (!line.closed || line.closed->elapsed() < lag));
  };
  return int(std::ranges::count_if(subscription.lines, wasOpen));
}

bool Lines::Subscription::isFull() const {
  const auto counts = [this](const Line& line) {
    return !line.takenOver && (!line.closed || line.closed->elapsed() < habits.freedAfter);
  };
  return limit > 0 && std::ranges::count_if(lines, counts) >= limit;
}

bool Lines::Subscription::hasLost(const QString& stream) const {
  // With a limit of 2 and streams A, B and C begun in that order, the last two are B and C, and A
  // has lost.
  return limit > 0 && !streams.last(std::min<qsizetype>(limit, streams.size())).contains(stream);
}

void Lines::Subscription::makeRoom() {
  // Oldest first, and only until there is room. A line that has closed but still counts gives up
  // its place without adding to the cuts.
  for (auto line = lines.begin(); isFull() && line != lines.end();) {
    const auto next = std::next(line);
    if (line->isStrangers()) {
      lines.erase(line);
      ++cut;
    } else {
      if (!line->closed) {
        line->call.lock()->drop();
        ++cut;
      }
      line->takenOver = true;
    }
    line = next;
  }
}

void Lines::Subscription::takeOver(const QString& stream) {
  for (auto& line : lines) {
    if (line.stream != stream) continue;
    if (!line.closed && isFull()) line.call.lock()->drop();
    line.takenOver = line.closed.has_value();
  }
}

void Lines::Subscription::release(Line& line) {
  // Stamped first, so that the search below doesn't find this line itself.
  line.closed.emplace();
  const auto goesOnElsewhere = [&line](const Line& other) {
    return !other.closed && other.stream == line.stream;
  };
  line.takenOver = !habits.countsConnections && std::ranges::any_of(lines, goesOnElsewhere);
}
