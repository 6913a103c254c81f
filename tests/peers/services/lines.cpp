#include "peers/services/lines.h"

#include <algorithm>

bool Lines::take(Account account, const QString& stream, HttpCall& call) {
  auto& subscription = _accounts[account];
  auto& lines = subscription.lines;
  const auto clearClosed = [&] {
    lines.remove_if([&stream](const Line& line) {
      return line.closed && (line.stream == stream || line.closed->elapsed() >= 1s);
    });
  };
  clearClosed();
  const auto same = std::ranges::find(lines, stream, &Line::stream);
  if (subscription.isFull() && same != lines.end()) {
    same->call.lock()->drop();
    clearClosed();
  }
  if (subscription.isFull()) {
    ++subscription.refused;
    return false;
  }
  const auto line = lines.insert(lines.end(), {stream, call.weak_from_this(), std::nullopt});
  call.whenClosed([&subscription, line] { subscription.release(line); });
  return true;
}

int Lines::open(Account account) {
  const auto isOpen = [](const Line& line) { return !line.closed; };
  return int(std::ranges::count_if(_accounts[account].lines, isOpen));
}

void Lines::Subscription::release(std::list<Line>::iterator line) {
  const bool goesOnElsewhere = std::ranges::count(lines, line->stream, &Line::stream) > 1;
  if (goesOnElsewhere) {
    lines.erase(line);
  } else {
    line->closed.emplace();
  }
}
