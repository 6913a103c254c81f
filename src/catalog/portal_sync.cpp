#include "catalog/portal_sync.h"

#include "backend/backend.h"
#include "base/app_log.h"
#include "base/worker.h"
#include "catalog/catalog_db.h"
#include "media/kept_title.h"
#include "sources/stalker_rows.h"
#include "sources/stalker_session.h"
#include "store/store.h"
#include "store/title_in_use.h"

namespace {

constexpr int totalsAtOnce = 4;
constexpr int categoriesAtOnce = 2;
constexpr int titlesPerPage = 14;
constexpr int mostPages = 900;
/// Among the noted totals: their lists came whole, and all was read of them that is read today.
constexpr const char* wholeLists = "_files";
const QString allTitles = u"*"_qs; // a portal's own category

QString totalsKey(const QString& sourceId, MediaKind kind) {
  return InfoCache::keyOf(InfoCache::PortalTotals, sourceId, kindName(kind));
}

/// 0 after a sync that came to no end, or didn't get all.
qint64 syncedAt(const Json& totals) { return json::integer(json::at(totals, "_ts")).value_or(0); }

Failure abandoned() { return {Failure::Cancelled, u"another source is current"_qs}; }

/// Of two titles with one id, the first stays.
Cards cardsOf(const QStringList& categoryIds, const QHash<QString, QList<MediaItem>>& titles) {
  QList<MediaItem> items;
  QSet<QString> taken;
  for (const QString& categoryId : categoryIds)
    for (const MediaItem& item : titles.value(categoryId)) {
      if (!taken.contains(item.id)) items << item;
      taken << item.id;
    }
  return stalkerGroupsOf(std::move(items));
}

/// On an ordinary night a portal adds, renames and removes some titles, and puts some up again
/// under another id. Most ids still bear their names then.
bool haveNewIds(const QList<MediaItem>& newest, const QHash<QString, QList<MediaItem>>& stored) {
  QHash<QString, const MediaItem*> byId;
  QMultiHash<QString, QString> categoriesByName;
  for (const QList<MediaItem>& titles : stored)
    for (const MediaItem& title : titles) {
      byId.insert(title.id, &title);
      categoriesByName.insert(title.rawName(), title.categoryId);
    }
  qsizetype stayed = 0, swapped = 0, upAgain = 0;
  for (const MediaItem& title : newest) {
    const QString name = title.rawName();
    const MediaItem* before = byId.value(title.id);
    if (!before)
      upAgain += categoriesByName.contains(name, title.categoryId);
    else if (before->rawName() == name)
      ++stayed;
    // Where a version of the same film has the id, either it was renamed or this one has moved.
    else if (KeptTitle::areOne(*before, title))
      stayed += !categoriesByName.contains(name);
    else
      swapped += categoriesByName.contains(name);
  }
  return swapped > stayed || 2 * upAgain > newest.size();
}

Cards asFilms(Cards cards) {
  for (VariantGroup& card : cards) {
    card.item.kind = MediaKind::vod;
    for (MediaItem& version : card.versions) version.kind = MediaKind::vod;
  }
  return cards;
}

QList<Category> withTitles(QList<Category> categories, const Cards& cards) {
  QSet<QString> used;
  for (const VariantGroup& card : cards)
    for (const MediaItem& version : card.versions) used << version.categoryId;
  categories.removeIf([&](const Category& category) { return !used.contains(category.id); });
  return categories;
}

} // namespace

PortalSync::PortalSync(const Source& portal, MediaKind kind, bool refresh, Listener listener)
    : _portal(portal), _kind(kind), _refresh(refresh), _listener(std::move(listener)) {}

QCoro::Task<ImportOutcome> PortalSync::run(Source portal, MediaKind kind, bool refresh,
                                           Listener listener) {
  PortalSync job(portal, kind, refresh, std::move(listener));
  const Result<> end = co_await job.sync();
  if (!end)
    AppLog::add(u"prep"_qs, u"sync of %1 ended: %2"_qs.arg(kindName(kind), end.failure().detail));
  if (job._written > 0) co_return ImportOutcome{ImportStatus::Written, job._written};
  if (!end) co_return ImportOutcome{.failure = end.failure()};
  co_return ImportOutcome{refresh ? ImportStatus::Unchanged : ImportStatus::Empty};
}

