#pragma once

#include "media/favorite_groups.h"
#include "store/household.h"
#include "store/parental/parental_filter.h"

#include <QSet>

/// What parents have decided about who may see what.
class ParentalRules {
public:
  explicit ParentalRules(Household& home);

  /// A minor is whoever has an age limit and no kids profile.
  AgeGroup groupOf(const Profile& profile) const;
  /// Who is watching now; an adult while nobody is chosen.
  AgeGroup ageGroup() const;
  /// Whether that is a child or a minor.
  bool isViewerRestricted() const { return ageGroup() != AgeGroup::Adult; }
  /// Not while nobody is chosen: that may be a child.
  bool isAdultWatching() const { return _household.profiles.current() && !isViewerRestricted(); }
  /// For whoever is watching now. Screens ask `Audience::current`.
  ParentalFilter filter() const;
  /// What this profile sees, or would see, as a child.
  ParentalFilter kidsFilter(const QString& profileId) const;

  /// None leaves it to the category's name again. What was decided under other names with its
  /// letters is decided anew, unless these are `listed` today.
  void setKidsCatOverride(const QString& profileId, const QString& category,
                          std::optional<bool> allowed, const QStringList& listed = {});
  void clearKidsCatOverrides(const QString& profileId);

  /// Whether some adult's profile has a PIN.
  bool hasAdultPin() const;
  /// Whether it is the PIN of some adult's profile.
  bool adultPin(const QString& typed) const;

  /// 0 for no limit.
  int ageLimit(const QString& profileId) const;
  void setAgeLimit(const QString& profileId, int age);
  /// An adult has let this title through; that holds until somebody else is watching.
  void unlockAge(const SourcedItem& title) { _ageUnlocked << keyOf(title); }
  bool isAgeUnlocked(const SourcedItem& title) const { return _ageUnlocked.contains(keyOf(title)); }

private:
  /// Those whose PIN lets others through. Whoever has an age limit is none of them, except where
  /// all but the children have one.
  QList<Profile> adultsWithPin() const;
  static QString keyOf(const SourcedItem& title);
  const Json& overridesOf(const QString& profileId) const;
  void setOverrides(const QString& profileId, const Json& overrides);

  Household& _household;
  QSet<QString> _ageUnlocked;
  QString _watching;
  QObject _listener;
};
