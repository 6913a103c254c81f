#pragma once

#include "store/profile.h"
#include "store/settings.h"
#include "store/sync/tombstones.h"

/// The household's profiles, and who is watching.
/// Pointers are valid until the next change: copy the profile before a wait.
class ProfileList {
public:
  ProfileList(Preferences& prefs, const Settings& settings, Tombstones& tombstones,
              StoreEvents& events);

  /// Nobody is watching afterwards, unless the setting "ask_profile" is off.
  void load();

  const QList<Profile>& all() const { return _profiles; }
  /// Null while nobody is chosen.
  const Profile* current() const { return _chosenId ? byId(*_chosenId) : nullptr; }
  /// Whose personal data are in use: "default" while nobody is chosen.
  QString currentId() const { return _chosenId.value_or(u"default"_qs); }
  bool currentIsKids() const { return current() && current()->kids; }
  const Profile* byId(const QString& id) const;

  /// Asks for no PIN: that is the caller's part.
  void select(QString id);
  /// Brings back the question of who is watching.
  void resetSelection();
  bool shouldAskAfterLongAway(Millis away, bool playing) const;
  /// Resets the selection when the question is due, and says whether it was.
  bool afterLongAway(Millis away, bool playing);

  // These change the list at once and answer when it is on the disk. A rejected write takes the
  // change back, and fails with `Storage`.

  /// A known id changes nothing.
  QCoro::Task<Result<>> add(Profile profile);
  /// Fails with `NotFound` when it was removed meanwhile.
  QCoro::Task<Result<>> update(Profile profile);
  /// The last profile stays.
  QCoro::Task<Result<>> remove(QString id);

  /// Takes the outcome of a merge. Whoever watches goes on watching while they are among them.
  void replaceAll(QList<Profile> profiles);

private:
  qsizetype indexOf(const QString& id) const;
  void choose(std::optional<QString> id);
  void save();
  QCoro::Task<Result<>> saveOrUndo(std::function<void()> undo);

  Preferences& _prefs;
  const Settings& _settings;
  Tombstones& _tombstones;
  StoreEvents& _events;
  QList<Profile> _profiles;
  std::optional<QString> _chosenId;
};
