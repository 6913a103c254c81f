#include "store/parental/parental_rules.h"

#include "store/storage/stored_json.h"

namespace {

const QString overridesKey = u"kids_cat_over_v1"_qs;
const QString ageLimitsKey = u"age_limits_v1"_qs;

} // namespace

ParentalRules::ParentalRules(Household& home) : _home(home), _watching(home.profiles.currentId()) {
  QObject::connect(&home.events, &StoreEvents::currentProfileChanged, &_listener, [this] {
    const QString now = _home.profiles.currentId();
    if (std::exchange(_watching, now) != now) _ageUnlocked.clear();
  });
}

ParentalFilter ParentalRules::filter() const {
  return _home.profiles.currentIsKids() ? kidsFilter(_home.profiles.currentId()) : ParentalFilter();
}

ParentalFilter ParentalRules::kidsFilter(const QString& profileId) const {
  return ParentalFilter::forKids(overridesOf(profileId));
}

std::optional<bool> ParentalRules::kidsCatOverride(const QString& profileId,
                                                   const QString& category) const {
  const Json& allowed = json::at(overridesOf(profileId), category);
  return allowed.is_boolean() ? std::optional(allowed.get<bool>()) : std::nullopt;
}

void ParentalRules::setKidsCatOverride(const QString& profileId, const QString& category,
                                       std::optional<bool> allowed) {
  setOverrides(profileId,
               stored::with(overridesOf(profileId), category, allowed ? Json(*allowed) : Json()));
}

void ParentalRules::clearKidsCatOverrides(const QString& profileId) {
  setOverrides(profileId, nullptr);
}

bool ParentalRules::hasAdultPin() const {
  return std::ranges::any_of(_home.profiles.all(), [](const Profile& profile) {
    return !profile.kids && !profile.pin.isEmpty();
  });
}

bool ParentalRules::adultPin(const QString& typed) const {
  return std::ranges::any_of(_home.profiles.all(), [&](const Profile& profile) {
    return !profile.kids && profile.verifyPin(typed);
  });
}

int ParentalRules::ageLimit(const QString& profileId) const {
  return int(stored::whole(json::at(_home.settings.value(ageLimitsKey), profileId)).value_or(0));
}

void ParentalRules::setAgeLimit(const QString& profileId, int age) {
  _home.settings.set(ageLimitsKey, stored::with(_home.settings.value(ageLimitsKey), profileId,
                                                age > 0 ? Json(age) : Json()));
}

const Json& ParentalRules::overridesOf(const QString& profileId) const {
  return json::at(_home.settings.value(overridesKey), profileId);
}

void ParentalRules::setOverrides(const QString& profileId, const Json& overrides) {
  _home.settings.set(overridesKey,
                     stored::with(_home.settings.value(overridesKey), profileId, overrides));
}
