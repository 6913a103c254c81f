/*
 * Turns the viewing history into goals, each with a current and a target figure. `Badges::of`
 * counts over all that it is given, `monthlyChallenges` from the first of the month on. Both
 * narrow a `Viewing` with filters and count what is left. Whether a badge is earned or new isn't
 * decided here but by the caller.
 */
#include "statistics/figures/badges.h"

#include "media/quality.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

namespace {

// Both years are included. A title without a year gives 0, so `first` must be at least 1 to leave
// such films out; "before 1970" therefore begins at 1.
int madeBetween(const Viewing& films, int first, int last) {
  const auto fits = [=](const DiaryEntry& film) {
    const int year = Quality::markedYear(film.title).toInt();
    return year >= first && year <= last;
  };
  return films.where(fits).parts();
}

/// A film's page keeps its stars under the cleaned title.
bool isRated(const DiaryEntry& film) {
  return Store::get().profileNotes().myRating(Quality::cleanTitle(film.title)) > 0;
}

} // namespace

QList<Goal> Badges::of(const Viewing& viewing) {
  const Viewing films = viewing.of(MediaKind::vod).finished();
  const Viewing episodes = viewing.of(MediaKind::series).finished();
  // Hours 0 to 4, so a session of 04:59 counts and one of 05:00 doesn't.
  const Viewing lateFilms =
      films.where([](const DiaryEntry& film) { return Viewing::hourOf(film) < 5; });
  // Earned badges are stored under these ids, so a changed id would lose them. `current` may pass
  // its target, as 30 films of 25. The hours are cut, not rounded: 359,999 s are still 99.
  return {
      {"first", "movie", I18n::l("Premier film", "First film"),
       I18n::l("Finir un film", "Finish a film"), films.parts(), 1},
      {"cinephile", "theaters", I18n::l("Cinéphile", "Film lover"),
       I18n::l("Finir 25 films", "Finish 25 films"), films.parts(), 25},
      {"eighties", "album", I18n::l("Années 80", "The 80s"),
       I18n::l("5 films des années 80", "5 films from the 80s"), madeBetween(films, 1980, 1989), 5},
      {"classics", "theater_comedy", I18n::l("Grands classiques", "Old classics"),
       I18n::l("5 films d’avant 1970", "5 films made before 1970"), madeBetween(films, 1, 1969), 5},
      {"marathon", "bolt", I18n::l("Marathon", "Marathon"),
       I18n::l("10 épisodes en 3 jours", "10 episodes in 3 days"), episodes.bestRun(72h), 10},
      {"series", "video_library", I18n::l("Sériephile", "Series lover"),
       I18n::l("5 séries différentes", "5 different series"),
       int(viewing.of(MediaKind::series).titles().size()), 5},
      {"owl", "nightlight", I18n::l("Noctambule", "Night owl"),
       I18n::l("Finir un film après minuit", "Finish a film after midnight"),
       std::min(lateFilms.parts(), 1), 1},
      {"hours", "hourglass_bottom", I18n::l("100 heures", "100 hours"),
       I18n::l("100 heures devant Tavlo", "100 hours on Tavlo"), int(viewing.seconds() / 3600),
       100},
  };
}

QList<Goal> monthlyChallenges(const Viewing& viewing, QDate today) {
  // On 13 June this goes back twelve days, to the start of 1 June.
  const Viewing month = viewing.since(today.addDays(1 - today.day()).startOfDay());
  // Series count once started, films to rate only once finished. The rating itself may be older
  // than the month.
  return {
      {"finish",
       "movie",
       I18n::l("Termine 5 titres", "Finish 5 titles"),
       {},
       month.finished().parts(),
       5},
      {"start",
       "tv",
       I18n::l("Lance 2 séries différentes", "Start 2 different series"),
       {},
       int(month.of(MediaKind::series).titles().size()),
       2},
      {"rate",
       "star",
       I18n::l("Note 3 films que tu as finis", "Rate 3 films you finished"),
       {},
       month.of(MediaKind::vod).finished().where(isRated).parts(),
       3},
  };
}
