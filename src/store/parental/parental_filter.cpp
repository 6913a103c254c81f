#include "store/parental/parental_filter.h"

#include "media/adult_names.h"
#include "media/plain_words.h"

namespace {

bool isTooHardForKids(const QString& plain) {
  static const Pattern sixteen(uR"((?:^|[^0-9])16(?:$|[^0-9]))");
  static const WordList words(
      u"*horror*, *horreur*, *epouvante*, *gore*, *slasher*, *thriller*, *serial killer*, "
      u"*serialkiller*, *tueur*, *torture*, *snuff*, *violence*, *violent*, "
      // horror
      u"terror, orrore, grusel*, griezel*, horor*, groza, grozy, groază, korku, skräck, skrekk, "
      u"gyser*, kauhu*, rémfilm*, ужасы, ужас, ужасов, жахи, хоррор*, хорор*, хорър*, τρόμου, "
      u"τρόμος, رعب, الرعب, ترسناک, אימה, हॉरर, "
      // thrillers and violence
      u"триллер*, трилер*, трилър*, θρίλερ, gerilim, gewalt, violencia, violenza, violência, "
      u"насилие"_qs);
  return sixteen.test(plain) || words.isIn(plain);
}

bool looksLikeChildrens(const QString& plain) {
  static const WordList words(
      u"*animation*, *dessin*, *cartoon*, *anime*, *manga*, *enfant*, *kids*, *jeunesse*, "
      u"*junior*, *famille*, *family*, *disney*, *pixar*, *dreamworks*, *illumination*, *ghibli*, "
      u"*nickelodeon*, *boomerang*, *gulli*, *piwi*, *toon*, *marmaille*, petit*, ptit*, "
      u"p tit*, "
      // children
      u"kinder*, jeugd, niños, infantil*, bambini, ragazzi, crianças, dzieci, çocuk*, copii, "
      u"djeca, dječji, deca, dečji, otroci, otroški, fëmijë, gyerek*, děti, dětské, deti, detské, "
      u"barn, barne*, børn, børne*, lapset, lasten*, дети, детям, детск*, діти, дитяч*, деца, "
      u"παιδιά, παιδικά, παιδικές, أطفال, الأطفال, للأطفال, کودک*, ילדים, לילדים, बच्चे, बच्चों, "
      // drawn films
      u"zeichentrick*, trickfilm*, tekenfilm*, dibujos animados, animación, cartoni, animazione, "
      u"desenhos, animação, bajki, animowane, çizgi film*, desene, crtani, crtići, risanke, "
      u"rajzfilm*, mesék, pohádky, rozprávky, animované, tecknat, tegnefilm*, piirretyt, "
      u"animaatio*, мульт*, анимация, анімація, κινούμενα σχέδια, كرتون, کارتون, אנימציה, कार्टून, "
      // the family
      u"familie, familiar, famiglia, família, rodzinne, aile, obiteljski, porodični, családi, "
      u"rodinné, familj, perhe, семейн*, сімейн*, οικογενειακ*, عائلي, משפחה"_qs);
  return words.isIn(plain);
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
  for (const auto& [key, decision] : json::object(overrides).items()) {
    if (!decision.is_boolean()) continue;
    const QString name = QString::fromStdString(key);
    const bool isOpen = decision.get<bool>();
    filter._decisions.insert(name, isOpen);
    // Of two that mean the same name, the stricter holds.
    const QString letters = nameKey(name);
    filter._decisionOfLetters[letters] = isOpen && filter._decisionOfLetters.value(letters, true);
  }
  return filter;
}

std::optional<bool> ParentalFilter::decisionOn(const QString& category) const {
  if (const auto found = _decisions.find(category); found != _decisions.end()) return *found;
  if (_decisionOfLetters.isEmpty()) return std::nullopt;
  const auto found = _decisionOfLetters.find(nameKey(category));
  return found == _decisionOfLetters.end() ? std::nullopt : std::optional(*found);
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
  if (isAdultCategory(name)) return false;
  if (!isKids()) return true;
  const QString plain = plainWords(name);
  return decisionOn(name).value_or(!isTooHardForKids(plain) && looksLikeChildrens(plain));
}

bool ParentalFilter::forbidsTitlesOf(const QString& category) const {
  if (!isRestricted()) return false;
  return isAdultCategory(category) ||
         (isKids() && !decisionOn(category).value_or(!isTooHardForKids(plainWords(category))));
}

bool ParentalFilter::suitsKids(const QString& title) {
  return !isAdultCategory(title) && !isTooHardForKids(plainWords(title));
}
