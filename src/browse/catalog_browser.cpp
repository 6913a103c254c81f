/*
 * Wires the loader, categories, rows, drill, wall and preview together by signals and derives the
 * shown view from the loader's state and the drill. Loaded content flows to the categories and
 * rows; a change of the drill's choices flows to the opener, the categories and the wall. Opening
 * a category and going back therefore only change the drill, and the rest follows. `_shelf` says
 * which source and kind all this is about.
 */
#include "browse/catalog_browser.h"

#include "browse/wall/sort_filter_menu.h"
#include "cards/open_title.h"
#include "catalog/catalog_db.h"
#include "store/store.h"
#include "ui/pages/page.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

#include <QRandomGenerator>

CatalogBrowser::CatalogBrowser(QObject* parent) : QObject(parent) {
  // A copy: switching the current source later doesn't move this browser to another one.
  if (const Source* source = Store::get().sources().current()) _shelf.source = *source;
  connectLoading();
  connectDrill();
  connectPreview();
}

// Otherwise the opener would go on naming a category of a section that is gone.
CatalogBrowser::~CatalogBrowser() { CategoryOpener::get().setCurrent(_shelf.kind, {}); }

// Binding waits until QML has set `ofSeries`, because setOfSeries() merely stores the kind and
// reloads nothing.
void CatalogBrowser::componentComplete() { _loader.bind(); }

void CatalogBrowser::connectLoading() {
  connect(&_loader, &CatalogLoader::contentChanged, this, [this] {
    _categories.show(_shelf.kind, _loader.content().categories);
    _rows.refresh();
  });
  connect(&_loader, &CatalogLoader::stateChanged, this, [this] {
    emit changed();
    // The && keeps exchange() from setting the flag before the loader is Ready, so firstShown goes
    // out once, at the first Ready.
    if (_loader.state() == CatalogLoader::State::Ready && !std::exchange(_hasShown, true))
      emit firstShown();
  });
  connect(&_loader, &CatalogLoader::hydrated, &_wall, &ResultsGrid::reload);

  connect(&Store::get(), &Store::sourcesChanged, this, [this] {
    // Its password may be another.
    if (const Source* source = Store::get().sources().byId(_shelf.source.id))
      _shelf.source = *source;
  });
  _gate.follow<StoreEvents>(Store::get(), {&Store::changed}, [this] { rearrange(); });
  _gate.follow(Remembered::get(), {&Remembered::changed}, [this] { rearrange(); });
  _gate.follow(I18n::get(), {&I18n::changed}, [this] { rearrange(); });
  connect(&Store::get(), &Store::settingChanged, this, [this](const QString& key) {
    if (key == setting::searchAllSources) _wall.reload();
  });
}

void CatalogBrowser::connectDrill() {
  connect(&_drill, &Drill::choicesChanged, this, [this] {
    // Must come before rearrange(), which asks the opener for the current category to mark its
    // entry.
    CategoryOpener::get().setCurrent(_shelf.kind, _drill.choices().catId);
    if (_hasShown) _categories.rearrange();
    _wall.show(_drill.choices(), knownStartOf(_drill.choices()));
    emit changed();
  });
  connect(&_categories, &CategoryEntries::chosen, this, &CatalogBrowser::openCategory);
  connect(&_rows, &CatalogRows::categoryWanted, this, &CatalogBrowser::openCategory);
  connect(&CategoryOpener::get(), &CategoryOpener::categoryWanted, this,
          [this](MediaKind kind, const CategoryOpener::Choice& id) {
            // The opener's signal carries either kind, and a browser answers for its own alone.
            if (kind == _shelf.kind) openCategory(id);
          });
}

void CatalogBrowser::connectPreview() {
  connect(&_rows, &CatalogRows::changed, this, [this] {
    const auto first = _rows.firstTitle();
    // While the wall is open, its own first card seeds the preview, and a refresh of the rows
    // behind it must not replace that.
    if (first && !_drill.showGrid()) _preview.seed(*first);
  });
  connect(&_wall, &ResultsGrid::filled, this, [this] {
    const TitleCard& first = _wall.cards()->at(0);
    _preview.seed(first);
    _preview.passCard(first);
  });
  connect(_rows.continuing(), &ContinueRow::previewed, this, [this](const WatchEntry& entry) {
    // The row may hold entries of other sources, which are left out of the preview.
    if (!isOtherSource(entry.sourceId)) _preview.pass(titleOf(entry));
  });
}

