#include "base/limiter.h"

#include <deque>

struct Limiter::Queue : std::enable_shared_from_this<Queue> {
  struct Waiter {
    Pending<Place> answer;
    std::function<bool()> wanted;

    /// Tells whether it has given up.
    bool giveUpIfUnwanted() const {
      if (wanted && !wanted()) answer.resolve();
      return answer.isResolved();
    }
  };

  Waiter take(Order order) {
    Waiter waiter = std::move(order == OldestFirst ? waiting.front() : waiting.back());
    order == OldestFirst ? waiting.pop_front() : waiting.pop_back();
    return waiter;
  }

  void admit() {
    while (!waiting.empty() && taken < rules.places()) {
      const Waiter next = take(rules.order);
      if (next.giveUpIfUnwanted()) continue;
      ++taken;
      Place place;
      place._queue = shared_from_this();
      next.answer.resolve(std::move(place));
    }
  }

  Rules rules;
  std::deque<Waiter> waiting; ///< oldest first
  int taken = 0;
};

Limiter::Place& Limiter::Place::operator=(Place&& other) noexcept {
  leave();
  _queue = std::move(other._queue);
  return *this;
}

void Limiter::Place::leave() {
  if (const auto queue = std::exchange(_queue, nullptr)) {
    --queue->taken;
    queue->admit();
  }
}

Limiter::Limiter(int places, Order order) : Limiter({[places] { return places; }, order}) {}

Limiter::Limiter(Rules rules) : _queue(std::make_shared<Queue>()) {
  _queue->rules = std::move(rules);
}

Limiter::~Limiter() {
  for (const auto& waiter : std::exchange(_queue->waiting, {})) waiter.answer.resolve();
}

Pending<Limiter::Place> Limiter::enter(std::function<bool()> wanted) {
  const Pending<Place> answer;
  std::erase_if(_queue->waiting, std::mem_fn(&Queue::Waiter::giveUpIfUnwanted));
  _queue->waiting.push_back({answer, std::move(wanted)});
  _queue->admit();
  if (const size_t most = _queue->rules.mostWaiting; most > 0 && _queue->waiting.size() > most)
    _queue->take(OldestFirst).answer.resolve();
  return answer;
}
