/*
 * Plays hundreds of random deeds on a household with three sources and checks after each that the
 * window is visible and the focus is somewhere useful. One seeded generator decides on keys,
 * clicks, changes of source and faults of the peers, so the same seed repeats the same choices.
 * Each deed is noted before it is done, and the last notes are printed together with the seed when
 * the test fails. A regular turn to the next section keeps the walk from staying in one place.
 */
#include "base/app_log.h"
#include "base/files.h"
#include "diagnostics/telemetry.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/lived_in.h"
#include "shell/shell.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/navigator.h"

#include <QDeadlineTimer>
#include <QTest>
#include <random>

namespace {

/// Somebody small has got hold of the remote control, and the providers have a bad day too.
/// `TAVLO_SEED` repeats an evening or plays another one; `TAVLO_MINUTES` makes it last.
struct RandomEvening : testing::Test {
  using Deed = std::function<void()>;

  void SetUp() override {
    tv.moveIn({.sources = {panel, sourceOf(tv.peers.portal()), sourceOf(tv.peers.playlist())},
               .profiles = {profileNamed("Anna"), profileNamed("Milo", true)},
               .settings = {{"start_screen", "home"}}});
    {
      // A store of its own writes the history and is closed at the end of the block, so the
      // program finds it on the disk at its start as if from an earlier evening.
      Store earlier(Paths::data());
      wait(earlier.init());
      liveALittle(earlier, tv.peers);
      ASSERT_TRUE(wait(earlier.flush()));
    }
    tv.start();
    ASSERT_TRUE(tv.waitForPage("shell"));
  }

  // Gives 0 to end - 1, so upTo(100) is 0 to 99. The end must be above 0, as it is the divisor.
  int upTo(int end) { return int(_random() % unsigned(end)); }
  // The list must not be empty. An entry that stands in it twice is drawn twice as often, which is
  // how the lists of keys below are weighted.
  template <class T> const T& oneOf(const std::vector<T>& choices) {
    return choices[size_t(upTo(int(choices.size())))];
  }

  void press(const QString& key) {
    // Two quick presses of BACK on the lowest page close the program.
    if (key == "Back" && Pages::get().top() == Pages::get().root()) Clock::advance(10s);
    // Noted before the press, so the entry shows the page and the focus that the key met, not what
    // it led to.
    note(key);
    tv.press(key);
  }
  void note(const QString& deed) {
    _deeds << deed + " → " + Pages::get().names().join('/') + ": " + tv.focused();
    // A long evening keeps only its last 40 deeds, the ones that led up to the failure.
    if (_deeds.size() > 40) _deeds.removeFirst();
  }

