/*
 * Reminders are handed to the notice service and mirrored as a JSON list in the preferences, from
 * which `restore` schedules them again. Both ways in drop matches that have already started, so
 * the list cleans itself.
 */
#include "sports/event/match_reminders.h"

#include "notices/notices.h"
#include "store/store.h"

namespace {

const QString remindersKey = u"tavlo_match_reminders_v1"_qs;

qint64 startOf(const Json& reminder) {
  // A reminder without a readable start counts as 1970 and is therefore dropped as past.
  return json::integer(json::at(reminder, "start")).value_or(0);
}

Json upcoming() {
  const Json stored = Store::get().preferences().json(remindersKey);
  Json matches = Json::array();
  for (const Json& reminder : json::array(stored))
    if (startOf(reminder) > Clock::nowMs()) matches.push_back(reminder);
  return matches;
}

// Takes the reminder by value, because `restore` detaches these tasks and its list may be gone
// before they finish.
QCoro::Task<bool> schedule(Json reminder) {
  return Notices::get().scheduleProgramReminder(json::text(json::at(reminder, "title")),
                                                json::text(json::at(reminder, "league")),
                                                QDateTime::fromMSecsSinceEpoch(startOf(reminder)));
}

} // namespace

QCoro::Task<bool> MatchReminders::add(SportEvent event) {
  const Json reminder{{"title", event.label()},
                      {"league", event.league},
                      {"start", event.kickoff.toMSecsSinceEpoch()}};
  if (!co_await schedule(reminder)) co_return false;
  // Read only after the wait, so reminders stored in the meantime aren't lost when the list is
  // written back.
  Json matches = upcoming();
  if (std::ranges::count(matches, reminder) == 0) matches.push_back(reminder);
  Store::get().preferences().setJson(remindersKey, matches);
  co_return true;
}

void MatchReminders::restore() {
  const Json matches = upcoming();
  Store::get().preferences().setJsonOrRemove(remindersKey, matches);
  for (const Json& reminder : matches) detach(schedule(reminder));
}