QCoro::Task<Result<>> PortalSync::sync() {
  if (_refresh) {
    _lastTotals = co_await notedTotals(_portal.source().id, _kind);
    // Older totals may count titles that never came, or came without their picture.
    if (!_lastTotals.contains(wholeLists)) _lastTotals = Json::object();
    if (Millis(Clock::nowMs() - syncedAt(_lastTotals)) < currentFor) co_return Result<>();
  }
  const auto categories = co_await _portal.categories(_kind);
  if (!categories) co_return categories.failure();
  _categories = *categories;
  if (_kind == MediaKind::series && _categories.isEmpty()) {
    const auto ofFilms = co_await storedSeasonFilms();
    if (!ofFilms) co_return ofFilms.failure();
    if (!ofFilms->isEmpty()) { // they are kept up to date with the films
      co_await noteTotals(_lastTotals);
      co_return Result<>();
    }
  }
  // One that the answer lacks for once may still have its titles: its total tells.
  const auto known = co_await CatalogDb::catsOf(_portal.source().id, _kind);
  if (!known) co_return known.failure();
  for (const Category& category : _categories + *known)
    if (!category.id.isEmpty() && category.id != allTitles && !_syncable.contains(category.id))
      _syncable << category.id;

  const Result<bool> taken = co_await takeFromBackend();
  if (!taken) co_return taken.failure();
  if (*taken) co_return Result<>();
  co_return co_await takeFromPortal();
}

QCoro::Task<Result<bool>> PortalSync::takeFromBackend() {
  const Source& source = _portal.source();
  for (bool isFirstAnswer = true; isWanted(); isFirstAnswer = false) {
    auto answer = co_await Backend::stalkerCatalog(source.url, source.mac, kindName(_kind));
    if (!isWanted()) break;
    if (!answer || !json::at(*answer, "items").is_array()) co_return false;
    const bool isReady = json::text(json::at(*answer, "status")) == u"ready";
    if (!json::at(*answer, "items").empty()) {
      const Result<> taken = co_await takeAnswer(std::move(*answer), isReady);
      if (!taken) co_return taken.failure();
    } else if (!isReady && !_refresh && isFirstAnswer) {
      _listener.beganFromNothing(Way::Backend);
    }
    if (isReady) {
      co_await noteTotals(_lastTotals);
      co_return true;
    }
    co_await delay(pollPeriod);
  }
  co_return abandoned();
}

QCoro::Task<Result<>> PortalSync::takeAnswer(Json answer, bool isWhole) {
  answer["kind"] = kindName(_kind);
  answer["portal"] = StalkerSession::stalkerBase(_portal.source().url);
  Cards cards = co_await inBackground([answer = std::move(answer)]() mutable {
    return stalkerGroupsFromJson(std::exchange(answer, {})).value_or(Cards());
  });
  const auto stored = co_await CatalogDb::signature(_portal.source().id, _kind);
  if (!isWhole && cards.size() <= stored.valueOr({}).count) co_return Result<>();
  co_return co_await store(std::move(cards));
}

QCoro::Task<Result<>> PortalSync::takeFromPortal() {
  if (_syncable.isEmpty()) {
    if ((co_await _portal.stalkerFirstPage(_kind, allTitles)).total <= 0) co_return Result<>();
    co_return Failure(Failure::Server, u"the list of categories is empty"_qs);
  }
  _totals = co_await askTotals();
  if (!isWanted()) co_return abandoned();
  if (_totals.isEmpty()) co_return Failure(Failure::Unreadable, u"no category has a total"_qs);

  const bool hasStored = _refresh || _written > 0;
  if (hasStored) {
    const Result<bool> areNew = co_await areIdsNew();
    if (!areNew) co_return areNew.failure();
    _hasNewIds = *areNew;
    if (_hasNewIds) _lastTotals = Json::object();
  }
  const Plan plan = makePlan();
  if (plan.grown.isEmpty() && plan.whole.isEmpty()) {
    co_await noteTotals(_lastTotals);
    co_return Result<>();
  }
  if (!hasStored) {
    _listener.beganFromNothing(Way::Portal);
  } else if (!_hasNewIds) {
    if (const Result<> read = co_await readStored(); !read) co_return read.failure();
  }
  if (const Result<> fetched = co_await fetch(plan); !fetched) co_return fetched.failure();
  co_await noteTotals(fetchedTotals(), _incomplete.isEmpty());
  co_return _incomplete.isEmpty() ? Result<>() : *_incomplete.cbegin();
}

