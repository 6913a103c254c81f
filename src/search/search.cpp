/*
 * Turns the text of the field into one query and hands it to independent searches: films, series,
 * people and live channels. run() is the one place where a query starts; it ends the turn of the
 * previous one, so late answers are dropped, and counts the answers still due. Each search fills
 * its own model and reports back, and state() sums up the models, the count and the failures for
 * the page. Changes of audience, arrangement, settings or catalog lead back to run() with the same
 * text.
 */
#include "search/search.h"

#include "cards/card_actions.h"
#include "cards/open_title.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "media/plain_words.h"
#include "metadata/tmdb.h"
#include "store/store.h"
#include "ui/pages/search_requests.h"
#include "ui/texts/i18n.h"

namespace {

constexpr int shortestText = 2;
constexpr int titlesPerSource = 30;

// An empty list when the setting is off, so that just the current source is searched.
QStringList otherSourcesToSearch() {
  const SourceList& sources = Store::get().sources();
  return Store::get().settings().get(setting::searchAllSources)
             ? sources.idsBesides(sources.currentId())
             : QStringList();
}

/// The very title first, then those that begin so, then those with a word that does.
void sortByLikeness(std::vector<TitleCard>& cards, const QString& query) {
  // The space in front makes a match begin at a word. For "ete", the title "Été" becomes " ete"
  // and ranks 0, while " meteor" holds no " ete" and ranks 3.
  const QString wanted = u' ' + plainWords(query);
  QHash<QString, int> ranks;
  for (const TitleCard& card : cards) {
    const QString title = u' ' + plainWords(card.title());
    ranks[card.key] = title == wanted            ? 0
                      : title.startsWith(wanted) ? 1
                      : title.contains(wanted)   ? 2
                                                 : 3;
  }
  // Stable, so titles of equal rank keep the order in which the catalog gave them.
  std::ranges::stable_sort(cards, {}, [&](const TitleCard& card) { return ranks[card.key]; });
}

} // namespace

Search::Search(QObject* parent) : QObject(parent) {
  connect(&SearchRequests::get(), &SearchRequests::textWanted, this, &Search::searchFor);
  connect(&_live, &LiveResults::changed, this, &Search::changed);
  // A query is remembered when a result of it is opened, not while it is being typed.
  connect(&_live, &LiveResults::chosen, this, [this] { _start.remember(_query); });
  _gate.follow(Store::get(), {&Store::audienceChanged, &Store::arrangementsChanged},
               [this] { reload(); });
  _gate.follow(I18n::get(), {&I18n::changed}, [this] { _start.load(); });
  connect(&Store::get(), &Store::settingChanged, this, [this](const QString& key) {
    if (key == setting::searchAllSources) run();
  });
  connect(&CatalogImport::get(), &CatalogImport::stored, this, [this] {
    _start.load();
    if (!_query.isEmpty()) run();
  });
  reload();
}

void Search::reload() {
  _start.load();
  // Comes before run(): with a current source it clears the old failure at once. Otherwise
  // LiveResults::search() would see that failure and load the channels a second time.
  detach(_live.loadChannels());
  run();
}

void Search::type(const QString& text) {
  if (std::exchange(_text, text) == text) return;
  emit textChanged();
  // Too short to search, so the old results go at once instead of after the pause.
  if (text.trimmed().size() < shortestText) return run();
  _pause.once(typingPause, [this] { run(); });
}

// Unlike type(), this searches even if the text is the same as before.
void Search::searchFor(const QString& text) {
  _text = text;
  ++_revision;
  emit textChanged();
  run();
}

void Search::run() {
  // A search still waiting for the typing pause would repeat this one.
  _pause.stop();
  _turn.end();
  _query = _text.simplified().left(100);
  // "  a " is simplified to "a", one character, and so counts as no query.
  if (_query.size() < shortestText) _query.clear();
  emit queryChanged();
  _hasFailed = false;
  // A query that the audience may not use stays in _query, so state() gives NothingFound and not
  // Start.
  const bool isAsked = !_query.isEmpty() && Audience::current().allows(_query);
  // One for each of the three searches started below, which call noteAnswer() once if they are
  // still wanted. A further search needs a higher number here, or isBusy() ends too early.
  _waitingFor = isAsked ? 3 : 0;
  _live.search(isAsked ? _query : QString());
  if (isAsked) {
    detach(findTitles(MediaKind::vod, _query));
    detach(findTitles(MediaKind::series, _query));
    detach(findPeople(_query));
  } else {
    _films.show(Cards());
    _series.show(Cards());
    _people.show({});
  }
  emit changed();
}

QCoro::Task<> Search::findTitles(MediaKind kind, QString query) {
  // now() and not next(): the searches of one run share a turn, and taking a new one would drop
  // the others.
  const auto wanted = _turn.now();
  const Audience audience = Audience::current();
  CardsModel& model = kind == MediaKind::vod ? _films : _series;
  auto ownAnswer = CatalogDb::page(
      Store::get().sources().currentId(), kind, audience,
      {.limit = 2 * titlesPerSource, .query = query, .sort = CatalogOrder::Likeness});
  auto othersAnswer =
      CatalogDb::searchOthers(otherSourcesToSearch(), kind, audience, query, titlesPerSource);
  const auto own = co_await std::move(ownAnswer);
  const auto others = co_await std::move(othersAnswer);
  if (!wanted()) co_return;
  // Failure of the viewer's own source counts; that of the other sources just leaves their titles
  // out.
  _hasFailed = _hasFailed || !own;
  std::vector<TitleCard> cards;
  for (const VariantGroup& card : own.valueOr({})) cards.push_back(TitleCard::of(card));
  // Sorted before the others are added, so titles of other sources follow even when they are more
  // alike.
  sortByLikeness(cards, query);

  for (const auto& [sourceId, card] : others.valueOr({}))
    cards.push_back(TitleCard::of(card, sourceId));
  model.show(std::move(cards));
  noteAnswer();
}

QCoro::Task<> Search::findPeople(QString query) {
  const auto wanted = _turn.now();
  const auto found = co_await Tmdb::searchPeople(query);
  if (!wanted()) co_return;
  const Audience audience = Audience::current();
  std::vector<PersonRow> rows;
  // People have no rating of their own here, so the titles they are known for decide.
  for (const TmdbPersonHit& hit : found)
    if (audience.allows(hit.knownFor)) rows.push_back({hit.id, hit.name, hit.photo, hit.knownFor});
  _people.show(std::move(rows));
  noteAnswer();
}

void Search::noteAnswer() {
  --_waitingFor;
  emit changed();
}

Search::State Search::state() const {
  if (_query.isEmpty()) return Start;
  // Results win over everything else: one group that found something is shown while others are
  // busy or have failed.
  if (_films.count() + _series.count() + _people.count() > 0 || _live.hasResults()) return Found;
  if (isBusy()) return Searching;
  return _hasFailed || _live.hasFailed() ? Failed : NothingFound;
}

bool Search::findsPeople() { return Tmdb::isAvailable(); }

void Search::open(const TitleCard& card) {
  _start.remember(_query);
  CardActions::open(card);
}

void Search::openPerson(int row) {
  const PersonRow person = _people.at(row);
  _start.remember(_query);
  ::openPerson(person.id, person.name, person.photo);
}
