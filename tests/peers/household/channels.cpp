/*
 * Builds the channel list and computes guides on demand. The fixed bouquets come first, then the
 * odd channels, then regional copies until the requested size is reached. A channel's id is
 * firstChannelId plus its place in the list, so channels may only be appended. Programmes are not
 * stored: they are worked out from the date and the channel's id, so overlapping requests agree
 * with each other.
 */
#include "peers/household/channels.h"

#include "peers/household/words.h"

namespace {

using Theme = DemoHousehold::Theme;
using Listing = DemoHousehold::Listing;

constexpr qint64 day = 86'400;

struct Bouquet {
  const char* category;
  Theme theme;
  /// Each as "country brand".
  const char* channels;
};

// The index in this table plus one is the category's id, and `invent` reads the theme by that
// index. Entries are cut by position: two letters of country, one space, then the brand.
constexpr Bouquet bouquets[] = {
    {"Généralistes", Theme::General,
     "FR Solenne|UK Norra One|FR Palisse 2|FR Tindra|UK Aldermere|BE La Meuse|UK Rook Comedy|"
     "FR Calla Maison|CH Léman Un|UK Norra Two|CA Boréal|UK Harbour Local"},
    {"News & Info", Theme::News,
     "UK Halde News|FR Vigie Info|US Meridian 24|FR Agora Direct|UK Ledger Business|BE Beffroi Info|"
     "DE Nordlicht News|FR Ciel Météo"},
    {"Sport", Theme::Sport,
     "UK Zephra Sport|FR Stade Un|FR Stade Deux|UK Motora|US Bleacher Live|FR Grand Large|"
     "ES Cancha|UK Fairway|FR Vélo & Co|IT Curva Sport"},
    {"Grand écran", Theme::Cinema,
     "FR Cinevar|UK Vintra Classic|UK Ostra Crime|FR Bobine|US Marquee|UK Ferrow Drama|"
     "FR Frisson Noir|FR Lanterne|US Redrock Western"},
    {"Découverte", Theme::Discovery,
     "UK Tern Wild|FR Lagune Voyage|UK Kvanta Science|FR Mémoires|UK Quillo Kitchen|FR Terroirs|"
     "US Overland|DE Weitblick|FR Abysses"},
    {"Kids & Jeunesse", Theme::Kids,
     "UK Brindle Kids|FR Pirouette|FR Câlin Junior|UK Doodle Toons|US Jellybean|FR Zigoto|"
     "BE Ketje Kids"},
    {"Musique", Theme::Music,
     "UK Polka Music|FR Brume Jazz|FR Palisse Arts|US Jukebox|UK Encore Live|FR Tempo Hits|"
     "IT Sipario"},
    {"Yetişkin", Theme::Adult, "FR Velours|UK Afterdark"},
};

// Everything that varies comes from `place`, not from dice. Place 0 with "FR" and "Solenne" gives
// id 1001, "FR| Solenne HD" and 7 archive days; place 2 has no archive, and place 3 has no quality
// tag and 3 days.
DemoHousehold::Channel invent(int place, const QString& country, const QString& brand,
                              int bouquet) {
  static const QStringList qualities{" HD", " FHD", " HD", "", " 4K", " HD", " FHD"};
  const auto theme = bouquets[bouquet].theme;
  const bool archived = place % 3 != 2 && theme != Theme::Adult;
  DemoHousehold::Channel channel{
      .id = firstChannelId + place,
      .name = country + "| " + brand + qualities[place % qualities.size()],
      .brand = brand,
      .categoryId = bouquet + 1,
      .guideId = QString(brand).remove(u' ').remove(u'&') + u'.' + country.toLower(),
      .logo = picturePath("logo", brand),
      .archiveDays = archived ? (place % 4 == 3 ? 3 : 7) : 0,
      .theme = theme,
      .french = QStringList{"FR", "BE", "CH", "CA"}.contains(country)};

  // What every provider has a few of.
  if (brand == "Harbour Local") channel.name = brand;
  // These tests want the exact brand, so a regional channel, whose brand has a place name
  // appended, keeps the usual form.
  if (brand == "Boréal") channel.name = "[CA] " + brand;
  if (brand == "Curva Sport") channel.name = "ITA: " + brand + " (backup)";
  if (brand == "Harbour Local" || brand == "Fairway") channel.logo.clear();
  if (brand == "Weitblick") channel.logo = picturePath("logo", "missing");
  if (brand == "Ciel Météo" || brand == "Jukebox") channel.guideId.clear();
  return channel;
}

/// The end of every real list: separators that play nothing, other scripts, careless guides, and
/// channels that belong to no category.
void addOddChannels(DemoHousehold& household) {
  // The bouquets' categories must be in the list already: eight of them make this one 9.
  const int world = int(household.channelCategories.size()) + 1;
  household.channelCategories.append({world, "Monde & World"});
  // Bouquet 0 only lends its theme, General; the category is replaced right after. The reference
  // returned is to the stored channel, so that the caller can set its listing, and holds only
  // until the next append.
  const auto add = [&](const QString& country, const QString& brand, int categoryId) -> auto& {
    auto channel = invent(int(household.channels.size()), country, brand, 0);
    channel.categoryId = categoryId;
    return household.channels.emplaceBack(channel);
  };
  // A separator takes up an id like any other row, which keeps ids in step with places. Its empty
  // brand is what DemoHousehold::channel knows it by.
  const auto separate = [&](const QString& heading) {
    const int id = firstChannelId + int(household.channels.size());
    household.channels.append(
        {.id = id, .name = "##### " + heading + " #####", .categoryId = world});
  };
  separate("Europe");
  add("FR", "L'Étoile des Quatre Vents", world).listing = Listing::Overlapping;
  add("RU", "Волна 24", world).listing = Listing::Brief;
  add("RU", "Берег 24", world).listing = Listing::WithGaps;
  add("GR", "Μελτέμι", world);
  separate("Orient");
  add("AR", "نسيم", world);
  // Category 0 is given to no category, since their ids start at 1.
  add("UK", "Stray Signal", 0);
}

// Brief goes before the theme, because it must hold for any theme. The others get multiples of
// five minutes: 15 to 45 for news, 85 to 130 for cinema.
int minutesOf(const DemoHousehold::Channel& channel, Dice& dice) {
  if (channel.listing == Listing::Brief) return dice.between(1, 3);
  switch (channel.theme) {
  case Theme::News: return dice.between(3, 9) * 5;
  case Theme::Kids: return dice.between(3, 8) * 5;
  case Theme::Cinema: return dice.between(17, 26) * 5;
  case Theme::Sport: return dice.between(9, 24) * 5;
  default: return dice.between(6, 16) * 5;
  }
}

/// `turn` counts the channel's programmes, so that none follows itself.
DemoHousehold::Programme programmeOf(const DemoHousehold::Channel& channel, int turn, qint64 start,
                                     qint64 stop) {
  const auto& words = Words::of(channel.french);
  // Seeded by start and channel instead of sharing the caller's dice, so the text stays the same
  // whichever period is asked for.
  Dice dice(quint64(start) * 31 + quint64(channel.id));
  if (channel.theme == Theme::Kids) {
    return {start, stop, words.title(turn % 143, true), dice.pick(words.kidsPlots)};
  }
  // A general channel shows a film or play in slots of 70 minutes or more, and an entry from its
  // list of shows in shorter ones.
  const bool drama = channel.theme == Theme::General && stop - start >= 70 * 60;
  if (drama || channel.theme == Theme::Cinema) {
    return {start, stop, words.title(dice.below(400)), words.plot(dice)};
  }
  const auto& shows = words.shows[int(channel.theme)];
  const auto& show = shows[turn % shows.size()];
  // A show is stored as "title~description"; an entry without the tilde can't be cut here.
  const auto mark = show.indexOf(u'~');
  return {start, stop, show.first(mark), show.sliced(mark + 1)};
}

} // namespace

