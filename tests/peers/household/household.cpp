/*
 * Fills a household either from an offer file or by inventing channels, films and series, and
 * answers lookups on it. Each list is numbered from its own first id without gaps, so an id is
 * found by subtraction; removing or reordering rows would break that. Details and episodes are not
 * stored but recomputed from dice seeded with the work's name. The order of the draws is therefore
 * part of the result: one more draw in the middle changes what comes after it.
 */
#include "peers/household/household.h"

#include <QUrl>

#include "peers/household/channels.h"
#include "peers/household/offer_file.h"
#include "peers/household/words.h"

namespace {

/// An episode's id is its series' id, its season in one digit and its number in two.
constexpr int episodesPerSeries = 1000;

// The values serve as indices into Studio::_named, whose first dimension must match their number.
enum class Audience { Everyone, Kids, Adults };

struct Shelf {
  const char* category;
  const char* genre;
  Audience audience = Audience::Everyone;
};

// Both end with the shelves for kids and adults. Only the shelf tells whom a title is for, in
// whatever language the provider speaks.
const QList<Shelf> filmShelves{
    {"Nouveautés", "Drama"},
    {"Action & Aventure", "Action, Adventure"},
    {"Comédies", "Comedy"},
    {"Drames", "Drama, Romance"},
    {"Thrillers & Policiers", "Thriller, Crime"},
    {"Science-fiction", "Science Fiction"},
    {"Horreur", "Horror"},
    {"Festival favourites", "Drama, History"},
    {"Documentaires", "Documentary"},
    {"Kids & Animation", "Animation, Family", Audience::Kids},
    {"Für Erwachsene", "Adult", Audience::Adults},
};
const QList<Shelf> seriesShelves{
    {"Séries du moment", "Drama"},
    {"Séries policières", "Crime, Mystery"},
    {"Comedy series", "Comedy"},
    {"Séries fantastiques", "Fantasy, Science Fiction"},
    {"Séries Kids", "Animation, Family", Audience::Kids},
    {"Для взрослых", "Adult", Audience::Adults},
};

/// The ways in which panels tag a title (%1) and its year (%2).
QStringList taggings(bool french) {
  if (french) {
    return {"FR - %1 (%2) FHD", "|MULTI| %1 4K", "FR - %1 (%2)", "┃FR┃ %1 (%2) HD",
            "%1 (%2) TRUEFRENCH 1080p"};
  }
  return {"EN - %1 (%2) FHD", "|MULTI| %1 4K", "FR - %1 (%2) HD", "%1 (%2) VOSTFR",
          "┃EN┃ %1 (%2) HDCAM"};
}

/// Invents one work after the other, newest first, each with its versions.
class Studio {
public:
  // The shelves are kept by reference and must outlive the studio.
  Studio(const QList<Shelf>& shelves, int firstCategory, int firstId, int firstTitle,
         const QDateTime& now)
      : _shelves(shelves), _firstCategory(firstCategory), _firstId(firstId),
        _firstTitle(firstTitle), _now(now.toSecsSinceEpoch()), _year(now.date().year()) {}

  // Ids follow the order of the shelves, matching `_firstCategory + shelf` in `work`.
  QList<DemoHousehold::Category> categories() const {
    QList<DemoHousehold::Category> all;
    for (const auto& shelf : _shelves)
      all.append({_firstCategory + int(all.size()), shelf.category});
    return all;
  }

  void addWork(QList<DemoHousehold::Title>& titles) {
    // Every work has its own seed, so how many draws one work makes has no effect on the next.
    Dice dice(quint64(_firstId) + quint64(_works));
    auto title = work(dice);
    const auto& tags = _taggings[title.french];
    const int firstTag = dice.below(tags.size());
    // Four works in ten have one version and three have two, which makes 2.2 rows per work on
    // average.
    constexpr int versionCounts[] = {1, 1, 1, 1, 2, 2, 2, 3, 4, 5};
    const int versions = dice.pick(versionCounts);
    // The tags are taken in turn from a random start. There are five for each language and at most
    // five versions, so no two versions of a work share a tag.
    for (int version = 0; version < versions; ++version) {
      title.id = _firstId + int(titles.size());
      // The year goes in first, so that a "%2" within a work's name would not be replaced.
      title.name = QString(tags[(firstTag + version) % tags.size()])
                       .replace("%2", QString::number(title.year))
                       .replace("%1", title.work);
      title.extension = titles.size() % 3 == 2 ? u"mp4"_qs : u"mkv"_qs;
      // Rows 41, 138, 235 and so on, counted from 0.
      title.odd = titles.size() % 97 == 41;
      if (title.odd) title.name = u' ' + title.name + "  ";
      titles.append(title);
    }
    ++_works;
  }

private:
  DemoHousehold::Title work(Dice& dice) {
    const bool french = _works % 2 == 0;
    const auto last = int(_shelves.size()) - 1;
    // Counted from 0, work 52 is for adults and works 8, 17 and 26 are for kids. The draw leaves
    // out the last two shelves, so new shelves belong before those.
    const int shelf = _works % 53 == 52 ? last : _works % 9 == 8 ? last - 1 : dice.below(last - 1);
    // The first shelf holds titles of this year and the last. Elsewhere one title in four may be
    // up to 54 years old, the others up to 13.
    const int age = dice.below(shelf == 0 ? 2 : dice.oneIn(4) ? 55 : 14);
    // `added` falls with every work: the first is an hour old, the second 44,200 seconds. After
    // the first 1000 works the step shrinks from 40,600 seconds to 600, which keeps long lists
    // from reaching too far back.
    return {.work = nameFor(_shelves[shelf].audience, french),
            .year = _year - age,
            .categoryId = _firstCategory + shelf,
            .genre = _shelves[shelf].genre,
            .rating = dice.oneIn(14) ? 0 : dice.between(48, 89) / 10.0,
            .added = _now - 3600 - qint64(std::min(_works, 1000)) * 40'000 - qint64(_works) * 600,
            .french = french};
  }

