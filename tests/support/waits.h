#pragma once

#include "base/waiting.h"

/// Runs the event loop until the condition holds; false when it doesn't within the limit.
/// The limit is real time, and generous: the machine may be busy.
[[nodiscard]] bool waitUntil(const std::function<bool()>& condition, Millis limit = 30s);

/// Delivers the events that are waiting, and those that they post.
void settle();

/// Runs the event loop until the task is done, and gives its answer.
template <class T> Answer<T> wait(QCoro::Task<T> task, Millis limit = 120s) {
  const auto answer = std::make_shared<std::optional<Answer<T>>>();
  whenDone(std::move(task), [answer](Answer<T> value) { answer->emplace(std::move(value)); });
  if (!waitUntil([&] { return answer->has_value(); }, limit))
    throw std::runtime_error("a task never ended");
  return std::move(**answer);
}
