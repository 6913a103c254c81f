/*
 * Builds the rows of a section in two blocks, the named rows in the profile's arrangement and then
 * the rows of the categories that hold enough cards. All changes pass through refresh, which
 * rebuilds both blocks from the current content and ends by emitting changed. The extra rows start
 * loading when the loader reports whole content, and their own change signal leads back into
 * refresh. What seeAll does with a row depends on which optional fields were set when that row was
 * built.
 */
#include "browse/rows/catalog_rows.h"

#include "browse/rows/named_rows.h"
#include "catalog/catalog_db.h"
#include "curation/seasonal_collection.h"
#include "store/store.h"
#include "ui/pages/pages.h"

namespace {

constexpr int mostSeenAtOnce = 400;

// Filters a copy of the lists, so the stored ones keep the items that this profile may not see.
QList<MediaList> permittedLists() {
  QList<MediaList> lists = Store::get().lists().all();
  for (MediaList& list : lists) list.items = Remembered::get().permitted(list.items);
  return lists;
}

} // namespace

CatalogRows::CatalogRows(const TitleShelf& shelf, const CatalogLoader& loader,
                         const CategoryEntries& categories, QObject* parent)
    : QObject(parent), _shelf(shelf), _loader(loader), _categories(categories) {
  connect(&_extras, &ExtraRows::changed, this, &CatalogRows::refresh);
  connect(&_loader, &CatalogLoader::hydrated, this, [this](bool isWhole) {
    if (isWhole) _extras.load(_loader.content().curated.cinema);
  });
}

void CatalogRows::refresh() {
  QList<WatchEntry> begun = resumableTitles();
  begun.removeIf([this](const WatchEntry& entry) { return entry.kind != _shelf.kind; });
  // This must come before makeNamedRows, which reads hasContinue from these entries. An unchanged
  // list is not shown again.
  if (begun != _continuing.entries()) _continuing.show(begun);

  const std::vector<CatalogRow> named = makeNamedRows();
  // Hidden rows stay in _named, so the organizer can offer them and isOrganizable counts them.
  _named.clear();
  for (const CatalogRow& row : named) _named.push_back({row.id, organizerLabel(row)});
  _named = RowOrganizer::arranged(std::move(_named));

  std::vector<CatalogRow> rows;
  // The search always finds its row, because _named was just filled from the ids in named.
  for (const OrganizedRow& row : _named)
    if (row.shown) rows.push_back(*std::ranges::find(named, row.id, &CatalogRow::id));
  for (const auto& [id, name] : _categories.shown())
    if (const Cards cards = _loader.content().catRows.value(id);
        cards.size() >= CatalogContent::fewestInCategoryRow)
      rows.push_back({.id = "cat-" + id, .title = name, .cards = cards, .categoryId = id});
  _rows.show(std::move(rows));
  emit changed();
}

std::vector<CatalogRow> CatalogRows::makeNamedRows() const {
  const auto season = SeasonalCollection::current(Clock::now().date());
  return namedRows({.kind = _shelf.kind,
                    .content = _loader.content(),
                    .hasContinue = !_continuing.entries().isEmpty(),
                    .trending = _extras.trending(),
                    .seasonTitle = season ? season->title : QString(),
                    .seasonal = season ? _extras.seasonal() : Cards(),
                    .cinema = _extras.byReleaseDate(_loader.content().curated.cinema),
                    .history = Remembered::get().permitted(Store::get().history().entries()),
                    .lists = permittedLists()});
}

void CatalogRows::seeAll(int place) {
  const CatalogRow row = _rows.at(place);
  // The first field that is set decides: a category row changes the wall, a list row opens its
  // page, a row with an order asks the database for more, and the rest open the cards they already
  // hold.
  if (row.categoryId)
    emit categoryWanted(*row.categoryId);
  else if (row.listId)
    Pages::get().push("list_detail", {{"listId", *row.listId}});
  else if (row.order)
    detach(seeAllSorted(row));
  else
    row.openWhole();
}

// The row is taken by value because the caller's copy is gone once this coroutine suspends.
QCoro::Task<> CatalogRows::seeAllSorted(CatalogRow row) {
  const auto wanted = _seeing.next();
  const Page* const askedOn = Pages::get().top();
  const auto cards = co_await CatalogDb::page(_shelf.source.id, _shelf.kind, Audience::current(),
                                              {.limit = mostSeenAtOnce, .sort = *row.order});
  // A failed query becomes an empty row, which the next check keeps from opening. The page on top
  // must also still be the one the question came from, so a late answer does not open over another
  // page.
  row.cards = cards.valueOr({});
  if (wanted() && Pages::get().top() == askedOn && !row.cards.isEmpty()) row.openWhole();
}

void CatalogRows::organize() { RowOrganizer::open(_named); }

std::optional<TitleCard> CatalogRows::firstTitle() const {
  // Rows such as the continue row and the sagas have no cards of their own and are passed over.
  for (const CatalogRow& row : _rows.rows())
    if (!row.cards.isEmpty()) return row.cardOf(row.cards.first());
  return std::nullopt;
}

bool CatalogRows::isClosedToChild() const {
  const CountedCategories& categories = _loader.content().categories;
  return categories.lackClosed && categories.list.isEmpty();
}

double CatalogRows::posterScale() const { return Store::get().display().posterScale(); }
