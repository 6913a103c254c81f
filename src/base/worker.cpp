#include "base/worker.h"

#include <QCoreApplication>
#include <QSemaphore>
#include <QThreadPool>
#include <atomic>
#include <mutex>

namespace {

/// Lets other threads post to the thread that made it, for as long as that one lives.
class Mailbox {
public:
  static std::shared_ptr<Mailbox> ofThisThread() {
    struct Owner {
      std::shared_ptr<Mailbox> mailbox = std::make_shared<Mailbox>();
      ~Owner() { mailbox->close(); }
    };
    thread_local const Owner owner;
    return owner.mailbox;
  }
  void post(std::function<void()> action) {
    const std::scoped_lock lock(_mutex);
    if (_receiver)
      QMetaObject::invokeMethod(_receiver.get(), std::move(action), Qt::QueuedConnection);
  }

private:
  void close() {
    const std::scoped_lock lock(_mutex);
    _receiver.reset();
  }
  std::mutex _mutex;
  std::unique_ptr<QObject> _receiver = std::make_unique<QObject>();
};

} // namespace

Pending<> Detail::runElsewhere(const Submit& submit, std::function<void()> job) {
  const Pending<> done;
  submit([job = std::move(job), done, home = Mailbox::ofThisThread()] {
    job();
    home->post([done] { done.resolve(); });
  });
  return done;
}

void Detail::submitToPool(std::function<void()> job) {
  // Not Qt's global pool: the interface thread waits for that one when it converts a picture.
  static QThreadPool* const pool = new QThreadPool;
  pool->start(std::move(job));
}

Worker::Worker(const QString& name, QThread::Priority priority) {
  _thread.setObjectName(name);
  _inbox.moveToThread(&_thread);
  _thread.start(priority);
}

Worker::~Worker() {
  post([this] { _thread.quit(); });
  _thread.wait();
}

void Worker::post(std::function<void()> job) {
  QMetaObject::invokeMethod(&_inbox, std::move(job), Qt::QueuedConnection);
}

void onMainThread(std::function<void()> action) {
  if (auto* const application = QCoreApplication::instance())
    QMetaObject::invokeMethod(application, std::move(action), Qt::QueuedConnection);
}

void parallelFor(size_t count, const std::function<void(size_t, size_t)>& body) {
  constexpr size_t slice = 512;
  std::atomic<size_t> next = 0;
  const auto work = [&] {
    for (size_t from; (from = next.fetch_add(slice)) < count;)
      body(from, std::min(from + slice, count));
  };
  // A pool of its own, whose threads wait for nothing. When they are all busy, the caller does
  // the work alone.
  static QThreadPool* const pool = new QThreadPool;
  const size_t threads = std::min<size_t>(pool->maxThreadCount(), count / slice);
  const auto done = std::make_shared<QSemaphore>();
  const auto help = [&work, done] {
    work();
    done->release();
  };
  int helpers = 0;
  while (size_t(helpers) + 1 < threads && pool->tryStart(help)) ++helpers;
  work();
  done->acquire(helpers);
}
