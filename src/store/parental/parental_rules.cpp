#include "store/parental/parental_rules.h"

#include "media/plain_words.h"
#include "store/storage/stored_json.h"

ParentalRules::ParentalRules(Household& home)
    : _household(home), _watching(home.profiles.currentId()) {
  QObject::connect(&home.events, &StoreEvents::currentProfileChanged, &_listener, [this] {
    const QString now = _household.profiles.currentId();
    if (std::exchange(_watching, now) != now) _ageUnlocked.clear();
  });
}

AgeGroup ParentalRules::groupOf(const Profile& profile) const {
  if (profile.kids) return AgeGroup::Child;
  return ageLimit(profile.id) > 0 ? AgeGroup::Minor : AgeGroup::Adult;
}

AgeGroup ParentalRules::ageGroup() const {
  const Profile* viewer = _household.profiles.current();
  return viewer ? groupOf(*viewer) : AgeGroup::Adult;
}

ParentalFilter ParentalRules::filter() const {
  switch (ageGroup()) {
  case AgeGroup::Adult: return ParentalFilter::forAdults();
  case AgeGroup::Minor: return ParentalFilter::forMinors();
  case AgeGroup::Child: break;
  }
  return kidsFilter(_household.profiles.currentId());
}

ParentalFilter ParentalRules::kidsFilter(const QString& profileId) const {
  return ParentalFilter::forKids(overridesOf(profileId));
}

void ParentalRules::setKidsCatOverride(const QString& profileId, const QString& category,
                                       std::optional<bool> allowed, const QStringList& listed) {
  const Json before = overridesOf(profileId);
  const Json decision = allowed ? Json(*allowed) : Json();
  Json overrides = Stored::with(before, category, decision);
  // Another device may still know the category by the name that it had.
  for (const auto& [key, _] : json::object(before).items())
    if (const QString name = QString::fromStdString(key);
        nameKey(name) == nameKey(category) && !listed.contains(name))
      overrides = Stored::with(overrides, name, decision);
  setOverrides(profileId, overrides);
}

void ParentalRules::clearKidsCatOverrides(const QString& profileId) {
  setOverrides(profileId, nullptr);
}

QList<Profile> ParentalRules::adultsWithPin() const {
  const QList<Profile> all = _household.profiles.all();
  const auto isOf = [this](AgeGroup group) {
    return [=, this](const Profile& profile) { return groupOf(profile) == group; };
  };
  const AgeGroup grownUp =
      std::ranges::any_of(all, isOf(AgeGroup::Adult)) ? AgeGroup::Adult : AgeGroup::Minor;
  QList<Profile> found;
  std::ranges::copy_if(all, std::back_inserter(found), isOf(grownUp));
  found.removeIf([](const Profile& profile) { return profile.pin.isEmpty(); });
  return found;
}

bool ParentalRules::hasAdultPin() const { return !adultsWithPin().isEmpty(); }

bool ParentalRules::adultPin(const QString& typed) const {
  const QList<Profile> adults = adultsWithPin();
  return std::ranges::any_of(adults, [&](const Profile& adult) { return adult.verifyPin(typed); });
}

int ParentalRules::ageLimit(const QString& profileId) const {
  return int(
      Stored::whole(json::at(_household.settings.get(setting::ageLimits), profileId)).value_or(0));
}

void ParentalRules::setAgeLimit(const QString& profileId, int age) {
  _household.settings.set(setting::ageLimits,
                          Stored::with(_household.settings.get(setting::ageLimits), profileId,
                                       age > 0 ? Json(age) : Json()));
}

/// A film and a series may have the same id, and so may the titles of two sources.
QString ParentalRules::keyOf(const SourcedItem& title) {
  return title.sourceId + u'|' + itemKey(title.item);
}

const Json& ParentalRules::overridesOf(const QString& profileId) const {
  return json::at(_household.settings.get(setting::kidsCategoryOverrides), profileId);
}

void ParentalRules::setOverrides(const QString& profileId, const Json& overrides) {
  _household.settings.set(
      setting::kidsCategoryOverrides,
      Stored::with(_household.settings.get(setting::kidsCategoryOverrides), profileId, overrides));
}
