#include "store/parental/parental_filter.h"

#include "media/adult_names.h"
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
  static const WordList words(
      // horror
      u"terror, orrore, grusel*, griezel*, horor*, groza, grozy, groază, korku, skräck, skrekk, "
      u"gyser*, kauhu*, rémfilm*, ужасы, ужас, ужасов, жахи, хоррор*, хорор*, хорър*, τρόμου, "
      u"τρόμος, رعب, الرعب, ترسناک, אימה, हॉरर, "
      // thrillers and violence
      u"триллер*, трилер*, трилър*, θρίλερ, gerilim, gewalt, violencia, violenza, violência, "
      u"насилие"_qs);
  const QString plain = plainWords(name);
  return isTooHardForKids(plain) || words.isIn(plain) || isForGrownUps(name);
}

bool looksLikeChildrens(const QString& name) {
  static const WordList words(
      u"*enfant*, *kids*, *jeunesse*, *junior*, *famille*, *family*, *disney*, *pixar*, "
      u"*dreamworks*, *illumination*, *ghibli*, *nickelodeon*, *boomerang*, *gulli*, *piwi*, "
      u"*toon*, *marmaille*, petit*, ptit*, p tit*, "
      // children
      u"kinder*, jeugd, niños, infantil*, bambini, ragazzi, crianças, dzieci, çocuk*, copii, "
      u"djeca, dječji, deca, dečji, otroci, otroški, fëmijë, gyerek*, děti, dětské, deti, detské, "
      u"barn, barne*, børn, børne*, lapset, lasten*, дети, детям, детск*, діти, дитяч*, деца, "
      u"παιδιά, παιδικά, παιδικές, أطفال, الأطفال, للأطفال, کودک*, ילדים, לילדים, बच्चे, बच्चों, "
      // the family
      u"familie, familiar, famiglia, família, rodzinne, aile, obiteljski, porodični, családi, "
      u"rodinné, familj, perhe, семейн*, сімейн*, οικογενειακ*, عائلي, משפחה"_qs);
  return isAnimation(name) || words.isIn(plainWords(name));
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