  // The place may hit anything or nothing; both are fine as long as hasFocus holds afterwards.
  void clickSomewhere() {
    const QPoint place(upTo(tv.window().width()), upTo(tv.window().height()));
    note(u"click %1,%2"_qs.arg(place.x()).arg(place.y()));
    QTest::mouseClick(&tv.window(), Qt::LeftButton, {}, place);
    tv.frame();
  }
  /// The keys alone would stay in one corner of the program for a long time.
  void turnTo(SectionId section) {
    // Only the root page is left after this, and the shell is looked for in it.
    Pages::get().closeAbove();
    auto* const shell = Pages::get().root()->findChild<Shell*>();
    if (!shell) return; // no source is left, or nobody is chosen
    note("turn to " + nameOf(section));
    shell->choose(nameOf(section));
    tv.frame();
  }
  void changeSource() {
    const auto sources = Store::get().sources().all();
    // The random keys can delete sources, and upTo(0) would divide by zero.
    if (sources.isEmpty()) return;
    const Source& next = sources[upTo(int(sources.size()))];
    note("source " + next.name);
    Store::get().sources().select(next.id);
    tv.frame();
  }
  void troubleProviders() {
    static const std::vector<std::pair<QString, Fault>> troubles{
        {"", {.status = 503, .times = 20}},
        {"/live/", {.cutAfter = 200'000, .times = 3}},
        {"/movie/", {.status = 404, .times = 2}},
        {"player_api", {.body = "<html>busy</html>", .times = 5}},
        {"/tmdb/", {.delay = 3s, .times = 30}},
        {"/img", {.status = 404, .times = 30}}};
    const auto& [match, fault] = oneOf(troubles);
    note("trouble with " + match);
    // The last trouble ends before the next one begins, so they don't pile up.
    tv.peers.clearFaults();
    tv.peers.setFault(match, fault);
  }

  /// What can be used has the focus, or is about to get it.
  bool hasFocus() {
    // Polls for up to 10 s, because a page that is still loading may have nothing to focus yet.
    return waitUntil(
        [&] {
          Page* const top = Pages::get().top();
          // Settles two cases in one: no page at all is a failure, and a focused tile is enough.
          if (!top || tv.focusedTile()) return top != nullptr;
          QQuickItem* const item = tv.window().activeFocusItem();
          // Without a focused tile the focus must at least lie on the top page or inside it, and
          // the page must have nothing that could take it. A page with a usable item that stays
          // unfocused fails here.
          return item && (item == top || top->isAncestorOf(item)) && !Focus::first(top);
        },
        10s);
  }

  void TearDown() override {
    if (!HasFailure()) return;
    std::cerr << "seed " << _seed << ", deed " << _count << "\n  " << _deeds.join("\n  ") << '\n'
              << AppLog::dump(40) << '\n';
  }

  // The order of these members matters: panel is made from the peers inside tv, and the generator
  // from the seed.
  Journey tv{{.size = {.films = 60, .series = 20}}};
  const Source panel = sourceOf(tv.peers.panel());
  // Without the variable each run plays evening 7. Text that is no number gives 0.
  const unsigned _seed = qEnvironmentVariable("TAVLO_SEED", "7").toUInt();
  std::mt19937 _random{_seed};
  QStringList _deeds;
  int _count = 0;
};

TEST_F(RandomEvening, NeverLosesTheFocus) {
  const std::vector<QString> arrows{"Down", "Down", "Right", "Right", "Left", "Up"};
  const std::vector<QString> others{"Red",   "Green",  "Yellow", "Blue", "Menu", "Menu", "hold:OK",
                                    "Space", "PgDown", "PgUp",   "F1",   "7",    "Back", "Back"};
  const std::vector<Deed> rare{[&] { clickSomewhere(); }, [&] { clickSomewhere(); },
                               [&] { changeSource(); }, [&] { troubleProviders(); }};

  QSet<QString> screens;
  const auto minutes = std::chrono::minutes(qEnvironmentVariable("TAVLO_MINUTES", "0").toInt());
  const QDeadlineTimer end(minutes);
  // Plays at least 250 deeds and then goes on until the time is up. With 0 minutes the timer has
  // expired from the start, so it is exactly 250.
  for (; _count < 250 || !end.hasExpired(); ++_count) {
    // Out of 100 throws about 60 are arrows, 18 OK, 17 other keys and 5 rare deeds. The dice is
    // thrown for a turn to a section as well, though its result isn't used there.
    const int dice = upTo(100);
    // Deeds 0, 20 and 40 turn to sections 0, 1 and 2, and after sports it begins again at 0.
    if (_count % 20 == 0)
      turnTo(SectionId(_count / 20 % (int(SectionId::sports) + 1)));
    else if (dice < 60)
      press(oneOf(arrows));
    else if (dice < 78)
      press("OK");
    else if (dice < 95)
      press(oneOf(others));
    else
      oneOf(rare)();
    ASSERT_TRUE(hasFocus()) << "on " << Pages::get().names().join('/');
    ASSERT_TRUE(tv.window().isVisible());
    // A set, so the line at the end names each screen once and shows how far the evening got.
    screens << Telemetry::screen();
  }
  std::cout << "seen: " << screens.values().join(", ") << std::endl;
}

} // namespace
