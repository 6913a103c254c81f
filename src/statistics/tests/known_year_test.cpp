/*
 * Plays a repeatable year on two devices and checks that both, and a store restored from a backup,
 * tell the same totals. `watch` saves to a device and source drawn by lot and tallies the minutes
 * on the side. The expected hours come from that tally, the other figures from how the loop
 * spreads its 75 rounds. The devices must exchange before anything is compared.
 */
#include "account/backup/backup.h"
#include "account/tests/device.h"
#include "statistics/overview/statistics.h"
#include "statistics/recap/yearly_recap.h"
#include "store/playback_presence.h"
#include "ui/texts/i18n.h"

#include <random>

namespace {

const QStringList adjectives{"Amber", "Silent", "Hidden", "Golden", "Broken"};
const QStringList nouns{"River", "Harbour", "Winter", "Mirror", "Garden"};
const QStringList series{"Dark Tide", "Northern Line", "Glass Town", "Last Ferry", "Red Orchard"};

QStringList valuesIn(const QVariantList& figures) {
  QStringList values;
  for (const QVariant& figure : figures) values << figure.value<Figure>().value;
  return values;
}

/// 75 films and 75 episodes, watched by one profile on two sources and two devices, with a record
/// kept beside them.
struct KnownYear : CloudTest {
  KnownYear() {
    I18n::setLang(AppLang::en);
    PlaybackPresence::get().opened(); // nothing is pushed by itself meanwhile
    for (Device* device : {&tv, &pc}) {
      for (const char* host : {"one", "two"}) device->store.sources().add(panel(host));
      EXPECT_TRUE(wait(device->store.profiles().add({.id = "anna", .name = "Anna"})));
      device->store.profiles().select("anna");
      device->signIn();
    }
  }

  // The two saves add up to `to - from`: from 40 to 95 they are 10 minutes at position 50, then 45
  // at position 95. The title's prefix depends on the source, so the counts hold only if both
  // spellings are taken for one title.
  void watch(QDate day, MediaKind kind, const QString& id, const QString& title, int from, int to) {
    Store& store = (dice() % 2 ? tv : pc).store;
    const bool isOnOne = dice() % 2;
    Clock::set(day.startOfDay().addSecs(20 * 3600));
    // As a player saves it: on the way, and when it closes.
    for (const auto& [position, watched] : {std::pair(from + 10, 10), {to, to - from - 10}})
      store.history().saveProgress({.id = id,
                                    .kind = kind,
                                    .title = isOnOne ? "|MULTI| " + title : "EN - " + title,
                                    .positionSeconds = position * 60,
                                    .durationSeconds = 6000,
                                    .sourceId = isOnOne ? "one" : "two"},
                                   {}, watched * 60);
    minutesOf[day] += to - from;
    minutes += to - from;
  }

  // The fixed seed repeats the same draws in each run.
  std::mt19937 dice{7};
  Device tv{cloud, "tv"};
  Device pc{cloud, "pc"};
  std::map<QDate, int> minutesOf;
  int minutes = 0;
};

TEST_F(KnownYear, IsToldAsItWasOnBothDevicesAndWhereItsBackupIsRestored) {
  QDate day(2025, 1, 1);
  for (int place = 0; place < 75; ++place) {
    // The 25 pairs of words come round three times, so it is the year that tells the films apart.
    const QString film = u"%1 %2 (%3)"_qs.arg(adjectives[place % 5], nouns[place / 5 % 5],
                                              QString::number(1950 + place));
    // Each series has three seasons of five episodes: place 22 is "Northern Line — S2E3 · Part".
    const QString episode = u"%1 — S%2E%3 · Part"_qs.arg(
        series[place / 15], QString::number(place % 15 / 5 + 1), QString::number(place % 5 + 1));
    watch(day, MediaKind::vod, QString::number(place), film, 0, 40);
    // Later series run longer, 93 to 97 minutes an episode, which makes the last one, "Red
    // Orchard", the champion with 15 × 97 minutes.
    watch(day, MediaKind::series, u"%1_%2"_qs.arg(place / 15).arg(place), episode, 0,
          93 + place / 15);
    // The film is finished on its second day. Each round thus has three sessions and two finished
    // titles: 225 and 150 in all.
    watch(day.addDays(1), MediaKind::vod, QString::number(place), film, 40, 95);
    // A round fills two days, so a step of 2 leaves no gap. Places 1 to 9 make the longest streak;
    // 73 and 74 make the last one, of 4 days.
    day = day.addDays(place % 9 == 0 ? 20 : 2); // else 18 days in a row
    if (place % 10 == 0) pc.exchange();
  }
  // `tv` goes again at the end, for what `pc` hands over after its first turn.
  for (Device* device : {&tv, &pc, &tv}) device->exchange();
  const QDate today = minutesOf.rbegin()->first;
  Clock::set(today.startOfDay().addSecs(22 * 3600));

  Store& restored = Store::get();
  wait(restored.init());
  ASSERT_TRUE(Backup::importInto(restored, Backup::exportFrom(pc.store)));
  restored.profiles().select("anna");
  for (Store* store : {&tv.store, &pc.store, &restored}) {
    const Viewing year(store->diary().entries());
    EXPECT_EQ(year.seconds(), minutes * 60);
    EXPECT_EQ(year.finished().parts(), 150);
    EXPECT_EQ(year.sessions(), 225);
    // Finished ids are asked for source by source, and each episode was watched on one of the two.
    qsizetype seen = 0;
    for (const char* host : {"one", "two"}) {
      ASSERT_TRUE(store->sources().select(host));
      seen += store->history().finishedIds(MediaKind::series).size();
    }
    EXPECT_EQ(seen, 75);
  }

  const Statistics stats;
  // The tally is 14,250 minutes, or 237.5 hours: rounded to 238 here, but cut to 237 for the last
  // badge.
  const QString hours = QString::number(qRound(minutes / 60.0));
  EXPECT_EQ(valuesIn(stats.yearFigures()), QStringList({hours, "150", "225"}));
  int week = 0;
  for (int ago = 0; ago < 7; ++ago) week += minutesOf[today.addDays(-ago)];
  EXPECT_EQ(valuesIn(stats.tiles()),
            QStringList({"4", QString::number(week / 60.0, 'f', 1) + 'h', "75", "5"}));
  QList<int> badges;
  for (const Goal& badge : Badges::of(Viewing::current())) badges << badge.current;
  EXPECT_EQ(badges, QList({75, 75, 10, 20, 2, 5, 0, minutes / 60}));
  EXPECT_EQ(YearlyRecap().summary(), "My 2025 on Tavlo (Anna): " + hours +
                                         " h watched, 150 titles finished, 18 days in a row — "
                                         "champion: Red Orchard");
}

} // namespace
