/*
 * Searches a source's catalog for a fixed table of children's franchises and returns the ones it
 * finds with a name, a colour and a card. findHeroes turns the table into two lists of the same
 * order, the names to show and the spellings to search for. CatalogIndex answers with cards and
 * places, and a place leads back to the name and the colour. KidsHeroes::of puts a shared
 * MatchedCards in front of that search.
 */
#include "curation/kids_heroes.h"

#include "catalog/catalog_index.h"
#include "curation/matched_cards.h"

namespace {

// One row of the table. Both texts are UTF-8 and are split at "|", so no title may contain that
// sign. The names are picked by the number of the interface's language, so their order must stay
// that of I18n::lang(). A row has either one name or all seven: with fewer, the languages at the
// end would fall back to the first name.
struct Franchise {
  /// In French, English, Spanish, German, Italian, Portuguese and Dutch, or one for all.
  const char* names;
  // These are searched for but never shown, so their order needn't follow the languages.
  const char* otherTitles; ///< what films and series of it are also called
  // Written as 0xRRGGBB. The alpha byte is zero, but QColor ignores it when made from a QRgb, so
  // the colour is opaque.
  QRgb color;
};

// Articles, accents and signs make no difference.
constexpr Franchise franchises[] = {
    {"Pat' Patrouille|PAW Patrol|Patrulla Canina|PAW Patrol|PAW Patrol|Patrulha Pata|PAW Patrol",
     "PAW Patrol - Helfer auf vier Pfoten|PAW Patrol - La squadra dei cuccioli|Patrulha Canina",
     0x2563EB},
    {"Bluey", "", 0x38BDF8},
    {"Peppa Pig|Peppa Pig|Peppa Pig|Peppa Wutz|Peppa Pig|Porquinha Peppa|Peppa Pig", "", 0xF472B6},
    {"Pyjamasques|PJ Masks|PJ Masks|PJ Masks|PJ Masks|PJ Masks|PJ Masks",
     "PJ Masks: Héroes en pijamas|PJ Masks - Pyjamahelden|PJ Masks - Super Pigiamini|"
     "PJ Masks: Heróis em Pijamas",
     0x7C3AED},
    {"Miraculous",
     "Miraculous, les aventures de Ladybug et Chat Noir|Miraculous: Tales of Ladybug & Cat Noir|"
     "Miraculous: Las aventuras de Ladybug|Prodigiosa: Las aventuras de Ladybug|"
     "Miraculous - Geschichten von Ladybug und Cat Noir|"
     "Miraculous - Le storie di Ladybug e Chat Noir|Miraculous: As Aventuras de Ladybug|"
     "Miraculous: Avonturen van Ladybug en Cat Noir",
     0xEF4444},
    {"Spidey et ses amis extraordinaires|Spidey and His Amazing Friends|Spidey y su superequipo|"
     "Spidey und seine Super-Freunde|Spidey e i suoi fantastici amici|"
     "Spidey e os Seus Amigos Espetaculares|Spidey en zijn geweldige vrienden",
     "Spidey e Seus Amigos Espetaculares", 0xDC2626},
    {"La Reine des neiges|Frozen|Frozen|Die Eiskönigin|Frozen|Frozen|Frozen",
     "Frozen: El reino del hielo|Die Eiskönigin - Völlig unverfroren|"
     "Frozen - Il regno di ghiaccio|Frozen - O Reino do Gelo|Frozen: Uma Aventura Congelante",
     0x60A5FA},
    {"Toy Story", "", 0xF59E0B},
    {"Cars|Cars|Cars|Cars|Cars|Carros|Cars", "Cars : Quatre roues|Cars - Motori ruggenti",
     0xDC2626},
    {"Les Minions|Minions|Los Minions|Minions|Minions|Mínimos|Minions", "", 0xFACC15},
    {"Moi, moche et méchant|Despicable Me|Gru, mi villano favorito|"
     "Ich - Einfach unverbesserlich|Cattivissimo me|Gru - O Maldisposto|Verschrikkelijke Ikke",
     "Mi villano favorito|Meu Malvado Favorito", 0xFBBF24},
    {"Pokémon", "", 0xFDE047},
    {"Masha et Michka|Masha and the Bear|Masha y el Oso|Mascha und der Bär|Masha e Orso|"
     "Masha e o Urso|Masha en de Beer",
     "", 0xEC4899},
    {"T'choupi", "T'choupi et ses amis|T'choupi à l'école", 0xF97316},
    {"Trotro", "", 0x94A3B8},
    {"Simon", "", 0x34D399},
    {"Oui-Oui|Noddy|Noddy|Noddy|Noddy|Noddy|Noddy", "", 0xEF4444},
    {"Les Schtroumpfs|The Smurfs|Los Pitufos|Die Schlümpfe|I Puffi|Os Smurfs|De Smurfen",
     "Os Estrumpfes", 0x3B82F6},
    {"La Maison de Mickey|Mickey Mouse|Mickey Mouse|Micky Maus|Topolino|Mickey Mouse|Mickey Mouse",
     "Mickey Mouse Clubhouse|La casa de Mickey Mouse|Micky Maus Wunderhaus|La casa di Topolino|"
     "A Casa do Mickey Mouse|Mickey Mouse Clubhuis",
     0xEF4444},
    {"Sonic", "Sonic le film|Sonic the Hedgehog|Sonic: La película|Sonic - Il film|Sonic: O Filme",
     0x2563EB},
    {"Super Mario Bros",
     "Super Mario Bros. le film|The Super Mario Bros. Movie|Super Mario Bros.: La película|"
     "Der Super Mario Bros. Film|Super Mario Bros. - Il film|Super Mario Bros.: O Filme|"
     "De Super Mario Bros. Film",
     0xDC2626},
    {"Barbie", "", 0xF472B6},
    {"Gabby et la maison magique|Gabby's Dollhouse|La casa de muñecas de Gabby|Gabby's Dollhouse|"
     "La casa delle bambole di Gabby|A Casa de Bonecas da Gabby|Gabby's poppenhuis",
     "Gabbys Puppenhaus|A Casa Mágica da Gabby", 0xC084FC},
    {"Dragons|How to Train Your Dragon|Cómo entrenar a tu dragón|Drachenzähmen leicht gemacht|"
     "Dragon Trainer|Como Treinares o Teu Dragão|Hoe tem je een draak",
     "Dragons : Cavaliers de Beurk|DreamWorks Dragons|Dragons - Die Reiter von Berk|"
     "Dragones: Los jinetes de Mema|Dragons - I paladini di Berk|Como Treinar o Seu Dragão",
     0x16A34A},
};

QCoro::Task<QList<KidsHero>> findHeroes(QString sourceId, Audience audience) {
  QStringList names;
  // Grows in step with `names`, one entry for each row of the table. Skipping a row in the loop
  // would shift the places, and heroes would get the colour of another row.
  QList<CatalogIndex::Wanted> wanted;
  for (const Franchise& franchise : franchises) {
    const QStringList inAllLanguages = QString::fromUtf8(franchise.names).split(u'|');
    // In German, number 3, the row of "Peppa Pig" gives "Peppa Wutz". The row of "Bluey" has
    // nothing at 3, so its first and only name is taken.
    names << inAllLanguages.value(int(I18n::lang()), inAllLanguages.first());
    // The name in the interface's language leads, then come those of all languages, where it
    // appears again, and last the other titles. A source can thus offer a franchise in a language
    // that isn't the interface's.
    wanted << CatalogIndex::Wanted{QStringList(names.last()) + inAllLanguages +
                                   QString::fromUtf8(franchise.otherTitles).split(u'|')};
  }
  QList<KidsHero> heroes;
  const auto found = co_await CatalogIndex::available(sourceId, audience, wanted);
  // `place` is the index of the wanted entry that the card answers, and so of the row in
  // `franchises`. The heroes keep the order of `found`.
  for (const auto& [card, place] : found)
    heroes.append({names.at(place), franchises[place].color, card});
  co_return heroes;
}

} // namespace

QCoro::Task<QList<KidsHero>> KidsHeroes::of(QString sourceId, Audience audience) {
  // An empty result isn't kept, so a source whose catalog has none of them yet is searched again
  // at the next call.
  static MatchedCards<QList<KidsHero>> heroes(
      [](const QList<KidsHero>& found) { return found.isEmpty() ? Keep::never : Keep::always; });
  return heroes.get(sourceId, audience, [&] { return findHeroes(sourceId, audience); });
}
