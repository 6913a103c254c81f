/*
 * Fills the home's content part by part. `start` asks for the light parts at once and for the
 * heavy ones by a timer, and `load` puts each answer into its member and emits `changed`. An
 * answer counts only in the turn in which it was asked for: `reload` ends the turn, then asks
 * again, while what is shown mostly stays until its successor comes. A look at the clock each
 * minute tells when the rows need making anew or the day is over.
 */
#include "home/rows/home_feeds.h"

#include "account/user_account.h"
#include "base/retry_round.h"
#include "catalog/catalog_db.h"
#include "catalog/remembered.h"
#include "curation/recently_added.h"
#include "curation/top_ten.h"
#include "discover/surprise.h"
#include "media/quality.h"
#include "metadata/tmdb.h"
#include "sports/service/sports_tonight.h"
#include "store/store.h"
#include "taste/taste_profile.h"
#include "ui/texts/i18n.h"

namespace {

QString currentSource() { return Store::get().sources().currentId(); }

QCoro::Task<SagaToComplete> sagaToComplete(Audience audience) {
  const auto finished = Store::get().history().finishedIds(MediaKind::vod);
  // `among` wants two finished films, so with fewer the catalog isn't asked.
  if (finished.size() < 2) co_return SagaToComplete();
  const auto rows = co_await CatalogDb::curated(currentSource(), MediaKind::vod, audience, 8);
  const auto suits = co_await TopTen::profileFilter(currentSource(), MediaKind::vod, audience);
  auto saga = SagaToComplete::among(rows.valueOr({}).sagas, finished);
  // Only what is left is filtered. `seen` was counted before and stays as it is.
  saga.left.removeIf(std::not_fn(suits));
  co_return saga;
}

QCoro::Task<BecauseLoved> becauseLoved(QString title, Audience audience) {
  const QString source = currentSource();
  if (title.isEmpty() || source.isEmpty()) co_return BecauseLoved();
  // The title alone makes an item to be judged. If nothing comes back, the movie database isn't
  // asked about it.
  const auto named = co_await Remembered::get().judged(QList{MediaItem{.name = title}});
  if (named.isEmpty()) co_return BecauseLoved();
  const TmdbDetail loved = co_await Tmdb::match(title, {}, "movie");
  const auto found = co_await availableTitles(source, loved.similar, audience, MediaKind::vod);
  const auto suits = co_await TopTen::profileFilter(source, MediaKind::vod, audience);
  Cards cards;
  for (const auto& each : found)
    if (suits(each.group)) cards << each.group;
  // Two fitting titles give no row at all, 20 give the first 14.
  co_return cards.size() < 3 ? BecauseLoved() : BecauseLoved{title, cards.mid(0, 14)};
}

QCoro::Task<QList<Recommendations::Received>> fromFriends(Audience audience) {
  const QString token = UserAccount::get().token();
  if (token.isEmpty() || currentSource().isEmpty() || audience.isKids())
    co_return QList<Recommendations::Received>();
  co_return co_await Recommendations::forHome(token, currentSource(), audience,
                                              Store::get().history().entries());
}

} // namespace

QString BecauseLoved::reason() const {
  return I18n::l("Parce que tu as aimé %1", "Because you liked %1").arg(Quality::cleanTitle(title));
}

SagaToComplete SagaToComplete::among(const QList<Saga>& sagas, const QSet<QString>& finishedIds) {
  for (const Saga& saga : sagas) {
    Cards left = saga.cards;
    // A card counts once, whichever of its versions was finished. Of five cards with three
    // finished, `seen` is 3 and two are left. With one finished, or all five, the next saga is
    // tried.
    const auto seen = left.removeIf(
        [&](const VariantGroup& card) { return finishedIds.intersects(card.item.allIds()); });
    if (seen >= 2 && !left.isEmpty()) return {saga.title, int(seen), left.mid(0, 10)};
  }
  return {};
}

QList<LaunchSomething::Candidate> HomeContent::launchCandidates(bool forKids) const {
  auto all = launchCandidatesOf(topTen, gems);
  if (!forKids)
    for (const auto& card : because.cards) all.append({card, because.reason()});
  if (ofTheDay)
    for (const auto& pick : ofTheDay->titles)
      all.append({pick.group,
                  ofTheDay->title() + u" · "_qs + Collections::reason(ofTheDay->name, pick.ref)});
  if (!forKids)
    for (const auto& card : saga.left)
      all.append({card, I18n::l("Pour compléter la saga %1", "To complete the %1 saga")
                            .arg(Quality::cleanTitle(saga.title))});
  // Last, so that it covers every list above: collections may hold series too.
  all.removeIf([](const auto& each) { return each.card.item.kind != MediaKind::vod; });
  return all;
}

std::optional<VariantGroup> HomeContent::suggestion() const {
  // Heroes come first, and only a kids profile has them, since `loadLight` clears them for the
  // others.
  if (!heroes.isEmpty()) return heroes.first().card;
  if (!because.cards.isEmpty()) return because.cards.first();
  if (!topTen.isEmpty()) return topTen.first();
  if (!recentlyAdded.isEmpty()) return recentlyAdded.first();
  return std::nullopt;
}

template <class T> void HomeFeeds::load(T HomeContent::* part, QCoro::Task<T> answer) {
  // `wanted` is made when the question is asked, not when the answer comes. That is how an answer
  // from before a `reload` is known and dropped.
  whenDone(std::move(answer), [this, part, wanted = _turn.now()](T value) {
    if (!wanted()) return;
    _content.*part = std::move(value);
    emit changed();
  });
}

