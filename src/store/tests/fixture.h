#pragma once

#include "base/files.h"
#include "store/household.h"
#include "support/testing.h"

#include <QDir>

using testing::ElementsAre;
using testing::IsEmpty;

inline Json parsed(const char* text) { return json::parse(text).value(); }

inline Source panel(const QString& id = "s1") {
  return {.id = id,
          .name = "Panel",
          .url = "http://" + id + ".test:8080",
          .user = "anna",
          .pass = "s3cr&t pass",
          .createdAt = 1};
}

inline MediaItem item(MediaKind kind, const QString& id) {
  return {.kind = kind, .id = id, .name = "Title " + id};
}
inline MediaItem film(const QString& id) { return item(MediaKind::vod, id); }
inline MediaItem channel(const QString& id) { return item(MediaKind::live, id); }

template <class T> QStringList idsOf(const QList<T>& list) {
  QStringList ids;
  for (const T& element : list) ids << element.id;
  return ids;
}

/// Makes a file unreadable and irreplaceable, for root too, until it goes out of scope.
class Lock {
public:
  explicit Lock(const QString& path) : _path(path) {
    QFile::rename(path, path + ".held");
    QDir().mkpath(path);
  }
  ~Lock() {
    QDir().rmdir(_path);
    QFile::rename(_path + ".held", _path);
  }

private:
  QString _path;
};

/// Waits for a task that itself waits on the clock.
template <class T> Answer<T> hurry(QCoro::Task<T> task) {
  std::optional<Answer<T>> answer;
  whenDone(std::move(task), [&](Answer<T> value) { answer = std::move(value); });
  EXPECT_TRUE(waitUntil([&] {
    Clock::advance(100ms);
    return answer.has_value();
  }));
  return answer.value();
}

struct MemoryPrefs : Preferences {
  QCoro::Task<bool> flush() override {
    co_await delay(0ms);
    co_return accepts;
  }
  bool accepts = true;
};

/// A household in memory, with one source, at a time that stands still.
struct HouseholdTest : testing::Test {
  static constexpr qint64 now = 1'700'000'000'000;

  HouseholdTest() {
    Clock::freeze();
    Clock::set(QDateTime::fromMSecsSinceEpoch(now));
    wait(home.load());
    home.sources.add(panel());
    settle();
    QObject::connect(&events, &StoreEvents::changed, [this] { ++notifications; });
  }

  void watchAs(const Profile& profile) {
    ASSERT_TRUE(hurry(home.profiles.add(profile)));
    home.profiles.select(profile.id);
  }
  QString stored(const QString& key) const { return prefs.text(key).value_or("absent"); }

  MemoryPrefs prefs;
  CredentialVault vault{Paths::data("vault")};
  StoreEvents events;
  Household home{prefs, vault, events};
  int notifications = 0;
};
