/*
 * Decides whether a kids profile may go on watching and keeps the two counts that this rests on.
 * recordMinute() and recordEpisode() add one to a record that carries its day, and the matching
 * getters read it back. No step resets a count: a record of another day simply reads as 0, and the
 * next recording replaces it.
 */
#include "store/parental/screen_time.h"

#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

namespace {

const QString minutesKey = u"tavlo_kids_watch_v1"_qs;
constexpr int morningHour = 6;

QString dayText(QDate date) { return date.toString(u"yyyy-M-d"); }

QString calendarDay() { return dayText(Clock::now().date()); }

QString kidsDay() {
  const QDateTime now = Clock::now();
  // Before 06:00 the evening before still counts: at 05:59 on 2 March this gives 1 March, from
  // 06:00 on 2 March.
  return dayText(now.date().addDays(now.time().hour() < morningHour ? -1 : 0));
}

/// The count of a record {"d": day, member: count}, when it is of that day.
int countOn(const QString& day, const Json& record, const char* member) {
  if (json::text(json::at(record, "d")) != day) return 0;
  return int(Stored::whole(json::at(record, member)).value_or(0));
}

} // namespace

ScreenTime::Block ScreenTime::block() const {
  if (!_household.profiles.currentIsKids()) return Block::None;
  const int hour = Clock::now().time().hour();
  // The curfew runs over midnight, hence the "or": with 20, the hours 20 to 23 and 0 to 5 block.
  if (curfewHour() > 0 && (hour >= curfewHour() || hour < morningHour)) return Block::Curfew;
  if (episodesReached()) return Block::Episodes;
  return dailyLimitReached() ? Block::Minutes : Block::None;
}

int ScreenTime::curfewHour() const { return _household.settings.get(setting::kidsCurfew); }

void ScreenTime::recordMinute() {
  if (!_household.profiles.currentIsKids()) return;
  const Json record{{"d", calendarDay()}, {"m", minutesToday() + 1}};
  // The minutes of all profiles lie under one key, so only this profile's member is exchanged.
  _household.prefs.setJson(minutesKey, Stored::with(_household.prefs.json(minutesKey),
                                                    _household.profiles.currentId(), record));
}

int ScreenTime::minutesToday() const {
  if (!_household.profiles.currentIsKids()) return 0;
  const Json all = _household.prefs.json(minutesKey);
  return countOn(calendarDay(), json::at(all, _household.profiles.currentId()), "m");
}

int ScreenTime::dailyLimitFor(const QString& profileId) const {
  // Only a missing override falls back to the household's minutes. One of 0 is a value and lifts
  // the limit, since dailyLimitReached() asks for more than 0.
  return limitOverride(profileId).value_or(_household.settings.get(setting::kidsDailyMinutes));
}

bool ScreenTime::dailyLimitReached() const {
  return dailyLimit() > 0 && minutesToday() >= dailyLimit();
}

std::optional<int> ScreenTime::limitOverride(const QString& profileId) const {
  return Stored::whole(json::at(_household.settings.get(setting::kidsLimits), profileId));
}

void ScreenTime::setLimitOverride(const QString& profileId, std::optional<int> minutes) {
  _household.settings.set(setting::kidsLimits,
                          Stored::with(_household.settings.get(setting::kidsLimits), profileId,
                                       minutes ? Json(*minutes) : Json()));
}

void ScreenTime::recordEpisode() {
  if (!_household.profiles.currentIsKids()) return;
  _household.prefs.setJson(_household.profileKey(Keys::kidsEpisodes),
                           {{"d", kidsDay()}, {"n", episodesToday() + 1}});
}

int ScreenTime::episodesToday() const {
  // No check for an adult is needed here, since episodeLimit() is 0 for one and episodesReached()
  // then stops before it compares.
  return countOn(kidsDay(), _household.prefs.json(_household.profileKey(Keys::kidsEpisodes)), "n");
}

int ScreenTime::episodeLimit() const {
  return _household.profiles.currentIsKids() ? _household.settings.get(setting::kidsEpisodeLimit)
                                             : 0;
}

bool ScreenTime::episodesReached() const {
  return episodeLimit() > 0 && episodesToday() >= episodeLimit();
}
