/*
 * Runs whole devices against one cloud held in memory, so that tests can follow a household from
 * one to another. Each Device opens a store, an account and a CloudSync on a folder chosen by
 * name, and the two callbacks of its CloudSync lead to the shared MemoryCloud. The cloud must
 * outlive its devices, because the callbacks keep its address. Building a Device again under the
 * same name reopens that folder, which is how a restart is played.
 */
#pragma once

#include "account/sync/cloud_sync.h"
#include "account/user_account.h"
#include "base/files.h"
#include "store/store.h"
#include "support/testing.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

/// The backend's documents, in memory.
struct MemoryCloud {
  QHash<QString, QByteArray> documents;
  bool isDown = false;
  bool losesReplies = false; ///< a push arrives, but its sender never learns that
  int pushes = 0;
  std::function<void()> meanwhile; ///< happens once, while the next request is on its way

  QCoro::Task<Result<Json>> pull(QString key) {
    co_await travel();
    if (isDown) co_return Failure(Failure::Unreachable);
    // A key without a document reads as an empty object, so a first pull succeeds; bytes that
    // don't parse give Unreadable.
    const auto document = json::parse(documents.value(key, "{}"));
    co_return document ? Result(*document) : Failure(Failure::Unreadable);
  }
  QCoro::Task<bool> push(QString key, Json document) {
    co_await travel();
    if (isDown) co_return false;
    ++pushes;
    documents[key] = json::bytes(document);
    co_return !losesReplies;
  }
  QCoro::Task<> travel() {
    const Pending<> arrival;
    later([arrival] { arrival.resolve(); });
    co_await arrival;
    // Emptied before it runs, so that a request made from inside the callback doesn't run it
    // again.
    if (meanwhile) std::exchange(meanwhile, {})();
  }
};

/// One run of the program, with the folder of that name.
struct Device {
  Device(MemoryCloud& cloud, const QString& name) : store(Paths::data(name)) {
    wait(store.init());
    wait(account.load());
    sync.emplace(store, account,
                 CloudSync::Cloud{std::bind_front(&MemoryCloud::pull, &cloud),
                                  std::bind_front(&MemoryCloud::push, &cloud)});
  }
  ~Device() {
    // A running exchange may still write to the store, so the flush has to come after it.
    rest();
    wait(store.flush());
  }

  void signIn(const QString& name = "anna") {
    EXPECT_TRUE(wait(account.setAccount("token-of-" + name, name + "@home.test")));
    exchange();
  }
  void exchange() {
    wait(sync->sync());
    rest();
  }
  void rest() {
    EXPECT_TRUE(waitUntil([this] { return sync->isIdle(); }));
  }

  Store store;
  UserAccount account{store};
  std::optional<CloudSync> sync;
};

inline Source panel(const QString& host, const QString& id = {}, const QString& user = "member") {
  return {.id = id.isEmpty() ? host : id,
          .name = host,
          .url = "http://" + host + ".test",
          .user = user,
          .pass = "pass-of-" + host};
}

inline MediaItem film(const QString& id) {
  return {.kind = MediaKind::vod, .id = id, .name = "Title " + id};
}

template <class T> QStringList idsOf(const QList<T>& list) {
  QStringList ids;
  for (const T& element : list) ids << element.id;
  return ids;
}

struct CloudTest : testing::Test {
  CloudTest() { Clock::freeze(); }
  MemoryCloud cloud;
};
