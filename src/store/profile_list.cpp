/*
 * Holds the profiles and the chosen one in memory and writes them through the preferences. `add`,
 * `update` and `remove` change memory first, then `saveOrUndo` stores the list, waits for the disk
 * and takes the change back if that fails. Other calls may run during that wait, so the undo steps
 * look at the list as it is by then. Whatever saves or selects ends in `choose`, which tells the
 * listeners.
 */
#include "store/profile_list.h"

#include "store/storage/stored_json.h"
#include "store/storage/unreadable.h"

namespace {

const QString listKey = u"tavlo_profiles_v1"_qs;
const QString currentKey = u"tavlo_current_profile_v1"_qs;

} // namespace

ProfileList::ProfileList(Preferences& prefs, const Settings& settings, Tombstones& tombstones,
                         StoreEvents& events)
    : _prefs(prefs), _settings(settings), _tombstones(tombstones), _events(events) {}

void ProfileList::load() {
  _profiles = Stored::listOf<Profile>(readOrKeepAside(_prefs, listKey, Json::value_t::array));
  const auto last = _prefs.text(currentKey);
  // The list must be loaded before this, as `byId` searches it. A remembered profile that is gone
  // leaves nobody chosen.
  choose(last && byId(*last) && !_settings.get(setting::askProfile) ? last : std::nullopt);
}

const Profile* ProfileList::byId(const QString& id) const {
  const qsizetype at = indexOf(id);
  // Points into the list, so it holds only until the list changes.
  return at < 0 ? nullptr : &_profiles[at];
}

void ProfileList::select(QString id) {
  if (!byId(id)) return;
  _prefs.setText(currentKey, id);
  choose(id);
}

void ProfileList::resetSelection() {
  _prefs.remove(currentKey);
  choose(std::nullopt);
}

bool ProfileList::shouldAskAfterLongAway(Millis away, bool playing) const {
  return away >= 4h && !playing && current() && _profiles.size() >= 2 &&
         _settings.get(setting::askProfile);
}

bool ProfileList::afterLongAway(Millis away, bool playing) {
  const bool isDue = shouldAskAfterLongAway(away, playing);
  if (isDue) resetSelection();
  return isDue;
}

QCoro::Task<Result<>> ProfileList::add(Profile profile) {
  if (byId(profile.id)) co_return {};
  _profiles << profile;
  co_return co_await saveOrUndo([&] {
    // By id, since the position may have shifted during the wait.
    _profiles.removeIf([&](const Profile& other) { return other.id == profile.id; });
    if (_chosenId == profile.id) _chosenId.reset();
  });
}

QCoro::Task<Result<>> ProfileList::update(Profile profile) {
  const qsizetype at = indexOf(profile.id);
  if (at < 0) co_return Failure(Failure::NotFound, "Profile no longer exists");
  profile = profile.asEditOf(_profiles[at]);
  const Profile before = std::exchange(_profiles[at], profile);
  // Finds the entry by its whole content: if another edit replaced it meanwhile, that one stays.
  co_return co_await saveOrUndo([&] { std::ranges::replace(_profiles, profile, before); });
}

QCoro::Task<Result<>> ProfileList::remove(QString id) {
  const qsizetype at = indexOf(id);
  // The last profile can't be removed; this too is answered as success.
  if (at < 0 || _profiles.size() < 2) co_return {};
  const Profile removed = _profiles.takeAt(at);
  const bool wasChosen = _chosenId == id;
  if (wasChosen) _chosenId.reset();
  _tombstones.bury(Tomb::profile(id), removed.updatedAt);
  _tombstones.save();
  const auto outcome = co_await saveOrUndo([&] {
    // The list may have become shorter meanwhile, so the old position is capped at its end.
    _profiles.insert(std::min(at, _profiles.size()), removed);
    // A profile chosen during the wait keeps its place.
    if (wasChosen && !_chosenId) _chosenId = id;
    _tombstones.lift({Tomb::profile(id)});
    _tombstones.save();
  });
  // Told only once the removal is on the disk, because until then it may be undone.
  if (outcome) emit _events.profileRemoved(id);
  co_return outcome;
}

void ProfileList::replaceAll(QList<Profile> profiles) {
  if (profiles == _profiles) return;
  const QList<Profile> before = std::exchange(_profiles, std::move(profiles));
  // Must precede `save`, which announces the choice to the listeners.
  if (!current()) _chosenId.reset();
  save();
  for (const Profile& profile : before)
    if (!byId(profile.id)) emit _events.profileRemoved(profile.id);
}

qsizetype ProfileList::indexOf(const QString& id) const {
  const auto found = std::ranges::find(_profiles, id, &Profile::id);
  return found == _profiles.end() ? -1 : found - _profiles.begin();
}

void ProfileList::choose(std::optional<QString> id) {
  _chosenId = std::move(id);
  emit _events.currentProfileChanged();
  _events.notifyListeners(Topic::All);
}

void ProfileList::save() {
  _prefs.setJson(listKey, Stored::arrayOf(_profiles));
  // Announces the list's change even where the choice is the same.
  choose(_chosenId);
}

// `undo` may refer to the caller's locals, as the caller awaits this task and so outlives it. The
// push waits for the disk, so a rejected change doesn't request one.
QCoro::Task<Result<>> ProfileList::saveOrUndo(std::function<void()> undo) {
  save();
  if (co_await _prefs.flush()) {
    _events.push(Push::Now);
    co_return {};
  }
  undo();
  save(); // or the preferences' next attempt would write the rejected list after all
  co_return Failure(Failure::Storage, "Profile storage rejected the write");
}
