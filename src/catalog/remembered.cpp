/*
 * Judges kept titles by what the sources list now, and holds the verdicts in `_answers`.
 * `answerFor` gives what is there and queues the key of what is missing; `answerAll` empties that
 * queue in rounds, each with a `LookUp` that goes through the sources and merges their standings.
 * Films and series are looked up in `CatalogDb`, channels at their provider, in two queues, so
 * that a slow provider holds up channels alone. When catalogs or sources change, `askAnew` queues
 * all that is held, and old verdicts serve until new ones come. `isJudged` must run before
 * `_answers` is read, since it fits them to the present viewer.
 */
#include "catalog/remembered.h"

#include "base/retry_round.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "store/store.h"

namespace {

// Without a source an id doesn't tell a title, and a diary entry has only a kind and a name. So
// the name joins the key.
QString keyOf(const SourcedItem& kept) {
  const QString key = kept.sourceId + u'|' + itemKey(kept.item);
  return kept.sourceId.isEmpty() ? key + u'|' + kept.item.name : key;
}

/// By the category that a channel was kept with. A playlist numbers its categories by their order,
/// so there that tells nothing; and for a child it isn't enough.
Standing lastStandingOf(const MediaItem& channel, const Source& source, const Audience& informed) {
  const bool isTold =
      !informed.isKids() && !source.categoriesByName() && !channel.categoryId.isEmpty();
  // Never Unknown: a channel that can't be told counts as refused.
  return isTold && informed.allows(channel) ? Standing::Shown : Standing::Refused;
}

/// As the provider lists them today.
QCoro::Task<Result<QList<Standing>>> standingsNow(Source source, Audience viewer,
                                                  QList<MediaItem> channels) {
  const Catalog catalog(source);
  const auto informed = co_await catalog.informed(viewer.includingHidden(), MediaKind::live);
  if (!informed) co_return informed.failure();
  const auto listed = co_await catalog.listedNow(channels);
  if (!listed) co_return listed.failure();
  QList<Standing> standings;
  for (const MediaItem& channel : std::as_const(channels)) {
    // A listed channel may carry several ids, and one kept under any of them is found. What is
    // judged then is the row of today, not the kept one with its old category.
    const auto now = std::ranges::find_if(
        *listed, [&](const MediaItem& one) { return one.allIds().contains(channel.id); });
    standings << (now == listed->end()     ? lastStandingOf(channel, source, *informed)
                  : informed->allows(*now) ? Standing::Shown
                                           : Standing::Refused);
  }
  co_return standings;
}

/// While nobody asks the provider, or it doesn't answer.
QCoro::Task<QList<Standing>> lastStandingsOf(Source source, Audience viewer,
                                             QList<MediaItem> channels) {
  const auto categories = co_await Catalog(source).lastLiveCategories();
  const Audience informed =
      viewer.in(source.id).includingHidden().knowing(MediaKind::live, categories);
  QList<Standing> standings;
  for (const MediaItem& channel : std::as_const(channels))
    standings << lastStandingOf(channel, source, informed);
  co_return standings;
}

/// Looks kept titles up in every source that may have them.
class LookUp {
public:
  /// Where `isPatient`, it waits as long as a provider takes. Else a minor gets an answer sooner.
  LookUp(Audience viewer, QList<SourcedItem> kept, bool isPatient)
      : _viewer(std::move(viewer)), _kept(std::move(kept)),
        _isPatient(isPatient || _viewer.isKids()) {
    // No catalog holds a channel. Whom it is for can be told by its provider alone.
    for (const SourcedItem& each : std::as_const(_kept))
      _found << (each.item.kind == MediaKind::live ? Standing::Refused : Standing::Unknown);
  }

  /// In their order; none for what couldn't be told.
  QCoro::Task<QList<std::optional<Standing>>> run() {
    // A copy, as the loop waits between sources and the store's list may change meanwhile.
    const QList<Source> sources = Store::get().sources().all();
    for (const Source& source : sources) {
      co_await ask(source, Ask::Channels);
      co_await ask(source, Ask::Titles);
    }
    // Only Shown outlasts a source that failed. If one source refuses a title and the lookup in
    // another fails, that other one might have shown it, so the answer is none rather than
    // Refused.
    for (const qsizetype place : std::as_const(_failed))
      if (_found[place] != Standing::Shown) _found[place].reset();
    co_return std::as_const(_found);
  }
  /// Whether all were told by who knows it.
  bool isFinal() const { return !_isLate && !_found.contains(std::nullopt); }

private:
  enum class Ask { Channels, Titles };

