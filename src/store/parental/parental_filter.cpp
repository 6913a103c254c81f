#include "store/parental/parental_filter.h"

#include "base/pattern.h"
#include "media/catalog_keys.h"

namespace {

bool isTooHardForKids(const QString& text) {
  static const Pattern words(uR"(horror|horreur|épouvante|epouvante|gore|slasher|thriller|)"
                             uR"(serial\s?killer|tueur|torture|snuff|(?:^|[^0-9])16(?:$|[^0-9])|)"
                             uR"(violence|violent)",
                             Pattern::IgnoreCase);
  return words.test(text);
}

bool looksLikeChildrens(const QString& name) {
  static const Pattern words(uR"(animation|animç|dessin|cartoon|anime|manga|enfant|kids|jeunesse|)"
                             uR"(junior|famille|family|disney|pixar|dreamworks|illumination|)"
                             uR"(ghibli|nickelodeon|boomerang|gulli|piwi|toon|marmaille|p.?tit)",
                             Pattern::IgnoreCase);
  return words.test(name);
}

} // namespace

ParentalFilter ParentalFilter::forKids(Json overrides) {
  ParentalFilter filter;
  filter._isKids = true;
  filter._overrides = std::move(overrides);
  return filter;
}

bool ParentalFilter::allowedCategory(const QString& name) const {
  if (isAdultCategory(name)) return false;
  if (!_isKids) return true;
  return json::boolean(json::at(_overrides, name),
                       !isTooHardForKids(name) && looksLikeChildrens(name));
}

bool ParentalFilter::forbidsTitlesOf(const QString& category) const {
  return _isKids && (isAdultCategory(category) ||
                     !json::boolean(json::at(_overrides, category), !isTooHardForKids(category)));
}

bool ParentalFilter::suitsKids(const QString& title) {
  return !isAdultCategory(title) && !isTooHardForKids(title);
}

bool ParentalFilter::isAdultCategory(const QString& name) {
  return adultCategoryPattern().test(name);
}
