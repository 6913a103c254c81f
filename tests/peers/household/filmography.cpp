/*
 * Indexes a household's titles as works, films before series, and derives casts from seeded dice.
 * The works point into the household's own lists, so it must outlive this object and its lists
 * must stay unchanged. Lookups by id and by kind are binary searches that rely on the order in
 * which the constructor adds the works.
 */
#include "peers/household/filmography.h"

#include "peers/household/words.h"

Filmography::Filmography(const DemoHousehold& household) {
  for (const bool isSeries : {false, true}) {
    const QString* previous = nullptr;
    for (const auto& title : isSeries ? household.series : household.films) {
      // Versions of a work are neighbours in the list, so comparing with the previous row is
      // enough to keep the first.
      if (previous && *previous == title.work) continue;
      previous = &title.work;
      if (!knows(title)) continue;
      _places.insert({title.work.toLower(), isSeries}, _works.size());
      _works.append({&title, isSeries});
    }
  }
  for (const bool french : {false, true})
    for (const QString& first : Words::of(french).firstNames)
      for (const QString& last : Words::of(french).lastNames) _people << first + u' ' + last;
}

bool Filmography::knows(const DemoHousehold::Title& title) {
  // True for ids such as 100001 to 100010 and 700001 to 700010.
  const bool isNew = title.id % 100'000 <= 10;
  return title.genre != "Adult" && (isNew || !Dice(title.work + u'?').oneIn(12));
}

QList<Filmography::Part> Filmography::cast(const Work& work) {
  const auto& words = Words::of(work.title->french);
  // The suffix gives a sequence apart from those of `knows` and `details`, which use the same
  // work's name.
  Dice dice(work.title->work + u'!');
  QStringList names = DemoHousehold::details(*work.title).cast.split(", ");
  for (int more = dice.between(5, 12); more > 0; --more) names << words.person(dice);
  names.removeDuplicates();
  QList<Part> parts;
  for (const QString& name : std::as_const(names)) {
    const QString character = words.person(dice);
    parts.append({name, dice.oneIn(3) ? character : character.section(u' ', 1)});
  }
  return parts;
}

const Filmography::Work* Filmography::find(const QString& name, bool isSeries) const {
  const auto place = _places.constFind({name.trimmed().toLower(), isSeries});
  return place == _places.cend() ? nullptr : &_works[*place];
}

const Filmography::Work* Filmography::byId(int id) const {
  // Needs ascending ids, which holds while film ids stay below 700001. The id of a second version
  // finds nothing.
  const auto work =
      std::ranges::lower_bound(_works, id, {}, [](const Work& one) { return one.title->id; });
  return work != _works.cend() && work->title->id == id ? &*work : nullptr;
}

QList<Filmography::Work> Filmography::select(bool series, int count,
                                             const std::function<bool(const Work&)>& fits) const {
  QList<Work> found;
  auto work = std::ranges::lower_bound(_works, series, {}, &Work::isSeries);
  // `seen` also counts works that don't fit, so a picky `fits` may yield fewer than `count`.
  for (int seen = 0; seen < 1000 && found.size() < count; ++seen, ++work) {
    if (work == _works.cend() || work->isSeries != series) break;
    if (fits(*work)) found << *work;
  }
  return found;
}
