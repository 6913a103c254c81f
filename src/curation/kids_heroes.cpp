#include "curation/kids_heroes.h"

#include "catalog/catalog_db.h"
#include "curation/matched_cards.h"

namespace {

struct Franchise {
  const char* names; ///< the one that is shown, then its aliases, parted by "|"
  QRgb color;
};

constexpr Franchise franchises[] = {
    {"Pat' Patrouille|Paw Patrol|La Pat Patrouille", 0x2563EB},
    {"Bluey", 0x38BDF8},
    {"Peppa Pig", 0xF472B6},
    {"Pyjamasques|PJ Masks", 0x7C3AED},
    {"Miraculous|Miraculous, les aventures de Ladybug et Chat Noir", 0xEF4444},
    {"Spidey et ses amis extraordinaires|Spidey and His Amazing Friends", 0xDC2626},
    {"La Reine des neiges|Frozen", 0x60A5FA},
    {"Toy Story", 0xF59E0B},
    {"Cars", 0xDC2626},
    {"Les Minions|Minions", 0xFACC15},
    {"Moi, moche et méchant|Despicable Me", 0xFBBF24},
    {"Pokémon|Pokemon", 0xFDE047},
    {"Masha et Michka|Masha and the Bear", 0xEC4899},
    {"T'choupi|Tchoupi", 0xF97316},
    {"Trotro", 0x94A3B8},
    {"Simon", 0x34D399},
    {"Oui-Oui|Oui Oui", 0xEF4444},
    {"Les Schtroumpfs|The Smurfs", 0x3B82F6},
    {"La Maison de Mickey|Mickey Mouse", 0xEF4444},
    {"Sonic|Sonic le film", 0x2563EB},
    {"Super Mario Bros|Super Mario Bros. le film", 0xDC2626},
    {"Barbie", 0xF472B6},
    {"Gabby et la maison magique|Gabby's Dollhouse", 0xC084FC},
    {"Dragons|Dragons : Cavaliers de Beurk", 0x16A34A},
};

/// One request at a time, so that the catalog answers the screens in between.
QCoro::Task<QList<KidsHero>> findHeroes(QString sourceId, Audience audience) {
  QList<KidsHero> heroes;
  for (const Franchise& franchise : franchises) {
    const QStringList names = QString::fromUtf8(franchise.names).split(u'|');
    for (const QString& name : names) {
      const auto cards = (co_await CatalogDb::titled(sourceId, audience, name)).valueOr({});
      if (cards.isEmpty()) continue;
      heroes.append({names.first(), franchise.color, cards.first()});
      break;
    }
  }
  co_return heroes;
}

} // namespace

QCoro::Task<QList<KidsHero>> KidsHeroes::of(QString sourceId, Audience audience) {
  static MatchedCards<QList<KidsHero>> heroes(
      [](const QList<KidsHero>& found) { return found.isEmpty() ? Keep::never : Keep::always; });
  return heroes.get(sourceId, audience, [&] { return findHeroes(sourceId, audience); });
}
