/*
 * Answers film database lookups from the household's own titles. The first request builds the
 * filmography, which the handlers then search by id, title or predicate to put together their
 * JSON. Details such as keywords, episode ratings and biographies come from dice seeded with a
 * name or an id, so the order of rolls on one set of dice is part of the result.
 */
#include "peers/services/movie_database.h"

#include <QMap>

#include "peers/household/words.h"

namespace {

using Work = Filmography::Work;

int minutesOf(const Work& work) {
  const int film = DemoHousehold::details(*work.title).minutes;
  // An episode runs two fifths of the stated length, so 100 minutes become 40.
  return work.isSeries ? film * 2 / 5 : film;
}

// An unrated title shows 6.4 here, but the trending chart reads the raw rating and doesn't take it
// for a hit.
double ratingOf(const Work& work) { return work.title->rating > 0 ? work.title->rating : 6.4; }

QString certificationOf(const Work& work) {
  if (work.isForKids()) return "U";
  if (work.title->genre == "Horror") return "18";
  if (work.title->genre.contains("Crime")) return "16";
  return Dice(work.title->work).pick(QStringList{"U", "10", "12", "12", ""});
}

QJsonObject referenceTo(const Work& work) {
  const QString& name = work.title->work;
  // The added character gives this roll a seed of its own. The alternative title keeps the real
  // name even when the main one is replaced, and the people search relies on that.
  const bool isRetitled = Dice(name + u'*').oneIn(9);
  return {{"title", isRetitled ? u"Opus %1"_qs.arg(work.title->id) : name},
          {"alt", name},
          {"year", QString::number(work.title->year)},
          {"rating", ratingOf(work)}};
}

QJsonArray referencesTo(const QList<Work>& works) {
  QJsonArray list;
  for (const Work& work : works) {
    // Slips an invented entry in before the third work, and another after every five works from
    // there, if more follow. The size includes these entries, so eight works give a list of ten.
    if (list.size() % 6 == 2)
      list.append(QJsonObject{{"title", u"Unreleased %1"_qs.arg(work.title->id)}, {"year", 2020}});
    auto reference = referenceTo(work);
    if (work.isSeries) {
      const auto episodes = DemoHousehold::episodes(*work.title).size();
      reference["episodes"] = episodes;
      reference["minutes"] = episodes * minutesOf(work);
    }
    list.append(reference);
  }
  return list;
}

QJsonArray seasonsOf(const Work& work) {
  QMap<int, int> lengths;
  if (work.isSeries)
    for (const auto& episode : DemoHousehold::episodes(*work.title)) ++lengths[episode.season];
  QJsonArray seasons;
  for (const auto [season, episodes] : lengths.asKeyValueRange())
    seasons.append(QJsonObject{{"season", season}, {"episodes", episodes}});
  return seasons;
}

QJsonArray keywordsOf(Dice& dice) {
  static const QStringList stock =
      u"small town|family secret|island|road trip|second chance|winter|friendship|based on a novel|"
      u"disappearance|coming of age|sea|inheritance|night|mountains"_qs.split(u'|');
  return QJsonArray::fromStringList(stock.mid(dice.below(stock.size() - 4), dice.between(3, 5)));
}

} // namespace

