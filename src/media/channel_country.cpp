#include "media/channel_country.h"

#include "base/pattern.h"
#include "media/title_text.h"

#include <QHash>
#include <QMap>
#include <algorithm>

namespace {

const Pattern tag(uR"(^\s*[|\[(]?\s*([A-Za-z]{2,3})\s*[|\]):\-–]+\s*)");
const Pattern brackets(uR"([\[(].*?[\])])");
const QString quality =
    uR"(\b(?:u?hd|fhd|sd|4k|8k|hevc|h\.?26[45]|\d{2,3}\s?fps|raw|backup|multi|vip|\d{3,4}p)\b)"_qs;
const Pattern qualityWords(quality, Pattern::IgnoreCase);
const Pattern namesNothing(u"^(?:"_qs + quality + uR"(|[^\p{L}\p{N}])*$)"_qs,
                           Pattern::IgnoreCase | Pattern::Unicode);

struct Country {
  QStringView code;
  QStringView english;
  QStringView french;
};

constexpr Country countries[] = {
    {u"FR", u"France", u"France"},
    {u"UK", u"United Kingdom", u"Royaume-Uni"},
    {u"US", u"United States", u"États-Unis"},
    {u"ES", u"Spain", u"Espagne"},
    {u"DE", u"Germany", u"Allemagne"},
    {u"IT", u"Italy", u"Italie"},
    {u"BE", u"Belgium", u"Belgique"},
    {u"CH", u"Switzerland", u"Suisse"},
    {u"CA", u"Canada", u"Canada"},
    {u"PT", u"Portugal", u"Portugal"},
    {u"NL", u"Netherlands", u"Pays-Bas"},
    {u"AR", u"Arabic", u"Arabe"},
    {u"TR", u"Turkey", u"Turquie"},
    {u"MA", u"Morocco", u"Maroc"},
    {u"DZ", u"Algeria", u"Algérie"},
    {u"TN", u"Tunisia", u"Tunisie"},
    {u"PL", u"Poland", u"Pologne"},
    {u"RO", u"Romania", u"Roumanie"},
    {u"IN", u"India", u"Inde"},
    {u"BR", u"Brazil", u"Brésil"},
    {u"MX", u"Mexico", u"Mexique"},
    {u"LAT", u"Latin America", u"Amérique latine"},
    {u"AF", u"Africa", u"Afrique"},
    {u"IE", u"Ireland", u"Irlande"},
    {u"AT", u"Austria", u"Autriche"},
    {u"GR", u"Greece", u"Grèce"},
    {u"SE", u"Sweden", u"Suède"},
    {u"NO", u"Norway", u"Norvège"},
    {u"DK", u"Denmark", u"Danemark"},
    {u"FI", u"Finland", u"Finlande"},
    {u"RU", u"Russia", u"Russie"},
    {u"AL", u"Albania", u"Albanie"},
};

} // namespace

QString ChannelCountry::of(const QString& name) {
  static const QStringList noCountries{"HD",  "SD",  "FHD", "UHD", "TV", "VIP",
                                       "THE", "NEW", "PPV", "VOD", "EPG"};
  static const QHash<QString, QString> aliases{
      {"FRA", "FR"}, {"ITA", "IT"}, {"ESP", "ES"}, {"GER", "DE"}, {"DEU", "DE"}, {"POR", "PT"},
      {"TUR", "TR"}, {"USA", "US"}, {"GBR", "UK"}, {"ENG", "UK"}, {"BEL", "BE"}, {"NLD", "NL"},
      {"POL", "PL"}, {"ARA", "AR"}, {"CAN", "CA"}, {"SUI", "CH"}, {"CHE", "CH"}, {"MAR", "MA"},
      {"ALG", "DZ"}, {"TUN", "TN"}, {"GB", "UK"}};
  const QString plain = TitleText::withPlainSigns(name);
  const Match found = tag.match(plain);
  // "CNN | HD" is all name.
  if (!found || namesNothing.test(QStringView(plain).sliced(found.end()))) return {};
  const QString code = found.text(1).toUpper();
  return noCountries.contains(code) ? QString() : aliases.value(code, code);
}

QString ChannelCountry::bareName(const QString& written) {
  const QString name = TitleText::withPlainSigns(written);
  const QString untagged = of(name).isEmpty() ? name : tag.replaced(name, u"");
  return TitleText::collapsed(
      qualityWords.replaced(brackets.replaced(untagged, u" "), u" ").replace(u'|', u' '));
}

bool ChannelCountry::isHeading(const QString& name) {
  static const Pattern ornaments(uR"(^\s*([^\p{L}\p{N}\s])\1\1)", Pattern::Unicode);
  return ornaments.test(name);
}

QList<ChannelCountry::Count> ChannelCountry::tally(const QStringList& codes) {
  QMap<QString, int> byCode;
  for (const QString& code : codes)
    if (!code.isEmpty()) ++byCode[code];
  QList<Count> counts;
  for (const auto& [code, count] : byCode.asKeyValueRange()) counts << Count{code, count};
  std::ranges::stable_sort(counts, std::greater(), &Count::count);
  return counts;
}

QString ChannelCountry::label(const QString& code, bool french, const Translator& translate) {
  const auto country = std::ranges::find(countries, QStringView(code), &Country::code);
  if (country == std::end(countries)) return code;
  const QString name = (french ? country->french : country->english).toString();
  return u"%1 (%2)"_qs.arg(french || !translate ? name : translate(name), code);
}