  QString nameFor(Audience audience, bool french) {
    // Each audience and language counts for itself, so the count moves on without skipping indices
    // when other kinds of works come between.
    const int count = _named[int(audience)][french]++;
    if (audience == Audience::Adults) {
      return (french ? u"Nuits de velours %1"_qs : u"Velvet Nights %1"_qs).arg(count + 1);
    }
    const bool forKids = audience == Audience::Kids;
    // The languages share much of their stock; apart, neighbours don't read like translations.
    const int first = _firstTitle + (french ? 0 : 210);
    return Words::of(french).title(count + (forKids ? first / 13 : first), forKids);
  }

  const QList<Shelf>& _shelves;
  const QStringList _taggings[2] = {taggings(false), taggings(true)};
  int _firstCategory;
  int _firstId;
  int _firstTitle;
  qint64 _now;
  int _year;
  int _works = 0;
  /// How many works have a name, by audience and language.
  int _named[3][2] = {};
};

// For firstId 100001, id 100003 is items[2]. Ids below the first or past the end give null.
template <typename Item> const Item* byId(const QList<Item>& items, int firstId, int id) {
  return id >= firstId && id - firstId < items.size() ? &items[id - firstId] : nullptr;
}

QString plotOf(const DemoHousehold::Title& title, Dice& dice) {
  const auto& words = Words::of(title.french);
  return title.genre.contains("Family") ? dice.pick(words.kidsPlots) : words.plot(dice);
}

} // namespace

// A "poster" of "Le Lac" is "/pictures/poster/Le_Lac.jpg". Percent-encoding covers slashes too, so
// a name stays one segment of the path.
QString picturePath(const QString& shape, const QString& name) {
  const auto file = QUrl::toPercentEncoding(QString(name).replace(u' ', u'_'));
  return "/pictures/" + shape + u'/' + file +
         (shape == "logo" || shape == "title" ? ".png" : ".jpg");
}

QString DemoHousehold::Title::poster() const { return picturePath("poster", work); }

QString DemoHousehold::Title::backdrop() const { return picturePath("backdrop", work); }

DemoHousehold::DemoHousehold(Size size, const QDateTime& now) {
  // With a file, the other sizes are ignored.
  if (!size.file.isEmpty()) {
    readOffer(*this, size.file, now);
    return;
  }
  inventChannels(*this, size.channels);

  Studio filmStudio(filmShelves, 101, firstFilmId, 0, now);
  filmCategories = filmStudio.categories();
  if (size.filmRows > 0) {
    while (films.size() < size.filmRows) filmStudio.addWork(films);
    // The last work may have brought up to four rows too many.
    films.resize(size.filmRows);
  } else {
    for (int work = 0; work < size.films; ++work) filmStudio.addWork(films);
  }

  // The first title index of 1000 sets the series' names apart from the start of the films' range.
  Studio seriesStudio(seriesShelves, 201, firstSeriesId, 1000, now);
  seriesCategories = seriesStudio.categories();
  for (int work = 0; work < size.series; ++work) seriesStudio.addWork(series);
}

const DemoHousehold::Channel* DemoHousehold::channel(int id) const {
  const Channel* listed = byId(channels, firstChannelId, id);
  return listed && !listed->brand.isEmpty() ? listed : nullptr; // a separator is no channel
}

const DemoHousehold::Title* DemoHousehold::film(int id) const {
  return byId(films, firstFilmId, id);
}

const DemoHousehold::Title* DemoHousehold::oneSeries(int id) const {
  return byId(series, firstSeriesId, id);
}

bool DemoHousehold::hasEpisode(int id) const {
  // Episode 700001203 belongs to series 700001, season 2, number 3. The series' episodes are
  // generated again to see whether it has that one.
  const auto* parent = oneSeries(id / episodesPerSeries);
  return parent && std::ranges::count(episodes(*parent), id, &Episode::id) > 0;
}

DemoHousehold::Details DemoHousehold::details(const Title& title) {
  const auto& words = Words::of(title.french);
  // Seeded by the work and not the id, so all versions share their details. The fields are drawn
  // in the order written here.
  Dice dice(title.work);
  return {.plot = plotOf(title, dice),
          .director = words.person(dice),
          .cast =
              QStringList{words.person(dice), words.person(dice), words.person(dice)}.join(", "),
          .country = title.french ? "France" : "United Kingdom",
          .minutes = dice.between(84, 142)};
}

QList<DemoHousehold::Episode> DemoHousehold::episodes(const Title& series) {
  const auto& names = Words::of(series.french).episodes;
  Dice dice(series.work);
  // The first series is the one that tests reach for, so it has a second season for sure.
  const int seasons = std::max(dice.between(1, 4), series.id == firstSeriesId ? 2 : 1);
  const int length = dice.between(6, 12);
  // `turn` runs on across seasons, so a season starts with the name after the last one used.
  int turn = dice.below(names.size());
  QList<Episode> all;
  for (int season = 1; season <= seasons; ++season) {
    for (int number = 1; number <= length; ++number) {
      const auto& name = names[turn++ % names.size()];
      all.append({series.id * episodesPerSeries + season * 100 + number, season, number, name,
                  plotOf(series, dice), picturePath("backdrop", series.work + u' ' + name)});
    }
  }
  return all;
}