ServedReply MovieDatabase::reply(const QString& path, const ServedRequest& request) {
  if (!_films) _films.emplace(_provider.household);
  const bool series = request.query("kind") == "series" || request.query("kind") == "tv";
  const int id = request.query("id").toInt();

  if (path == "/tmdb/match") {
    // An id above 0 wins over the title, and the kind then plays no part. A missing or unreadable
    // id is 0.
    const Work* work = id > 0 ? _films->byId(id) : _films->find(request.query("title"), series);
    return jsonReply(work ? detail(*work) : QJsonObject{{"found", false}});
  }
  if (path == "/artwork") {
    const Work* work = _films->find(request.query("title"), series);
    if (!work) return jsonReply({{"poster", QJsonValue()}, {"backdrop", QJsonValue()}});
    return jsonReply({{"poster", _provider.urlOf(work->title->poster())},
                      {"backdrop", _provider.urlOf(work->title->backdrop())}});
  }
  if (path == "/trailer") {
    const Work* work = _films->find(request.query("q"), series);
    return work ? jsonReply({{"url", trailerOf(*work)}}) : ServedReply::empty(404);
  }
  if (path == "/tmdb/trending") {
    const auto isHit = [](const Work& work) { return work.title->rating >= 6.8; };
    // Leaves out the hits, so that no work stands in both halves of the joined chart.
    const auto isKidsHit = [&](const Work& work) { return work.isForKids() && !isHit(work); };
    const auto chart = _films->select(series, 20, isHit) + _films->select(series, 8, isKidsHit);
    return jsonReply({{"results", referencesTo(chart)}});
  }
  if (path == "/tmdb/season")
    return jsonReply({{"episodes", season(id, request.query("season").toInt())}});
  // Ids are places in the list of people, from 1. A name that isn't in the list is given 0
  // elsewhere, which fails here and ends in the 404.
  if (path == "/tmdb/person" && id >= 1 && id <= _films->people().size())
    return jsonReply(person(_films->people()[id - 1]));
  if (path == "/tmdb/person_search")
    return jsonReply({{"results", searchPeople(request.query("q"))}});
  if (path == "/tmdb/collection")
    return jsonReply({{"results", collection(request.query("name"))}, {"complete", true}});
  return ServedReply::empty(404);
}

QJsonObject MovieDatabase::detail(const Work& work) const {
  const auto& title = *work.title;
  Dice dice(title.work + u'#');
  // For the lowest ids the roll is skipped, which also changes what the same dice give the
  // keywords later.
  const bool hasLogo = title.id % 100'000 <= 10 || !dice.oneIn(7);
  return {{"found", true},
          {"tmdb_id", title.id},
          {"title", title.work},
          {"logo", hasLogo ? _provider.urlOf(picturePath("title", title.work)) : QString()},
          {"poster", _provider.urlOf(title.poster())},
          {"backdrop", _provider.urlOf(title.backdrop())},
          {"overview", DemoHousehold::details(title).plot},
          {"genres", QJsonArray::fromStringList(title.genre.split(", "))},
          {"runtime", minutesOf(work)},
          {"rating", ratingOf(work)},
          {"cert", certificationOf(work)},
          {"year", title.year},
          {"cast", cast(work)},
          {"trailer", title.id % 5 == 0 ? QString() : trailerOf(work)},
          {"keywords", keywordsOf(dice)},
          {"similar", similar(work)},
          {"seasons", seasonsOf(work)},
          {"imdb", u"tt9%1"_qs.arg(title.id)}};
}

QJsonArray MovieDatabase::cast(const Work& work) const {
  QJsonArray list;
  for (const auto& [name, role] : Filmography::cast(work))
    list.append(QJsonObject{{"id", _films->people().indexOf(name) + 1},
                            {"name", name},
                            {"role", role},
                            {"photo", photoOf(name)}});
  return list;
}

/// Mostly of its own shelf; but a database doesn't know what a child may see.
QJsonArray MovieDatabase::similar(const Work& work) const {
  Dice dice(work.title->work);
  return referencesTo(_films->select(work.isSeries, 12, [&](const Work& other) {
    // A title of the same category has one chance in 2, any other one in 40. The work itself is
    // ruled out before the roll, by the address of its title and not by its name.
    const bool isAlike = other.title->categoryId == work.title->categoryId;
    return other.title != work.title && dice.oneIn(isAlike ? 2 : 40);
  }));
}

QJsonArray MovieDatabase::season(int seriesId, int number) const {
  const Work* work = _films->byId(seriesId);
  if (!work || !work->isSeries) return {};
  QJsonArray list;
  for (const auto& episode : DemoHousehold::episodes(*work->title)) {
    if (episode.season != number) continue;
    Dice dice{quint64(episode.id)};
    // The first episode of season 1 airs 67 days after 5 January, and the others follow weekly.
    const QDate aired = QDate(work->title->year, 1, 5).addDays(number * 60 + episode.number * 7);
    list.append(QJsonObject{{"n", episode.number},
                            {"name", episode.title},
                            {"overview", episode.plot},
                            {"still", _provider.urlOf(episode.still)},
                            {"air_date", aired.toString(Qt::ISODate)},
                            {"runtime", minutesOf(*work) + dice.between(-3, 4)},
                            {"rating", dice.between(66, 91) / 10.0}});
  }
  return list;
}

