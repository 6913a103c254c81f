// Once or twice in a subscription's life a panel makes its lists anew, and most of the old numbers
// mean other titles the next morning. What the household keeps has to stay with its titles.

#include "base/files.h"
#include "resume/tests/kept_things.h"
#include "sources/testing/peer_sources.h"

namespace {

/// What one has and the other hasn't.
QStringList without(const Meanings& one, const Meanings& other) {
  QStringList rest;
  std::ranges::set_difference(one, other, std::back_inserter(rest));
  return rest;
}

// Lists every sentence concerned in a single failure, so one run shows all that moved or went
// missing.
void expectNone(const QStringList& sentences, const char* what) {
  if (!sentences.isEmpty())
    ADD_FAILURE() << sentences.size() << ' ' << what << ":\n"
                  << sentences.join(u'\n').toStdString();
}

void expectSame(const Meanings& now, const Meanings& before) {
  expectNone(without(before, now), "are lost");
  expectNone(without(now, before), "belong to another title");
}

// Fills a household from a panel and records what its screens tell. Each test then changes the
// nights and compares with that record.
struct NewNumbers : testing::Test {
  NewNumbers() {
    wait(Store::get().init());
    Store::get().sources().add(sourceOf(peers.panel()));
    kept.emplace(*Store::get().sources().current());
    kept->awakeOnANewDay();
    kept->keepEverything();
    before = kept->settled();
    // Guards against a nearly empty record, with which any comparison would pass.
    EXPECT_GT(before.size(), 200U);
  }

  void sleepBefore(PanelHabits habits) {
    // The habits have to be in place before the lists are asked for, which happens in the last
    // line.
    peers.setPanelHabits(habits);
    peers.clearRequests();
    kept->awakeOnANewDay();
  }

  Peers peers{{.size = KeptThings::offered}};
  std::optional<KeptThings> kept;
  Meanings before;
};

// The titles change their numbers and change them back. Only the end is compared, after the second
// night.
TEST_F(NewNumbers, MayBeTheOldOnesAgainOnTheNextDay) {
  sleepBefore({.hasNewNumbers = true});
  sleepBefore({});
  expectSame(kept->settled(), before);
}

TEST_F(NewNumbers, HalfAListMovesNothingToNamesakesAndForgetsNothing) {
  sleepBefore({.halvesLists = true});
  Meanings half = kept->settled();
  std::erase_if(half, [](const QString& each) { return each.contains("in order"); });
  // One direction only: with half the titles away something may be missing, but nothing may appear
  // that wasn't there before.
  expectNone(without(half, before), "belong to another title");
  sleepBefore({});
  expectSame(kept->settled(), before);
}

TEST_F(NewNumbers, AnOrdinaryNightWritesNothingAndAsksForTheListsAlone) {
  // Puts the setup's own writes on disk first, so that they aren't taken for the night's.
  ASSERT_TRUE(wait(Store::get().flush()));
  const auto stored = [] {
    return Files::read(Paths::data("shared_preferences.json")).valueOr({});
  };
  const QByteArray yesterday = stored();
  sleepBefore({});
  QStringList asked;
  for (const ServedRequest& request : peers.requests()) asked << request.query("action");
  asked.sort();
  EXPECT_EQ(asked.join(u' ').toStdString(), "get_live_streams get_series get_series_categories "
                                            "get_vod_categories get_vod_streams");
  ASSERT_TRUE(wait(Store::get().flush()));
  // Compares the whole file byte by byte, so even the same values in another order would fail.
  EXPECT_EQ(stored(), yesterday);
}

} // namespace