QCoro::Task<PortalSync::Totals> PortalSync::askTotals() {
  Totals totals;
  for (qsizetype first = 0; first < _syncable.size() && isWanted(); first += totalsAtOnce) {
    std::vector<std::pair<QString, QCoro::Task<PortalFirstPage>>> asked;
    for (const QString& id : _syncable.mid(first, totalsAtOnce))
      asked.emplace_back(id, _portal.stalkerFirstPage(_kind, id));
    for (auto& [id, answer] : asked) {
      const PortalFirstPage page = co_await answer;
      if (page.total >= 0) totals.insert(id, page.total);
      _newest += page.newest;
    }
  }
  co_return totals;
}

QCoro::Task<Result<bool>> PortalSync::areIdsNew() {
  QStringList ids;
  for (const MediaItem& title : std::as_const(_newest)) ids << title.id;
  const auto names = co_await CatalogDb::writtenNames(_portal.source().id, _kind, ids);
  const auto stayed = std::ranges::count_if(
      _newest, [&](const MediaItem& title) { return names.value(title.id) == title.rawName(); });
  if (2 * stayed >= _newest.size()) co_return false; // as on most nights: no need to read all
  if (const Result<> read = co_await readStored(); !read) co_return read.failure();
  co_return co_await inBackground([newest = _newest, stored = std::exchange(_titles, {})] {
    return haveNewIds(newest, stored);
  });
}

PortalSync::Plan PortalSync::makePlan() {
  Plan plan;
  for (const QString& id : _syncable) {
    if (!_totals.contains(id)) continue;
    const auto before = json::integer(json::at(_lastTotals, id));
    const qint64 added = _totals[id] - before.value_or(0);
    if (before && added == 0) continue;
    _incomplete.insert(id, abandoned());
    // What the portal left out for an evening isn't among its newest.
    if (!before || added < 0 || 4 * added > *before)
      plan.whole << id;
    else
      plan.grown.emplaceBack(id, int((added - 1) / titlesPerPage) + 2);
  }
  std::ranges::stable_sort(plan.whole, {}, [&](const QString& id) { return _totals[id]; });
  return plan;
}

Json PortalSync::fetchedTotals() const {
  Json noted = Json::object();
  for (const auto& [id, total] : _totals.asKeyValueRange())
    noted[id.toStdString()] = _incomplete.contains(id) ? json::at(_lastTotals, id) : Json(total);
  return noted;
}

QCoro::Task<Result<>> PortalSync::readStored() {
  auto stored = co_await CatalogDb::ungrouped(_portal.source().id, _kind);
  if (!stored) co_return stored.failure();
  if (_kind == MediaKind::vod) {
    const auto series = co_await storedSeasonFilms();
    if (!series) co_return series.failure();
    *stored += *series;
  }
  _titles = co_await inBackground([items = std::move(*stored)] {
    QHash<QString, QList<MediaItem>> byCategory;
    for (const MediaItem& item : items) byCategory[item.categoryId] << item;
    return byCategory;
  });
  co_return Result<>();
}

QCoro::Task<Result<QList<MediaItem>>> PortalSync::storedSeasonFilms() const {
  auto series = co_await CatalogDb::ungrouped(_portal.source().id, MediaKind::series);
  if (series) series->removeIf(std::not_fn(StalkerRows::isAmongFilms));
  co_return series;
}

/// The stored titles of a category give way only to a whole list.
bool PortalSync::take(const QString& categoryId, const Result<PortalTitles>& fetched, bool isAll) {
  if (!fetched || fetched->gap)
    _incomplete.insert(categoryId, fetched ? *fetched->gap : fetched.failure());
  else
    _incomplete.remove(categoryId);
  if (!fetched) return false;
  QList<MediaItem>& titles = _titles[categoryId];
  titles = isAll && !fetched->gap ? fetched->items : titles + fetched->items;
  return true;
}