void HomeFeeds::start(Millis heavyAfter) {
  loadLight();
  _heavy.once(heavyAfter, [this] { loadHeavy(); });
  _minute.every(1min, [this] { watchTime(); });
}

/// The home of a television is rarely closed. Looking, unlike a timer for midnight, outlasts a
/// sleep.
void HomeFeeds::watchTime() {
  // Each look covers the time since the last one, its end included. With looks at 20:59:30 and
  // 21:00:30, a kickoff at 21:00 is noticed once, and after hours of sleep it still is.
  const QDateTime now = Clock::now(), before = std::exchange(_lookedAt, now);
  const auto kickedOff = [&](const SportEvent& match) {
    return before < match.kickoff && match.kickoff <= now;
  };
  // Midnight changes the hour as well, so the date is asked first and only `dayChanged` is emitted
  // then.
  if (now.date() != before.date())
    emit dayChanged();
  else if (now.time().hour() != before.time().hour() ||
           std::ranges::any_of(_content.matches, kickedOff))
    emit changed();
}

void HomeFeeds::reload(bool keepsNewest) {
  // Must come before the loads: they take the turn that is current when they ask, and would be
  // dropped with the old one.
  _turn.end();
  loadLight();
  // While the timer of `start` still runs, the heavy part is yet to come and will ask for the
  // audience of that moment.
  if (!_heavy.isActive()) loadHeavy(keepsNewest);
}

void HomeFeeds::loadNewest() {
  const auto audience = Audience::current();
  if (audience.isKids())
    _content.recentlyAdded.clear();
  else
    load(&HomeContent::recentlyAdded, RecentlyAdded::of(currentSource(), audience));
}

void HomeFeeds::grow() {
  const auto audience = Audience::current();
  if (audience.isKids())
    return load(&HomeContent::heroes, KidsHeroes::of(currentSource(), audience));
  // A full row can't take more, so the catalog isn't asked.
  if (_content.recentlyAdded.size() >= RecentlyAdded::mostCards) return;
  whenDone(RecentlyAdded::of(currentSource(), audience), [this,
                                                          wanted = _turn.now()](Cards newest) {
    if (!wanted()) return;
    Cards& shown = _content.recentlyAdded;
    newest.removeIf([&](const VariantGroup& card) {
      const auto ids = card.item.allIds(); // a version that came since may stand for the film now
      return std::ranges::any_of(shown, [&](const auto& it) { return ids.contains(it.item.id); });
    });
    // New cards go behind the shown ones and only they can be cut. If 20 were the most, 18 shown
    // and 5 new would keep the first 2 of the new.
    shown = (shown + newest).mid(0, RecentlyAdded::mostCards);
    emit changed();
  });
}

void HomeFeeds::loadMatches() { load(&HomeContent::matches, SportsTonight::load()); }

void HomeFeeds::loadRecos() { load(&HomeContent::recos, fromFriends(Audience::current())); }

void HomeFeeds::followTaste() {
  const QString loved = TasteProfile::lastLoved();
  // Another loved title doesn't replace a filled row before the next `reload`. A cleared taste
  // does ask, and the empty title brings an empty answer, which removes the row.
  if (loved != _lovedAsked && (loved.isEmpty() || _content.because.cards.isEmpty())) loadBecause();
}

void HomeFeeds::loadBecause() {
  // Noted before the answer comes, so that `followTaste` doesn't ask again for the same title
  // meanwhile, or after an answer without cards.
  _lovedAsked = TasteProfile::lastLoved();
  load(&HomeContent::because, becauseLoved(_lovedAsked, Audience::current()));
}

void HomeFeeds::loadLight() {
  const auto audience = Audience::current();
  load(&HomeContent::topTen, TopTen::of(currentSource(), MediaKind::vod, audience));
  loadBecause();
  if (Tmdb::isAvailable()) detach(watchBackend(false));
  // Heroes of a kids profile must not outlast a change of audience, as `suggestion` would prefer
  // them to everything else.
  if (audience.isKids())
    load(&HomeContent::heroes, KidsHeroes::of(currentSource(), audience));
  else
    _content.heroes.clear();
}

void HomeFeeds::loadHeavy(bool keepsNewest) {
  const auto audience = Audience::current();
  const QString source = currentSource();
  if (!keepsNewest) loadNewest();
  load(&HomeContent::saga, sagaToComplete(audience));
  loadMatches();
  loadRecos();
  load(&HomeContent::genres, GenreTiles::load(source, audience));
  load(&HomeContent::gems, Collections::of(source, "gems", audience));
  load(&HomeContent::minis, Collections::of(source, "minis", audience));
  load(&HomeContent::ofTheDay, Collections::ofTheDay(source, audience, Clock::now().date()));
}

/// A computer that wakes before its network would else keep half a home all evening.
QCoro::Task<> HomeFeeds::watchBackend(bool wasAway) {
  const auto wanted = _turn.now();
  const bool answers = !(co_await Tmdb::trending(MediaKind::vod)).isEmpty();
  if (!wanted()) co_return;
  // Only an answer after a silence loads the home again. That `reload` ends this turn and starts a
  // watch of its own, so this one stops here.
  if (answers && wasAway) reload();
  if (answers) co_return;
  // The same `wanted` is asked again at the retry: after a `reload` in between, the newer watch
  // goes on alone.
  onNextRetry(this, [this, wanted] {
    if (wanted()) detach(watchBackend(true));
  });
}
