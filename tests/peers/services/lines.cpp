#include "peers/services/lines.h"

#include <algorithm>

bool Lines::take(Account account, const QString& stream, HttpCall& call, bool goesOn) {
  auto& subscription = _accounts[account];
  auto& lines = subscription.lines;
  lines.remove_if([](const Line& line) { return line.closed && line.closed->elapsed() > 1min; });
  if (goesOn || !subscription.habits.countsConnections) subscription.takeOver(stream);
  if (subscription.isFull()) {
    ++subscription.refused;
    return false;
  }
  auto& line = lines.emplace_back(stream, call.weak_from_this());
  call.whenClosed([&] { subscription.release(line); });
  return true;
}

int Lines::open(Account account) {
  const auto isOpen = [](const Line& line) { return !line.closed; };
  return int(std::ranges::count_if(_accounts[account].lines, isOpen));
}

int Lines::told(Account account) {
  const auto& subscription = _accounts[account];
  const auto lag = subscription.habits.countLag;
  const auto wasOpen = [lag](const Line& line) {
    return line.opened.elapsed() >= lag && (!line.closed || line.closed->elapsed() < lag);
  };
  return subscription.strangers + int(std::ranges::count_if(subscription.lines, wasOpen));
}

bool Lines::Subscription::isFull() const {
  const auto counts = [this](const Line& line) {
    return !line.takenOver && (!line.closed || line.closed->elapsed() < habits.freedAfter);
  };
  return limit > 0 && strangers + std::ranges::count_if(lines, counts) >= limit;
}

void Lines::Subscription::takeOver(const QString& stream) {
  for (auto& line : lines) {
    if (line.stream != stream) continue;
    if (!line.closed && isFull()) line.call.lock()->drop();
    line.takenOver = line.closed.has_value();
  }
}

void Lines::Subscription::release(Line& line) {
  line.closed.emplace();
  const auto goesOnElsewhere = [&line](const Line& other) {
    return !other.closed && other.stream == line.stream;
  };
  line.takenOver = !habits.countsConnections && std::ranges::any_of(lines, goesOnElsewhere);
}