void inventChannels(DemoHousehold& household, int atLeast) {
  auto& channels = household.channels;
  for (int bouquet = 0; bouquet < std::ssize(bouquets); ++bouquet) {
    household.channelCategories.append({bouquet + 1, bouquets[bouquet].category});
    for (const auto& entry : QString(bouquets[bouquet].channels).split(u'|')) {
      channels.append(invent(int(channels.size()), entry.first(2), entry.sliced(3), bouquet));
    }
  }

  // A copy taken before the odd channels join, so that separators never become parents. It also
  // keeps `categoryId - 1` below a valid index into the bouquets.
  const auto national = channels;
  addOddChannels(household);
  const auto& places = Words::places();
  // Each round goes through the 64 national channels with one place name: extra 0 and extra 64 are
  // both from Solenne, with the first and the second place. Once the places are used up, the brand
  // gets a number too, from 2 on.
  for (int extra = 0; channels.size() < atLeast; ++extra) {
    const auto parent = national[extra % national.size()];
    const auto round = extra / national.size();
    QString brand = parent.brand + u' ' + places[round % places.size()];
    if (round >= places.size()) brand += u" %1"_qs.arg(round / places.size() + 1);
    channels.append(
        invent(int(channels.size()), parent.french ? "FR" : "UK", brand, parent.categoryId - 1));
  }
}

QList<DemoHousehold::Programme> DemoHousehold::programmes(const Channel& channel, qint64 from,
                                                          qint64 to) {
  QList<Programme> found;
  if (channel.guideId.isEmpty()) return found;
  // A broadcasting day starts at four in the morning, UTC, and is laid out by itself.
  constexpr qint64 dayStart = 4 * 3600;
  // At 03:00 the broadcasting day of the date before is still running; taking off four hours
  // before dividing finds it.
  for (qint64 date = (from - dayStart) / day; date * day + dayStart < to; ++date) {
    // Lengths are drawn from the start of the day even if `from` is later. Starting at `from`
    // would give other times for each request.
    Dice dice(quint64(date) * 1'000'003 + quint64(channel.id));
    const qint64 end = (date + 1) * day + dayStart;
    int turn = dice.below(1000);
    for (qint64 start = end - day; start < std::min(end, to); ++turn) {
      qint64 next = start + minutesOf(channel, dice) * 60;
      // A programme that would end in the day's last 15 minutes, or beyond, ends with the day:
      // 03:50 becomes 04:00, while 03:45 stays. Brief listings are only cut, as stretching could
      // exceed their three minutes.
      if (next > end - (channel.listing == Listing::Brief ? 0 : 15 * 60)) next = end;
      const bool isListed = channel.listing != Listing::WithGaps || turn % 2 == 0;
      // The overlap lengthens `stop` alone; `next` still decides where the following programme
      // starts.
      const qint64 stop = next + (channel.listing == Listing::Overlapping ? 20 * 60 : 0);
      if (isListed && stop > from) found.append(programmeOf(channel, turn, start, stop));
      start = next;
    }
  }
  return found;
}
