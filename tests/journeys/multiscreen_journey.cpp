/*
 * Checks how up to four live channels share the screen, the sound and the lines of one
 * subscription. Wall starts the program for one viewer with a given number of lines and stops the
 * clock; a test then enters the section, fills cells through the picker and waits for the state of
 * each. The streams that the peers count or refuse are compared with those states, so a cell
 * cannot merely claim to play or to have no line. Layouts are kept in the settings per source,
 * which lets a test offer one to resume without filling cells first.
 */
#include "base/app_log.h"
#include "journeys/harness/journey.h"
#include "multiscreen/multiscreen.h"
#include "player/testing/watching.h"
#include "sources/human_error.h"
#include "store/playback_presence.h"
#include "support/testing.h"
#include "ui/theme/perf.h"

namespace {

using enum MultiscreenCell::State;

/// The multiscreen section, on an account with so many lines.
struct Wall : Journey {
  // The home has to be furnished before the start, and the channels fetched before the clock
  // stops.
  explicit Wall(int lines, const Profile& viewer = profileNamed("Anna"), bool onPortal = false)
      : Journey({.size = {.films = 1, .series = 1}, .connectionLimit = lines}) {
    moveIn({.sources = {sourceOf(onPortal ? peers.portal() : peers.panel())},
            .profiles = {viewer},
            .settings = {{"start_screen", "home"},
                         {"nav_last_slot", "multiscreen"},
                         {"perf_mode", "high"}}});
    start();
    // A constructor cannot use ASSERT, which returns from the function, so a failure here is only
    // noted.
    EXPECT_TRUE(waitForPage("shell"));
    _channels = firstCategory(MediaKind::live); // a portal's client pauses between its tries
    Clock::freeze();
  }
  // Runs before the Journey part is destroyed, so the texts of the screen can still be read.
  ~Wall() {
    if (testing::Test::HasFailure())
      std::cerr << AppLog::dump(50) << '\n' << texts().join(" | ") << '\n';
  }

  static Multiscreen& multi() { return *Pages::get().root()->findChild<Multiscreen*>(); }
  static bool becomes(int position, MultiscreenCell::State state) {
    return runUntil([=] { return multi().cell(position)->state() == state; });
  }
  // One word for each cell in order, with a dash where there is no engine. "100 0 - -" means that
  // the first cell is heard, the second plays silently and the other two play nothing.
  static QString volumes() {
    QStringList all;
    for (int position = 0; position < 4; ++position) {
      EnginePlayer* engine = multi().cell(position)->engine();
      all << (engine ? QString::number(wait(engine->read("volume")).toDouble()) : u"-"_qs);
    }
    return all.join(u' ');
  }
  QString channel(int index) const { return _channels.at(index).name; }

  [[nodiscard]] bool enters() { return choose("Multiscreen") && waitFor("Grid"); }
  /// Fills the cell with the channel of the same place in the first category.
  bool fills(int position) {
    // Positions count from 0 and labels from 1: position 2 is "Screen 3". The focus on the first
    // channel shows that the picker has its list before a channel is chosen.
    return choose(u"Screen %1"_qs.arg(position + 1)) && waitForFocus(channel(0)) &&
           choose(channel(position));
  }
  // The menu belongs to the focused cell, so go to that cell first.
  [[nodiscard]] bool chooseInMenu(const QString& entry) {
    press("Menu");
    return choose(entry);
  }

private:
  QList<MediaItem> _channels;
};

} // namespace