void CatalogBrowser::rearrange() {
  // Before the first cards there is nothing to rearrange; contentChanged fills the categories and
  // rows itself.
  if (!_hasShown) return;
  _categories.rearrange();
  _rows.refresh();
  emit changed();
}

/// A category's row is the beginning of its plain wall, which so needn't wait for the database.
Cards CatalogBrowser::knownStartOf(const DrillChoices& choices) const {
  // Comparing with fresh choices that hold only the category rules out every other choice, showAll
  // included. Otherwise, or before hydration, the wall gets no known start.
  const bool isPlain = choices.catId && choices == DrillChoices{.catId = choices.catId};
  return isPlain && _loader.isHydrated() ? _loader.content().catRows.value(*choices.catId)
                                         : Cards();
}

void CatalogBrowser::openCategory(const CategoryOpener::Choice& id) {
  // No id means everything, so showAll is set exactly when the category is missing.
  _drill.reset({.catId = id, .showAll = !id});
  emit wallOpened();
}

bool CatalogBrowser::goBack() {
  const bool wasInWall = _drill.showGrid();
  if (!wasInWall && !_drill.isSearching()) return false;
  // Read before the reset, which clears the category: afterwards rowOf() would give 0, the row of
  // "all".
  const int categoryRow = _categories.rowOf(_drill.choices().catId);
  _drill.reset();
  if (wasInWall) emit wallLeft(categoryRow);
  return true;
}

void CatalogBrowser::showSortFilter() {
  // The turn ends with this browser, whose members the lambda uses.
  detach(openMenu([this] { return sortFilterMenu(_drill, _categories); }, _life.now()));
}

QCoro::Task<> CatalogBrowser::openAnyTitle() {
  // Asking again ends the earlier draw, so two quick presses open one title at most.
  const auto wanted = _surprising.next();
  const CategoryOpener::Choice category = _drill.choices().catId;
  // The count of a category is too high where a child may not see all of it.
  for (int bound = _categories.countOf(category); bound > 0 && _loader.isHydrated();) {
    // The drawn offset becomes the next upper bound. With a count of 100 a draw may give 60; if no
    // title lies there, the next draw is from 0 to 59. The bound shrinks each time, so the loop
    // ends, at the latest when offset 0 is empty too.
    bound = QRandomGenerator::global()->bounded(bound);
    const auto drawn = co_await CatalogDb::page(_shelf.source.id, _shelf.kind, Audience::current(),
                                                {.limit = 1, .offset = bound, .catId = category});
    // wanted() must be asked first: after the wait the browser may be gone, and isOnTop() uses it.
    if (!wanted() || !drawn || !isOnTop()) co_return;
    if (!drawn->isEmpty()) co_return detach(openTitle(TitleRequest::of(drawn->first())));
  }
}

bool CatalogBrowser::isOnTop() { return Page::of(this) == Pages::get().top(); }

CatalogBrowser::View CatalogBrowser::view() const {
  switch (_loader.state()) {
  case CatalogLoader::State::NoSource: return NoSource;
  case CatalogLoader::State::Failed: return Failed;
  // An open wall stays in view while the catalog is still loading.
  case CatalogLoader::State::Loading: return _drill.showGrid() ? Wall : Loading;
  case CatalogLoader::State::Ready: break;
  }
  return _drill.showGrid() ? Wall : Rows;
}

QString CatalogBrowser::wallTitle() const {
  const DrillChoices& choices = _drill.choices();
  if (choices.showAll) return I18n::l("Tout", "All");
  const QString name = choices.catId ? _categories.nameOf(*choices.catId) : QString();
  // Before the first content a missing name may just not be loaded yet, so the title stays empty
  // rather than showing "Results" for a moment.
  return name.isEmpty() && _hasShown ? I18n::l("Résultats", "Results") : name;
}
