#include "store/parental/parental_filter.h"

#include "media/adult_names.h"
#include "media/genre_words.h"
#include "media/plain_words.h"
#include "store/categories_meant.h"

namespace {

/// Of a title, too. More words would refuse "Gruseliges Halloween".
bool isTooHardForKids(const QString& plain) {
  static const Pattern sixteen(uR"((?:^|[^0-9])16(?:$|[^0-9]))");
  static const WordList words(
      u"*horror*, *horreur*, *epouvante*, *gore*, *slasher*, *thriller*, *serial killer*, "
      u"*serialkiller*, *tueur*, *torture*, *snuff*, *violence*, *violent*"_qs);
  return sixteen.test(plain) || words.isIn(plain);
}

bool isHardCategory(const QString& name) {
  static const WordList violence(u"gewalt, violencia, violenza, violência, насилие"_qs);
  const QString plain = plainWords(name);
  return isTooHardForKids(plain) || violence.isIn(plain) || isForGrownUps(name) ||
         genresNamedIn(name, FilmGenre::Horror | FilmGenre::Thriller);
}

bool looksLikeChildrens(const QString& name) {
  static const WordList words(
      u"*junior*, *disney*, *pixar*, *dreamworks*, *illumination*, *ghibli*, *nickelodeon*, "
      u"*boomerang*, *gulli*, *piwi*, *toon*, *marmaille*, ptit*, "
      u"p tit*, petit, petits, petite enfance"_qs);
  return genresNamedIn(name, FilmGenre::Animation | FilmGenre::Family) ||
         words.isIn(plainWords(name));
}

} // namespace

ParentalFilter ParentalFilter::forMinors() {
  ParentalFilter filter;
  filter._viewer = AgeGroup::Minor;
  return filter;
}

ParentalFilter ParentalFilter::forKids(const Json& overrides) {
  ParentalFilter filter;
  filter._viewer = AgeGroup::Child;
  for (const auto& [name, decision] : json::object(overrides).items())
    if (decision.is_boolean())
      filter._decisions.insert(QString::fromStdString(name), decision.get<bool>());
  return filter;
}

ParentalFilter ParentalFilter::amid(const QStringList& listed) const {
  if (_decisions.isEmpty()) return *this;
  ParentalFilter filter = *this;
  filter._decisions.clear();
  const auto meant = CategoriesMeant(listed).by(_decisions.keys());
  for (const auto& [name, categories] : meant.asKeyValueRange())
    for (const QString& category : categories)
      filter._decisions[category] = _decisions[name] && filter._decisions.value(category, true);
  return filter;
}

bool ParentalFilter::allowed(const QString& text) const {
  switch (_viewer) {
  case AgeGroup::Adult: return true;
  case AgeGroup::Minor: return !nameLooksAdult(text);
  case AgeGroup::Child: break;
  }
  return suitsKids(text);
}

bool ParentalFilter::allowedCategory(const QString& name) const {
  if (forbidsTitlesOf(name) || isAdultCategory(name)) return false;
  return !isKids() || _decisions.value(name, looksLikeChildrens(name));
}

bool ParentalFilter::forbidsTitlesOf(const QString& category) const {
  switch (_viewer) {
  case AgeGroup::Adult: return false;
  case AgeGroup::Minor: return isForGrownUps(category);
  case AgeGroup::Child: break;
  }
  if (isAdultCategory(category)) return true;
  const auto decision = _decisions.constFind(category);
  return decision == _decisions.cend() ? isHardCategory(category) : !*decision;
}

bool ParentalFilter::suitsKids(const QString& title) {
  return !hasAdultWords(title) && !isTooHardForKids(plainWords(title));
}