TEST(Multiscreen, FourLinesShowFourChannelsWithOneSound) {
  Wall tv(4);
  ASSERT_TRUE(tv.enters());
  tv.picture("multiscreen-empty");
  for (int position = 0; position < 4; ++position) ASSERT_TRUE(tv.fills(position));
  for (int position = 0; position < 4; ++position) ASSERT_TRUE(tv.becomes(position, Playing));
  EXPECT_EQ(tv.peers.openStreams(), 4);
  EXPECT_EQ(tv.volumes(), "100 0 0 0");
  tv.picture("multiscreen-grid");
  // Lets the last key press settle, so that this OK is not dropped as a bounce.
  Clock::advance(400ms);
  tv.press("OK");
  // The focus stayed on the cell filled last, so OK moves the sound there and silences the first.
  EXPECT_EQ(tv.volumes(), "0 0 0 100");

  const int asked = tv.peers.count("/live/");
  ASSERT_TRUE(tv.choose("Grid"));
  EXPECT_EQ(tv.multi().large(), 3);
  // Changing the layout must keep the running streams; reopening them would raise the count.
  EXPECT_EQ(tv.peers.count("/live/"), asked);
  tv.picture("multiscreen-main");

  ASSERT_TRUE(tv.choose("Home"));
  // Leaving the section has to free all lines, not only hide the cells.
  EXPECT_TRUE(runUntil([&] { return tv.peers.openStreams() == 0; }));
  EXPECT_FALSE(PlaybackPresence::get().anyVideo());
  ASSERT_TRUE(tv.choose("Multiscreen") && tv.waitForFocus("Resume"));
  tv.picture("multiscreen-resume");
  tv.press("OK");
  for (int position = 0; position < 4; ++position) ASSERT_TRUE(tv.becomes(position, Playing));
  // The resumed layout also remembers which cell was heard.
  EXPECT_EQ(tv.volumes(), "0 0 0 100");

  // Comfort mode leaves two cells playing. The sound was in the fourth, which is gone, so it has
  // to move to the first.
  Perf::setComfort(true);
  EXPECT_EQ(tv.volumes(), "100 0 - -");
}

TEST(Multiscreen, ACellWithoutALineOrAStreamSaysSoAndEndsNoOther) {
  Wall tv(2);
  ASSERT_TRUE(tv.enters());
  // Set before the cell is filled, so that its very first request fails.
  tv.peers.setFault(u"/%1."_qs.arg(tv.peers.household().channels[3].id), {.status = 404});
  ASSERT_TRUE(tv.fills(0) && tv.becomes(0, Playing));
  // The failed cell must not keep a line: with two lines, cell 1 can still play after it, and only
  // cell 2 finds none.
  ASSERT_TRUE(tv.fills(3) && tv.becomes(3, Failed));
  ASSERT_TRUE(tv.fills(1) && tv.becomes(1, Playing));
  ASSERT_TRUE(tv.fills(2) && tv.becomes(2, NoLine));
  EXPECT_TRUE(tv.sees("All connections of your subscription are in use.") &&
              tv.sees("This channel is unavailable right now."));
  EXPECT_EQ(tv.volumes(), "100 0 - -");
  tv.picture("multiscreen-two-lines");

  ASSERT_TRUE(tv.goTo(tv.channel(0)) && tv.chooseInMenu("Close this screen"));
  // Closing cell 0 gives its line back, and choosing the waiting cell takes it up. The sound
  // passes to cell 1, the first that still plays.
  ASSERT_TRUE(tv.becomes(0, Empty) && tv.choose(tv.channel(2)) && tv.becomes(2, Playing));
  EXPECT_EQ(tv.volumes(), "- 100 0 -");
  // The program has to count the lines itself; asking the server for a third stream would show up
  // here.
  EXPECT_EQ(tv.peers.refusedStreams(Account::Good), 0);
}

TEST(Multiscreen, APortalThatTellsNoLimitIsTriedOnlyWhenTheViewerSaysSo) {
  Wall tv(1, profileNamed("Anna"), true);
  // An unanswered link holds the first cell at Opening long enough to be seen.
  tv.peers.setFault("create_link", {.silent = true});
  ASSERT_TRUE(tv.enters() && tv.fills(0) && tv.becomes(0, Opening));
  tv.peers.clearFaults();
  ASSERT_TRUE(tv.becomes(0, Playing));
  // The portal names no limit, so the second cell asks the viewer instead of trying, and no
  // refusal has been caused yet.
  ASSERT_TRUE(tv.fills(1) && tv.becomes(1, Unsure));
  EXPECT_EQ(tv.peers.refusedStreams(Account::Portal), 0);
  tv.picture("multiscreen-unsure");
  // Servers turn a surplus stream away in different ways, and each of them has to be read as a
  // missing line.
  for (const auto refusal :
       {Refusal::Forbidden, Refusal::NotFound, Refusal::Nothing, Refusal::Clip}) {
    tv.peers.setLineHabits(Account::Portal, {.refusal = refusal});
    tv.press("OK");
    ASSERT_TRUE(tv.becomes(1, NoLine)) << int(refusal);
  }
  // None of the tries may have cost the first cell its stream.
  EXPECT_EQ(tv.multi().cell(0)->state(), Playing);
}

