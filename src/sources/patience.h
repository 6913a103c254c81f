#pragma once

#include "base/result.h"
#include "base/retry_pauses.h"
#include "base/waiting.h"

/// Asks a provider once more, after a pause, while it says that it is asked too often: a new
/// household asks for much at once. For a single request of an import, never around another one.
template <class Ask> std::invoke_result_t<Ask> patiently(Ask ask) {
  constexpr int mostTries = 5;
  RetryPauses pauses(5s);
  for (int tries = 1;; ++tries) {
    auto answer = co_await ask();
    const bool isTooOften = !answer && answer.failure().kind == Failure::Limited;
    if (!isTooOften || tries == mostTries) co_return answer;
    co_await delay(pauses.next());
  }
}
