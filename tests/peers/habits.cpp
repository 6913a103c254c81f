/*
 * Ties names to small functions that either change fields of a PanelHabits or set faults on a
 * Peers. Listing the names and adopting one both read the same table, so a new entry there reaches
 * both. Adopting edits a copy of the panel's habits and hands it back, which lets several adopted
 * names add up.
 */
#include "peers/habits.h"

#include "peers/peers.h"

#include <utility>

namespace {

using Habit = std::pair<QString, void (*)(Peers&, PanelHabits&)>;

// Built on the first call and kept, so the iterators that adoptHabit compares belong to one list.
const QList<Habit>& allHabits() {
  static const QList<Habit> habits{
      {"no-endings", [](Peers&, PanelHabits& panel) { panel.lacksEndings = true; }},
      {"bare-channels", [](Peers&, PanelHabits& panel) { panel.hasBareChannels = true; }},
      {"empty-lists",
       [](Peers&, PanelHabits& panel) { panel.wholeList = PanelHabits::WholeList::Empty; }},
      {"failing-lists",
       [](Peers&, PanelHabits& panel) { panel.wholeList = PanelHabits::WholeList::Error; }},
      {"listed-categories",
       [](Peers&, PanelHabits& panel) { panel.categories = PanelHabits::Categories::Listed; }},
      {"more-categories",
       [](Peers&, PanelHabits& panel) { panel.categories = PanelHabits::Categories::AlsoListed; }},
      {"uncounted-episodes", [](Peers&, PanelHabits& panel) { panel.countsNoEpisodes = true; }},
      {"local-times", [](Peers&, PanelHabits& panel) { panel.tellsLocalTimes = true; }},
      {"new-ids", [](Peers&, PanelHabits& panel) { panel.hasNewIds = true; }},
      {"old-ids", [](Peers&, PanelHabits& panel) { panel.hasNewIds = false; }},
      {"half-lists", [](Peers&, PanelHabits& panel) { panel.halvesLists = true; }},
      {"whole-lists", [](Peers&, PanelHabits& panel) { panel.halvesLists = false; }},
      {"refuses-strangers",
       [](Peers& peers, PanelHabits&) { peers.setFault("_api.php", refusalOfStrangers()); }},
      {"streams-refuse-strangers",
       [](Peers& peers, PanelHabits&) {
         for (const char* word : {"/live/", "/movie/", "/series/", "/timeshift/"})
           peers.setFault(word, refusalOfStrangers());
       }},
      {"busy-import",
       [](Peers& peers, PanelHabits&) {
         peers.setFault("action=get_series", {.status = 429, .times = 3});
       }},
  };
  return habits;
}

} // namespace

QStringList habitNames() {
  QStringList names;
  for (const Habit& habit : allHabits()) names << habit.first;
  return names;
}

bool adoptHabit(Peers& peers, const QString& name) {
  // The lookup comes first, so an unknown name leaves the peers untouched.
  const auto habit = std::ranges::find(allHabits(), name, &Habit::first);
  if (habit == allHabits().end()) return false;
  // Entries that write the same field override each other: "new-ids" followed by "old-ids" leaves
  // hasNewIds false. Entries that set faults leave this copy as it was.
  PanelHabits panel = peers.panelHabits();
  habit->second(peers, panel);
  peers.setPanelHabits(panel);
  return true;
}
