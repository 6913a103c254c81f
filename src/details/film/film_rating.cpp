/*
 * Holds the star ratings of one film and words them for its page. A person's own stars and the
 * household's are read from the store on every call, while the public tally comes from the backend
 * and is kept in `_average` and `_count`. `open` and `submit` both take a guard from `_question`
 * before they wait, and hand the answer to `show` only if that guard still holds.
 */
#include "details/film/film_rating.h"

#include "account/user_account.h"
#include "backend/backend.h"
#include "base/endpoints.h"
#include "store/store.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

QCoro::Task<> FilmRating::open(QString cleanTitle) {
  _title = cleanTitle;
  emit changed();
  const auto wanted = _question.next();
  // The same lower-case key asks for the tally and finds it in the answer: "Dune" is looked up as
  // "dune".
  const QString key = cleanTitle.toLower();
  const Json tallies = co_await Backend::ratings({key});
  if (wanted()) show(json::at(tallies, key));
}

QCoro::Task<> FilmRating::submit(int stars) {
  ProfileNotes& notes = Store::get().profileNotes();
  // Stored before the request goes out, so `stars()` already gives the new value when `changed` is
  // emitted.
  notes.setMyRating(_title, stars);
  emit changed();
  const auto wanted = _question.next();
  const QString rater = notes.ratingProfile(UserAccount::get().token());
  const auto tally = co_await Backend::submitRating(rater, _title, stars);
  if (wanted() && tally) show(*tally);
}

void FilmRating::show(const Json& tally) {
  const auto average = json::number(json::at(tally, "avg"));
  const auto count = json::integer(json::at(tally, "count"));
  // One number is enough: with a count of 3 but no average, `summary` puts a dash before "/5".
  if (!average && !count) return;
  _average = average;
  _count = count.value_or(_count);
  emit changed();
}

int FilmRating::stars() const { return Store::get().profileNotes().myRating(_title); }

QString FilmRating::summary() const {
  if (_count <= 0) {
    // Without a backend nobody else is told, so there is no first.
    const bool canBeFirst = Endpoints::get().hasBackend() && stars() == 0;
    return canBeFirst ? I18n::l("Sois le premier à noter", "Be the first to rate") : QString();
  }
  const QString reviews =
      I18n::counted(_count, I18n::l("%1 avis", "%1 review"), I18n::l("%1 avis", "%1 reviews"));
  return (_average ? Format::decimal(*_average) : u"–"_qs) + u"/5 · "_qs + reviews;
}

QString FilmRating::household() const {
  // A single profile would only see its own stars repeated.
  if (Store::get().profiles().all().size() < 2) return {};
  QStringList entries;
  for (const auto& [name, stars] : Store::get().profileNotes().householdRatings(_title))
    entries << u"· "_qs + name + u" ★"_qs + QString::number(stars);
  return entries.join(u' ');
}