TEST(Multiscreen, ResumedOnFewerLinesItStillHasSound) {
  Wall tv(1);
  const auto channels = firstCategory(MediaKind::live);
  // The saved sound is in the second cell, which gets no line here; it has to fall back to the
  // first, or nothing would be heard.
  const MultiviewLayout layout{.audio = 1, .channels = {channels[0], channels[1]}};
  Store::get().settings().set(setting::multiview.of(Store::get().sources().currentId()),
                              layout.toJson());
  ASSERT_TRUE(tv.enters() && tv.waitForFocus("Resume"));
  tv.press("OK");
  ASSERT_TRUE(tv.becomes(0, Playing) && tv.becomes(1, NoLine));
  EXPECT_EQ(tv.volumes(), "100 - - -");
}

TEST(Multiscreen, OneLineChangesChannelAndGoesFullScreen) {
  Wall tv(1);
  ASSERT_TRUE(tv.enters());
  ASSERT_TRUE(tv.fills(0) && tv.becomes(0, Playing));
  ASSERT_TRUE(tv.fills(1) && tv.becomes(1, NoLine));

  ASSERT_TRUE(tv.goTo(tv.channel(0)) && tv.chooseInMenu("Change channel"));
  ASSERT_TRUE(tv.waitForPage("channel_picker") && tv.waitFor(tv.channel(4)));
  tv.picture("multiscreen-picker");
  ASSERT_TRUE(tv.goTo("Search for a channel…"));
  // The leading space and the capitals must make no difference to the search.
  tv.fill(' ' + tv.channel(2).toUpper());
  EXPECT_FALSE(tv.sees(tv.channel(4)));
  EXPECT_EQ(tv.press("Down Down"), tv.channel(2)); // and not a category beside it
  ASSERT_TRUE(tv.choose(tv.channel(2)));
  // The title is awaited first, because the state alone could still be that of the former channel.
  ASSERT_TRUE(runUntil([&] { return tv.multi().cell(0)->title() == tv.channel(2); }));
  ASSERT_TRUE(tv.becomes(0, Playing));

  // The cell has to release the only line before the player can open on it; the last check shows
  // that nothing was refused.
  ASSERT_TRUE(tv.chooseInMenu("Full screen") && runUntil(openedPlayer));
  ASSERT_TRUE(startsPlaying(tv.channel(2)));
  tv.press("Back");
  EXPECT_TRUE(tv.waitForFocus("Resume"));
  EXPECT_EQ(tv.peers.refusedStreams(Account::Good), 0);
}

TEST(Multiscreen, AChildIsOfferedNeitherTheParentsChannelsNorTheirCategories) {
  Wall tv(4, profileNamed("Léo", true));
  // Stored for the source and holding a channel outside the child's categories, so it must not be
  // offered to resume.
  const MultiviewLayout parents{.channels = {firstCategory(MediaKind::live).first()}};
  Store::get().settings().set(setting::multiview.of(Store::get().sources().currentId()),
                              parents.toJson());
  ASSERT_TRUE(tv.enters() && tv.choose("Screen 1") && tv.waitFor("Jeunesse"));
  EXPECT_FALSE(tv.sees("Généralistes"));
  EXPECT_FALSE(tv.sees("Resume"));

  // A failing list has to show its error, not look like a category without channels.
  tv.peers.setFault("get_live_streams", {.status = 500});
  ASSERT_TRUE(tv.choose("All channels"));
  EXPECT_TRUE(runUntil([&] { return tv.sees(humanError(Failure::ofStatus(500))); }));
}