  QCoro::Task<> ask(Source source, Ask which) {
    const bool areChannels = which == Ask::Channels;
    QList<qsizetype> places;
    QList<MediaItem> items;
    for (qsizetype place = 0; place < _kept.size(); ++place) {
      const auto& [item, sourceId] = _kept[place];
      // Once a title is shown by one source, no other needs to be asked about it.
      if (areChannels != (item.kind == MediaKind::live) || _found[place] == Standing::Shown ||
          (!sourceId.isEmpty() && sourceId != source.id))
        continue;
      places << place;
      items << item;
      // A source's own id tells enough, and its provider may rename the title.
      if (!sourceId.isEmpty()) items.last().name.clear();
    }
    if (items.isEmpty()) co_return;
    auto standings = areChannels ? co_await askProvider(source, items)
                                 : co_await CatalogDb::standingsOf(source.id, _viewer, items);
    // Noted before the fallback below fills `standings`. A channel judged by its old category thus
    // still counts as failed, and `run` keeps that verdict only if it is Shown.
    if (!standings) _failed += QSet<qsizetype>(places.begin(), places.end());
    if (!standings && areChannels) {
      _isLate = true;
      standings = co_await lastStandingsOf(source, _viewer, items);
    }
    // The greater standing wins, so the order of the values in `Standing` matters here.
    for (qsizetype i = 0; standings && i < places.size(); ++i)
      _found[places[i]] = std::max(_found[places[i]], std::optional((*standings)[i]));
  }

  /// Only that of the current source: nobody who is judged gets the channels of another one.
  QCoro::Task<Result<QList<Standing>>> askProvider(Source source, QList<MediaItem> channels) {
    // This is no failure: it doesn't make the look late, and so brings on no retry.
    if (source.id != Store::get().sources().currentId())
      co_return co_await lastStandingsOf(source, _viewer, channels);
    auto asked = standingsNow(source, _viewer, channels);
    // A child's look is always patient: the fallback would refuse it every channel, so a shorter
    // wait would gain nothing.
    co_return _isPatient ? co_await std::move(asked) : co_await within(10s, std::move(asked));
  }

  Audience _viewer;
  QList<SourcedItem> _kept;
  bool _isPatient;
  QList<std::optional<Standing>> _found;
  QSet<qsizetype> _failed;
  bool _isLate = false; ///< the provider
};

} // namespace

Remembered& Remembered::get() {
  static auto& one = *new Remembered;
  return one;
}

Remembered::Remembered() {
  connect(&CatalogImport::get(), &CatalogImport::stored, this, &Remembered::askAnew);
  connect(&CatalogImport::get(), &CatalogImport::writtenChanged, this, &Remembered::askAnew);
  connect(&Store::get(), &Store::sourcesChanged, this, &Remembered::askAnew);
}

// A channel is taken for one of the current source. Other titles get none, so all sources are
// searched for them, with the name to help.
SourcedItem Remembered::placeOf(const MediaItem& item) {
  return {item, item.kind == MediaKind::live ? Store::get().sources().currentId() : QString()};
}

// An episode is judged by its series, whose id is the one that catalogs are asked for.
SourcedItem Remembered::placeOf(const WatchEntry& entry) {
  const bool isEpisode = entry.kind == MediaKind::series;
  return {{.kind = entry.kind,
           .id = isEpisode ? entry.seriesId() : entry.id,
           .name = isEpisode ? QString() : entry.title},
          entry.sourceId};
}

SourcedItem Remembered::placeOf(const DiaryEntry& entry) {
  return {{.kind = entry.kind, .name = entry.title}, {}};
}

bool Remembered::isJudged() {
  // For an adult the answers are left alone, so a minor who comes back with the same limits can
  // still use them.
  if (!Store::get().parental().isViewerRestricted()) return false;
  // Source and hidden categories are evened out, so that changing the source doesn't pass for a
  // new viewer and throw the answers away.
  const Audience viewer = Audience::current().in({}).includingHidden();
  if (viewer != _viewer) {
    _viewer = viewer;
    forgetAll();
  }
  return true;
}

bool Remembered::isFit(std::optional<Standing> answer) const {
  return answer == Standing::Shown || (answer == Standing::Unknown && !_viewer.isKids());
}

