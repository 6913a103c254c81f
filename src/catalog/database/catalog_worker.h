#pragma once

#include "base/worker.h"
#include "catalog/database/sqlite.h"

/// The one thread that writes catalog files, and keeps the last one that was asked for open.
/// Requests are served one at a time, in their order. For the interface thread.
class CatalogWorker {
public:
  enum class Access { Read, Write };

  /// While one of these lives, reads are given the time to wait behind a write.
  class WriteInFlight {
  public:
    WriteInFlight() { ++count; }
    ~WriteInFlight() { --count; }
    Q_DISABLE_COPY_MOVE(WriteInFlight)

  private:
    friend class CatalogWorker;
    static inline int count = 0;
  };

  /// Starts at the first request, and ends with the application.
  static CatalogWorker& get();

  /// Runs `job(Sqlite&)` on the catalog at `path`, which is made if it is missing. The request
  /// fails when the connection did, when the job throws, or when its time is up; it is finished
  /// all the same, and its late answer dropped.
  template <class Job> auto callOn(QString path, const char* op, Access access, Job job) {
    using T = std::invoke_result_t<Job, Sqlite&>;
    return call(op, access, [this, path, job = std::move(job)]() mutable -> Result<T> {
      Job ownedHere = std::move(job); // A catalog that it holds is not for the caller to free.
      const Result<Sqlite*> db = connectionTo(path);
      if (!db) return db.failure();
      return (*db)->outcome(ownedHere(**db));
    });
  }

  /// The same for a job that opens what it needs itself, and gives a `Result`.
  template <class Job>
  QCoro::Task<std::invoke_result_t<Job>> call(const char* op, Access access, Job job) {
    using Outcome = std::invoke_result_t<Job>;
    std::optional<WriteInFlight> writing;
    if (access == Access::Write) writing.emplace();

    auto served = _thread.run([this, job = std::move(job)]() mutable -> Outcome {
      try {
        return job();
      } catch (const std::exception& error) {
        _db.reset();
        return stopped(error);
      }
    });
    _thread.post([this, access] { tidyUp(access); });
    co_return co_await answerOf(std::move(served), op, access);
  }

  /// The same for a read that takes long. It runs at once, on a thread of its own beside the queue.
  template <class Job> QCoro::Task<std::invoke_result_t<Job>> callBeside(const char* op, Job job) {
    using Outcome = std::invoke_result_t<Job>;
    return answerOf(inBackground([job = std::move(job)]() mutable -> Outcome {
                      try {
                        return job();
                      } catch (const std::exception& error) {
                        return stopped(error);
                      }
                    }),
                    op, Access::Read);
  }

  /// Deletes a catalog's files, after the requests made so far.
  QCoro::Task<> remove(QString path);

private:
  CatalogWorker() = default;

  template <class Outcome>
  QCoro::Task<Outcome> answerOf(QCoro::Task<Outcome> served, const char* op, Access access) {
    const int request = ++_requests;
    std::optional<Outcome> answer = co_await withTimeout(std::move(served), timeLimit(access));
    if (!answer) answer.emplace(timedOut(op));
    if (!*answer) journal(request, op, answer->failure());
    co_return std::move(*answer);
  }
  static Millis timeLimit(Access access);
  static Failure timedOut(const char* op);
  static Failure stopped(const std::exception& error);
  static void journal(int request, const char* op, const Failure& failure);

  // On the worker's thread.
  Result<Sqlite*> connectionTo(const QString& path);
  void tidyUp(Access after);
  void closeAndRemove(const QString& path);
  std::unique_ptr<Sqlite> _db;
  QString _path;

  int _requests = 0;
  Worker _thread{QStringLiteral("catalog-db")}; // Last, so that it ends before what it uses.
};
