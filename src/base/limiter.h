#pragma once

#include "base/waiting.h"

/// Lets only a few requests be under way at a time; the others wait for a place. One thread only.
///
///     const auto place = co_await _requests.enter(wanted);
///     if (!place) co_return;
///     co_await Http::fetch(request); // the place is left with the scope
class Limiter {
  struct Queue;

public:
  enum Order { OldestFirst, NewestFirst };

  struct Rules {
    std::function<int()> places; ///< asked anew whenever one may be given
    Order order = OldestFirst;
    size_t mostWaiting = 0; ///< beyond it the oldest is turned away; 0: no bound
  };

  /// False for who was turned away. It may outlive its limiter.
  class Place {
  public:
    Place() = default;
    Place(Place&&) noexcept = default;
    Place& operator=(Place&& other) noexcept;
    ~Place() { leave(); }

    explicit operator bool() const { return bool(_queue); }
    void leave();

  private:
    friend Queue;
    std::shared_ptr<Queue> _queue;
  };

  explicit Limiter(int places, Order order = OldestFirst);
  explicit Limiter(Rules rules);
  /// Turns away all who wait.
  ~Limiter();
  Q_DISABLE_COPY_MOVE(Limiter)

  /// At once when a place is free. `wanted` is asked while one waits, and last when the place is
  /// given: false turns the caller away.
  [[nodiscard]] Pending<Place> enter(std::function<bool()> wanted = {});

private:
  std::shared_ptr<Queue> _queue;
};
