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

ParentalFilter ParentalFilter::knowing(const QList<Category>& categories) const {
  ParentalFilter filter = *this;
  for (const Category& category : categories)
    if (!allowedCategory(category.name)) filter._closedIds << category.id;
  return filter;
}

bool ParentalFilter::allowed(const QString& text) const {
  return !_isKids || !(isAdultCategory(text) || isTooHardForKids(text));
}

bool ParentalFilter::allowedCategory(const QString& name) const {
  if (isAdultCategory(name)) return false;
  if (!_isKids) return true;
  return json::boolean(json::at(_overrides, name),
                       !isTooHardForKids(name) && looksLikeChildrens(name));
}

bool ParentalFilter::allowed(const MediaItem& item) const {
  return !_closedIds.contains(item.categoryId) && allowed(item.name);
}

QList<Category> ParentalFilter::categories(QList<Category> all) const {
  all.removeIf([this](const Category& category) { return !allowedCategory(category.name); });
  return all;
}

QList<MediaItem> ParentalFilter::items(QList<MediaItem> all) const {
  all.removeIf([this](const MediaItem& item) { return !allowed(item); });
  return all;
}

bool ParentalFilter::isAdultCategory(const QString& name) {
  return adultCategoryPattern().test(name);
}
