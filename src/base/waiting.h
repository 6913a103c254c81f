#pragma once

// What coroutines wait for. A coroutine takes its parameters by value; a lambda with captures is
// never itself a coroutine; after every wait ask a `Turn` whether the answer is still wanted.
// Mind that this version of QCoro moves out of whatever `co_return` names, members too: hand back
// a member as `std::as_const(_member)`.

#include "base/app_log.h"
#include "base/clock.h"
#include "base/turn.h"

#include <QCoroTask>
#include <coroutine>
#include <exception>
#include <vector>

/// Runs `action` on this thread in a later turn of its event loop.
void later(std::function<void()> action);

/// The answer of what gives none. (A task can't give `std::monostate`: QCoro uses that itself.)
struct Nothing {};

/// An answer that is still to come. Copies share it; any number of coroutines of one thread may
/// `co_await` it. They go on in a later turn of the event loop, never inside `resolve`.
template <class T = Nothing> class Pending {
public:
  /// The first answer counts.
  void resolve(T value = {}) const {
    if (isResolved()) return;
    _state->value.emplace(std::move(value));
    wake();
  }
  /// There will be no answer: whoever waits gets the exception.
  void fail(std::exception_ptr error) const {
    if (isResolved()) return;
    _state->error = std::move(error);
    wake();
  }
  bool isResolved() const { return _state->value || _state->error; }

  bool await_ready() const { return isResolved(); }
  void await_suspend(std::coroutine_handle<> waiter) const { _state->waiters.push_back(waiter); }
  T await_resume() const {
    if (_state->error) std::rethrow_exception(_state->error);
    if constexpr (std::is_copy_constructible_v<T>)
      return *_state->value;
    else
      return std::move(*_state->value);
  }

private:
  struct State {
    std::optional<T> value;
    std::exception_ptr error;
    std::vector<std::coroutine_handle<>> waiters;
  };
  void wake() const {
    for (const auto waiter : std::exchange(_state->waiters, {})) later(waiter);
  }
  std::shared_ptr<State> _state = std::make_shared<State>();
};

/// What a task gives, with `Nothing` for nothing.
template <class T> using Answer = std::conditional_t<std::is_void_v<T>, Nothing, T>;

/// Lets a task run on without waiting for it. An exception that it throws goes to the journal.
void detach(QCoro::Task<> task);

/// Hands a task's answer to `then`, which must itself see that what it touches still lives.
template <class T, class Then> void whenDone(QCoro::Task<T> task, Then then) {
  detach([](QCoro::Task<T> task, Then then) -> QCoro::Task<> {
    if constexpr (std::is_void_v<T>) {
      co_await std::move(task);
      then(Nothing{});
    } else {
      then(co_await std::move(task));
    }
  }(std::move(task), std::move(then)));
}

template <class T> void detach(QCoro::Task<T> task) {
  whenDone(std::move(task), [](const auto&) {});
}

/// The same, where others wait for the answer: `failed` gets the exception that a task throws.
template <class T, class Then, class Failed>
void whenDone(QCoro::Task<T> task, Then then, Failed failed) {
  detach([](QCoro::Task<T> task, Then then, Failed failed) -> QCoro::Task<> {
    std::optional<Answer<T>> answer;
    try {
      if constexpr (std::is_void_v<T>)
        co_await std::move(task);
      else
        answer.emplace(co_await std::move(task));
    } catch (...) {
      co_return failed(std::current_exception());
    }
    if constexpr (std::is_void_v<T>) answer.emplace();
    then(std::move(*answer));
  }(std::move(task), std::move(then), std::move(failed)));
}

/// The task's answer, or `otherwise` when it throws: for what must go on in any case. The exception
/// goes to the journal.
template <class T> QCoro::Task<T> answerOr(std::type_identity_t<T> otherwise, QCoro::Task<T> task) {
  try {
    co_return co_await std::move(task);
  } catch (const std::exception& error) {
    AppLog::uncaught(error);
  }
  co_return otherwise;
}

/// Waits on `Clock`'s time; `delay(0ms)` yields to the event loop.
QCoro::Task<> delay(Millis span);

/// The answer, or none when it takes longer than `limit`. The task itself runs on.
template <class T>
QCoro::Task<std::optional<Answer<T>>> withTimeout(QCoro::Task<T> task, Millis limit) {
  Pending<std::optional<Answer<T>>> first;
  Timer timer;
  timer.once(limit, [first] { first.resolve(std::nullopt); });
  whenDone(std::move(task), [first](Answer<T> answer) { first.resolve(std::move(answer)); });
  co_return co_await first;
}

template <class T> QCoro::Task<T> asTask(Pending<T> pending) { co_return co_await pending; }

template <class T> QCoro::Task<std::optional<T>> withTimeout(Pending<T> pending, Millis limit) {
  return withTimeout(asTask(std::move(pending)), limit);
}

/// One long operation that several callers share: whoever asks while it runs gets the same answer,
/// or the same exception.
template <class T = void> class SingleFlight {
public:
  /// `start` gives the task, and is called only when none runs.
  template <class Start> QCoro::Task<Answer<T>> run(Start&& start) {
    if (isRunning()) return asTask(*_flight);
    const auto flight = _flight.emplace();
    whenDone(
        start(), [flight](Answer<T> answer) { flight.resolve(std::move(answer)); },
        [flight](std::exception_ptr error) { flight.fail(std::move(error)); });
    return asTask(flight);
  }
  bool isRunning() const { return _flight && !_flight->isResolved(); }

private:
  std::optional<Pending<Answer<T>>> _flight;
};