void Remembered::forgetAll() {
  _isPatient = false;
  _answers.clear();
  _titles.asked.clear();
  _channels.asked.clear();
}

QCoro::Task<Result<Standing>> Remembered::standingForMinors(SourcedItem kept) {
  const Source* known = Store::get().sources().byId(kept.sourceId);
  if (!known) co_return Standing::Unknown;
  // A copy, because the pointer leads into the store and the waits below may outlast what it
  // points to.
  const Source source = *known;
  const Audience minor(ParentalFilter::forMinors(), source.id);
  const MediaItem item = kept.item;
  MediaItem byId = item;
  byId.name.clear();
  const auto standings = isChannel(kept)
                             ? co_await standingsNow(source, minor, {item})
                             : co_await CatalogDb::standingsOf(source.id, minor, {byId});
  if (!standings) co_return standings.failure();
  // Channels end here, as `standingsNow` gives no Unknown. A film that the catalog doesn't know
  // goes on, if it was kept with a category to judge it by.
  if (standings->first() != Standing::Unknown || item.categoryId.isEmpty())
    co_return standings->first();
  // Not every portal's catalog is stored.
  const auto informed = co_await Catalog(source).informed(minor, item.kind);
  if (!informed) co_return informed.failure();
  co_return informed->allows(item) ? Standing::Shown : Standing::Refused;
}

Standing Remembered::standingOf(const SourcedItem& kept) {
  return isJudged() ? answerFor(kept).value_or(Standing::Unknown) : Standing::Shown;
}

std::optional<Standing> Remembered::answerFor(const SourcedItem& kept) {
  // A forbidden name settles it without a lookup, and nothing is stored for it.
  if (!_viewer.allows(kept.item.name)) return Standing::Refused;
  const QString key = keyOf(kept);
  // Creates the entry at once, since `answerAll` finds the item through its key. The reference
  // stays valid over `ask` only because `answerAll` waits before it touches `_answers`.
  Answer& answer = _answers[key];
  if (!answer.standing) {
    answer.kept = kept;
    ask(kept);
  }
  return answer.standing;
}

void Remembered::ask(const SourcedItem& kept) {
  Questions& questions = isChannel(kept) ? _channels : _titles;
  questions.asked << keyOf(kept);
  // A running `answerAll` finds the new key in its next round, so only an idle queue has to be
  // started.
  if (!questions.answering.isRunning()) detach(settled(questions));
}

void Remembered::askAnew() {
  if (!isJudged()) forgetAll();
  for (const Answer& answer : std::as_const(_answers)) ask(answer.kept);
}

QCoro::Task<> Remembered::settled() { return settled(_titles); }

QCoro::Task<> Remembered::settled(Questions& questions) {
  // Even with nothing queued there may be a round under way, which has already taken its keys out
  // of `asked`.
  if (!questions.asked.isEmpty() || questions.answering.isRunning())
    co_await questions.answering.run([this, &questions] { return answerAll(questions); });
}

QCoro::Task<> Remembered::answerAll(Questions& questions) {
  co_await delay(0ms); // the rest of the list that is being read joins
  while (!questions.asked.isEmpty()) {
    const Audience viewer = _viewer;
    QList<SourcedItem> kept;
    // Emptied before the wait, so that keys asked for during the lookup make another round instead
    // of getting lost.
    for (const QString& key : std::exchange(questions.asked, {})) kept << _answers.value(key).kept;
    LookUp lookUp(viewer, kept, _isPatient);
    const auto found = co_await lookUp.run();
    // The viewer changed during the lookup, so these verdicts are another's. The loop goes on with
    // what was queued since.
    if (viewer != _viewer) continue;
    bool hasNews = false;
    for (qsizetype place = 0; place < kept.size(); ++place)
      if (const auto standing = found[place]) {
        // Where nothing was found, the older answer stays. An equal one is no news: listeners who
        // read again on `changed` would otherwise keep the rounds going.
        const auto before = std::exchange(_answers[keyOf(kept[place])], {kept[place], standing});
        hasNews |= before.standing != standing;
      }
    if (!lookUp.isFinal())
      _retry.once(retryRoundEvery, [this] {
        // Stays set until `forgetAll`, so later looks wait for the provider too.
        _isPatient = true;
        askAnew();
      });
    if (hasNews) emit changed(); // whoever hears it may ask for more
  }
}
