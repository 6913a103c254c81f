/*
 * Supplies the card after a film with ideas and sends the viewer's stars. Both coroutines take a
 * turn before they wait, so an answer that a newer call has overtaken is dropped.
 */
#include "player/ending/film_end.h"

#include "account/user_account.h"
#include "backend/backend.h"
#include "media/quality.h"
#include "metadata/available_titles.h"
#include "metadata/tmdb.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

QString FilmEnd::title() const { return Quality::cleanTitle(_request.title); }

bool FilmEnd::canRate() { return UserAccount::isOffered(); }

QCoro::Task<> FilmEnd::loadIdeas() {
  const QString sourceId = Store::get().sources().currentId();
  // Ideas already found are kept, so showing the card again does not load them twice.
  if (!_request.item || sourceId.isEmpty() || _ideas.count() > 0) co_return;
  const auto wanted = _loading.next();
  const auto detail = co_await withTimeout(Tmdb::matchItem(*_request.item, true), 8s);
  if (!wanted() || !detail || detail->similar.isEmpty()) co_return;
  // Twelve similar titles are looked up for three places, as the source may not have them all.
  const auto found = co_await availableTitles(sourceId, detail->similar.mid(0, 12),
                                              Audience::current(), MediaKind::vod);
  if (!wanted()) co_return;

  QList<VariantGroup> cards;
  for (const AvailableTitle& title : found.mid(0, 3)) cards << title.group;
  _ideas.show(cards);
}

QCoro::Task<> FilmEnd::submit(int stars) {
  // Taken before the account is checked, so that an older rating still on its way cannot replace
  // the note of this one.
  const auto latest = _rating.next();
  _stars = stars;
  const UserAccount& account = UserAccount::get();
  if (!account.isSignedIn())
    co_return noteRating(I18n::l("Ta note n’a pas été envoyée : il faut un compte.",
                                 "Your rating was not sent: that needs an account."));
  // Clears the last note, and its signal also announces the new stars.
  noteRating({});
  const QString rater = Store::get().profileNotes().ratingProfile(account.token());
  const auto reply = co_await Backend::submitRating(rater, title(), stars);
  if (!latest()) co_return;
  // A reply alone is not enough: one that carries status 401 counts as not sent.
  const bool taken = reply && json::integer(json::at(*reply, "status")) != 401;
  noteRating(taken ? I18n::l("Merci pour ta note ✓", "Thanks for your rating ✓")
                   : I18n::l("Ta note n’a pas pu être envoyée.", "Your rating could not be sent."));
}

void FilmEnd::noteRating(const QString& note) {
  _ratingNote = note;
  emit ratingChanged();
}
