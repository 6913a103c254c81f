#pragma once

#include "base/waiting.h"

#include <QThread>
#include <exception>

namespace Detail {

/// Takes a job, to be run on some other thread.
using Submit = std::function<void(std::function<void()>)>;

/// Runs `job` wherever `submit` sends it, and gives a wait that ends on this thread afterwards.
Pending<> runElsewhere(const Submit& submit, std::function<void()> job);
void submitToPool(std::function<void()> job);

template <class Job> QCoro::Task<std::invoke_result_t<Job>> await(Submit submit, Job job) {
  using T = std::invoke_result_t<Job>;
  std::optional<Answer<T>> answer;
  std::exception_ptr thrown;
  co_await runElsewhere(submit, [&] {
    try {
      if constexpr (std::is_void_v<T>)
        job();
      else
        answer.emplace(job());
    } catch (...) {
      thrown = std::current_exception();
    }
  });
  if (thrown) std::rethrow_exception(thrown);
  if constexpr (!std::is_void_v<T>) co_return std::move(*answer);
}

} // namespace Detail

/// Runs one job on a pool thread and gives its answer on the caller's. The job captures values
/// only.
template <class Job> auto inBackground(Job job) {
  return Detail::await(Detail::submitToPool, std::move(job));
}

/// For what is so large that letting go of it would cost much of a frame.
template <class T> void destroyInBackground(T value) {
  detach(inBackground([held = std::move(value)]() mutable { held = {}; }));
}

/// A thread with a queue and an event loop. It owns its data; others send it jobs that capture
/// values, and await the answers. Jobs run one after the other, in the order they were sent.
class Worker {
public:
  explicit Worker(const QString& name, QThread::Priority priority = QThread::InheritPriority);
  /// Waits for the jobs that were sent.
  ~Worker();
  Q_DISABLE_COPY_MOVE(Worker)

  void post(std::function<void()> job);
  template <class Job> auto run(Job job) {
    return Detail::await([this](auto queued) { post(std::move(queued)); }, std::move(job));
  }

private:
  QThread _thread;
  QObject _inbox;
};

/// Runs `action` on the interface thread. Any thread may call.
void onMainThread(std::function<void()> action);

/// Calls `body(from, to)` for slices of 0 … count on all cores, and returns when all are done.
void parallelFor(size_t count, const std::function<void(size_t from, size_t to)>& body);