QCoro::Task<Result<>> PortalSync::fetch(Plan plan) {
  bool hasGrown = false;
  for (const auto& [id, pages] : plan.grown) {
    const auto newest = co_await _portal.stalkerTitles(_kind, id, pages);
    if (!isWanted()) co_return abandoned();
    hasGrown |= take(id, newest, false);
  }
  if (hasGrown)
    if (const Result<> stored = co_await storeTitles(); !stored) co_return stored.failure();

  for (qsizetype first = 0; first < plan.whole.size(); first += categoriesAtOnce) {
    std::vector<std::pair<QString, QCoro::Task<Result<PortalTitles>>>> asked;
    for (const QString& id : plan.whole.mid(first, categoriesAtOnce))
      asked.emplace_back(id, _portal.stalkerTitles(_kind, id, mostPages));
    bool hasNews = false;
    for (auto& [id, answer] : asked) hasNews |= take(id, co_await answer, true);
    if (!isWanted()) co_return abandoned();
    if (hasNews && !_hasNewIds)
      if (const Result<> stored = co_await storeTitles(); !stored) co_return stored.failure();
  }
  co_return _hasNewIds && !_titles.isEmpty() ? co_await storeTitles() : Result<>();
}

QCoro::Task<Result<>> PortalSync::storeTitles() {
  Cards cards =
      co_await inBackground([ids = _syncable, titles = _titles] { return cardsOf(ids, titles); });
  const Result<> stored = co_await store(std::move(cards));
  // The program may be closed before the end, and then goes on from here.
  if (stored) co_await noteTotals(fetchedTotals(), false);
  co_return stored;
}

QCoro::Task<Result<>> PortalSync::store(Cards cards) {
  if (_hasNewIds) co_await TitleInUse::none();
  if (!isWanted()) co_return abandoned();
  const qint64 count = cards.size();
  const auto others = std::ranges::partition_point(
      cards, [this](const VariantGroup& card) { return card.item.kind == _kind; });
  Cards seasonFilms(others, cards.end());
  cards.erase(others, cards.end());
  QList<Category> categories = _categories;
  if (!seasonFilms.isEmpty() && co_await listsSeries()) {
    cards += asFilms(std::move(seasonFilms));
  } else if (!seasonFilms.isEmpty()) {
    categories = withTitles(_categories, cards);
    const auto written =
        co_await write(MediaKind::series, withTitles(_categories, seasonFilms), seasonFilms);
    if (!written) co_return written.failure();
  }
  const auto written = co_await write(_kind, categories, std::move(cards));
  if (written) _written = count;
  co_return written;
}

/// Then those among its films must not take the place of the others.
QCoro::Task<bool> PortalSync::listsSeries() {
  if (!_listsSeries)
    _listsSeries = !(co_await _portal.categories(MediaKind::series)).valueOr({}).isEmpty();
  co_return *_listsSeries;
}

QCoro::Task<Result<>> PortalSync::write(MediaKind kind, QList<Category> categories, Cards cards) {
  if (cards.isEmpty()) co_return Result<>();
  const auto written =
      co_await CatalogDb::replaceAll(_portal.source().id, kind, categories, std::move(cards));
  if (written) _listener.stored(kind);
  co_return written;
}

/// After an incomplete sync the next one need not wait.
QCoro::Task<> PortalSync::noteTotals(Json totals, bool isComplete) {
  totals["_ts"] = isComplete ? Clock::nowMs() : 0;
  totals[wholeLists] = true;
  return Store::get().cache().write(totalsKey(_portal.source().id, _kind), std::move(totals));
}

QCoro::Task<Json> PortalSync::notedTotals(QString sourceId, MediaKind kind) {
  const auto noted =
      co_await Store::get().cache().readMap(totalsKey(sourceId, kind), std::chrono::days(365));
  co_return noted.value_or(Json::object());
}

QCoro::Task<bool> PortalSync::isComplete(QString sourceId, MediaKind kind) {
  co_return syncedAt(co_await notedTotals(sourceId, kind)) > 0;
}

QCoro::Task<> PortalSync::makeDue(QString sourceId) {
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series}) {
    Json totals = co_await notedTotals(sourceId, kind);
    if (syncedAt(totals) == 0 || !Store::get().sources().byId(sourceId)) continue;
    totals["_ts"] = 1; // long ago, but complete
    co_await Store::get().cache().write(totalsKey(sourceId, kind), std::move(totals));
  }
}

bool PortalSync::isWanted() const {
  const Source* current = Store::get().sources().current();
  return current && current->id == _portal.source().id;
}
