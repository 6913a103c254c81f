// How long the sync of a large household holds the interface thread: 5 profiles, 3 sources, 2,000
// favourites and 1,000 history entries, through the peers' backend. One of them has watched a film
// and five episodes on every day of a year.

#include "account/sync/cloud_sync.h"
#include "account/user_account.h"
#include "backend/backend.h"
#include "peers/peers.h"
#include "store/personal/personal_shelf.h"
#include "store/store.h"
#include "support/measuring.h"

namespace {

// A device with a data folder of its own, signed in to the one account that the devices share.
// `store` must stay declared first: the account and the sync are built on it, and are destroyed
// before it.
struct SignedInDevice {
  explicit SignedInDevice(const QString& name) : store(Paths::data(name)) {
    wait(store.init());
    wait(account.load());
    require(wait(account.setAccount("token", "anna@home.test")).ok(), "not signed in");
  }

  Store store;
  UserAccount account{store};
  CloudSync sync{store, account, backendCloud()};
};

void furnish(Store& store) {
  QList<Source> sources;
  QList<Profile> profiles;
  for (const QString host : {"a", "b", "c"})
    sources << Source{.id = host, .url = "http://" + host + ".test", .user = "me", .pass = "mine"};
  for (const QString name : {"Anna", "Boris", "Chloé", "David", "Emma"})
    profiles << Profile{.id = name, .name = name};
  store.sources().replaceAll(sources);
  store.profiles().replaceAll(profiles);

  // One shelf for each pair of 3 sources and 5 profiles. As 3 and 5 share no divisor, the two
  // remainders meet in each combination once: place 7 is source 1 with profile 2.
  for (int place = 0; place < 15; ++place) {
    const Source& source = sources[place % 3];
    const QString profileId = profiles[place % 5].id;
    QList<MediaItem> favorites;
    QList<WatchEntry> history;
    // Steps of 15 deal out the numbers without overlap. Place 0 takes 0, 15 and so on up to 1995,
    // which makes 134 titles; from place 5 on it is 133.
    for (int number = place; number < 2000; number += 15) {
      const QString id = QString::number(number);
      const QString title = "A film with a title of the usual length " + id;
      const QString cover = "https://pictures.test/t/p/w600_and_h900/" + id + ".jpg";
      favorites << MediaItem{.kind = MediaKind::vod, .id = id, .name = title, .cover = cover};
      // One mark for each id that the title is given, so the tombstones to be synced grow with the
      // favourites.
      for (const QString& each : store.titleIds().idsOnAllDevices(source.id, favorites.last()))
        store.tombstones().revive(
            Tomb::title(Tomb::Favorite, source, profileId, MediaKind::vod, each));
      // The lower half of the favourites is history as well.
      if (number < 1000)
        history << WatchEntry{
            id,  MediaKind::vod, title, cover, source.url + "/movie/me/mine/" + id + ".mkv", 600,
            6000};
    }
    PersonalShelf shelf(store.preferences(), source, profileId);
    shelf.addFavorites(favorites);
    shelf.addHistory(history);
  }
  store.tombstones().save();
  wait(store.flush());
}

void watchForAYear(Store& store) {
  store.profiles().select("Anna");
  const QDateTime now = Clock::now();
  Times times;
  // Counts down so that the clock runs forwards, from 365 days ago to yesterday, as it would for a
  // real viewer.
  for (int day = 365; day > 0; --day) {
    Clock::set(now.addDays(-day));
    for (int part = 0; part < 6; ++part) {
      const bool isFilm = part == 0;
      // Day 34 gives series 1, season 4, since 34 / 30 is 1 and the remainder is 4; parts 1 to 5
      // are its episodes.
      const QString title =
          isFilm
              ? u"A film with a usual title %1 (2024)"_qs.arg(day)
              : u"A long series %1 — S%2E%3 · Its title"_qs.arg(day / 30).arg(day % 30).arg(part);
      // As `part` stays below 10, no two entries share an id: on day 34 the film is 340 and the
      // second episode 99_342.
      const WatchEntry watched{.id = (isFilm ? "" : "99_") + QString::number(10 * day + part),
                               .kind = isFilm ? MediaKind::vod : MediaKind::series,
                               .title = title,
                               .positionSeconds = 5900,
                               .durationSeconds = 6000};
      // Only the save itself is timed. The median of the 365 × 6 = 2,190 saves is reported, so a
      // few slow ones hardly move it.
      times.push_back(millisecondsOf([&] { store.history().saveProgress(watched, {}, 60); }));
    }
  }
  // The syncs measured later would otherwise run with yesterday's date.
  Clock::set(now);
  qsizetype size = 0;
  for (const char* subject : {"tavlo_diary_", "tavlo_seen_"})
    for (const QString& key : store.preferences().keys(subject))
      size += store.preferences().text(key)->toUtf8().size();
  report("a save while something plays", median(times), "ms", 4);
  report("  a year's diary and seen marks", double(size) / 1024, "KB", 200);
}

// Times the sync together with the flush, so that the writing of what arrived counts too. The
// watch is created first, in order to cover all of it.
void measure(const char* what, SignedInDevice& device) {
  const StretchWatch watch;
  const double took = millisecondsOf([&] {
    wait(device.sync.sync());
    wait(device.store.flush());
  });
  // The wait gives no verdict that is looked at, so a push still pending is taken as the sign of
  // failure. Without this a sync that broke off early would pass as a fast one.
  require(!device.sync.isPushPending(), "the sync failed");
  report(what, took, "ms");
  report("  longest work of the interface thread", watch.longest(), "ms", 16);
}

} // namespace

int main(int argc, char** argv) {
  Benchmark benchmark(argc, argv);
  const Peers peers;
  // Set before a device exists, so that whatever the devices ask goes to the peers' backend.
  Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});

  SignedInDevice tv("tv");
  SignedInDevice pc("pc");
  // Only this device is furnished. The other starts empty, so its first sync has the whole
  // household to pull.
  furnish(tv.store);
  watchForAYear(tv.store);
  measure("the first push", tv);
  measure("a new device pulls, merges and pushes", pc);
  pc.store.profiles().select("Anna");
  // Anna is profile 0, so she has the shelves at places 0, 5 and 10, which hold the numbers
  // divisible by 5: 134 + 133 + 133 = 400.
  require(pc.store.favorites().ofAllSources().size() == 400, "favourites are missing");
  pc.store.favorites().toggle({.kind = MediaKind::vod, .id = "new", .name = "New"});
  measure("one favourite more", pc);
  tv.store.profiles().select("Anna");
  measure("the other device takes it", tv);
  benchmark.finish();
}