QJsonArray MovieDatabase::credits(const QString& person, int count) const {
  QJsonArray list;
  // Here select serves to walk the works: the predicate adds the credit itself, and returns true
  // so that the work counts towards the limit. The list is right only as long as select asks once
  // about a work and stops at the count.
  const auto addPart = [&](const Work& work) {
    const auto parts = Filmography::cast(work);
    const auto part = std::ranges::find(parts, person, &Filmography::Part::person);
    if (part == parts.cend()) return false;
    auto credit = referenceTo(work);
    credit["role"] = part->role;
    list.append(credit);
    return true;
  };
  std::ignore = _films->select(false, count, addPart);
  // A third as many series as films: 6 for a person's page, 1 for a search result.
  std::ignore = _films->select(true, count / 3, addPart);
  return list;
}

QJsonObject MovieDatabase::person(const QString& name) const {
  Dice dice(name);
  const QString town = dice.pick(Words::places());
  const QDate born = QDate(1950, 1, 1).addDays(dice.below(50 * 365));
  const QString biography =
      u"%1 grew up in %2 and joined a touring company at %3. After ten years on the stage came a "
      u"first part on the screen, and a prize at the festival of %4. %1 is known for quiet, "
      u"watchful characters, and still returns to the theatre every other winter."_qs;
  const QString age = QString::number(dice.between(17, 24));
  // The four strings go into the biography in a single arg call, so a percent sign in one of them
  // isn't taken for a marker.
  return {{"name", name},
          {"photo", photoOf(name)},
          {"bio", biography.arg(name, town, age, dice.pick(Words::places()))},
          {"birthday", born.toString(Qt::ISODate)},
          {"place", town},
          {"known_for", "Acting"},
          {"credits", credits(name, 18)}};
}

QJsonArray MovieDatabase::searchPeople(const QString& query) const {
  QJsonArray list;
  // Eight hits at most. An empty query matches everybody and gives the first eight.
  for (const QString& name : _films->people().filter(query, Qt::CaseInsensitive).mid(0, 8)) {
    QJsonArray knownFor;
    for (const auto credit : credits(name, 3)) knownFor.append(credit.toObject().value("alt"));
    // The place in the whole list and not among the hits, since the person path looks it up there.
    list.append(QJsonObject{{"id", _films->people().indexOf(name) + 1},
                            {"name", name},
                            {"photo", photoOf(name)},
                            {"known_for", knownFor}});
  }
  return list;
}

QJsonArray MovieDatabase::collection(const QString& name) const {
  Dice dice(name);
  // Only "minis" selects series; the other names choose among films. A name without a rule of its
  // own falls to the last line, where the dice seeded with it make the picks.
  return referencesTo(_films->select(name == "minis", 18, [&](const Work& work) {
    const auto& title = *work.title;
    if (work.isSeries) return DemoHousehold::episodes(title).size() <= 14;
    // The division drops the last digit, so 1990 to 1999 all give 199.
    if (name == "cult90") return title.year / 10 == 199;
    if (name == "twist") return title.genre.contains("Thriller") && dice.oneIn(2);
    return title.rating >= 7.5 && dice.oneIn(6);
  }));
}

QString MovieDatabase::photoOf(const QString& person) const {
  // The roll depends on the name alone, so the cast, the search and the person's page agree on who
  // has no photo.
  return Dice(person + u'?').oneIn(20) ? QString() : _provider.urlOf(picturePath("face", person));
}

QString MovieDatabase::trailerOf(const Work& work) const {
  return _provider.urlOf(u"/trailers/watch?v=%1"_qs.arg(work.title->id));
}
