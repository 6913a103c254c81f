#include "home/home_section.h"

#include "account/user_account.h"
#include "backdrop/ambient.h"
#include "cards/open_title.h"
#include "catalog/catalog_import.h"
#include "catalog/catalog_refresh.h"
#include "curation/new_episodes.h"
#include "curation/watch_next.h"
#include "resume/resume.h"
#include "store/store.h"
#include "ui/focus/focus_tile.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"
#include "ui/theme/responsive.h"

namespace {

/// The first frames belong to the continue row and its pictures.
constexpr Millis headStart = 3s;
/// Between two looks at a catalog that fills.
constexpr Millis growthPause = 1s;

auto shownEntry(const ImmersiveFocus& scope, const QList<WatchEntry>& begun) {
  return std::ranges::find_if(
      begun, [&](const WatchEntry& entry) { return scope.shows(continueSubject(entry)); });
}

} // namespace

HomeSection::HomeSection(QObject* parent) : QObject(parent) {
  connect(&_rows, &HomeRows::aboutToChange, this, &HomeSection::rowsAboutToChange);
  connect(&_actions, &HomeActions::sectionWanted, this, &HomeSection::sectionWanted);
  refresh();
}

HomeSection::~HomeSection() { Ambient::clear(); }

void HomeSection::start() {
  follow();
  // Without anything to resume, the catalog's rows are all that there is to see.
  _feeds.start(_resumable.isEmpty() ? 0ms : headStart);
  _nudgeTimer.once(headStart, [this] {
    _nudge = dueListNudge();
    emit _feeds.changed();
    if (const Source* source = Store::get().sources().current()) detach(completeCatalogs(*source));
  });
  _header.learnExpiry();
  NewEpisodes::get().scheduleCheck();
  updateSubject();
  QMetaObject::invokeMethod(this, &HomeSection::resumeRequestedTitle, Qt::QueuedConnection);
}

void HomeSection::follow() {
  const auto refresh = [this] { this->refresh(); };
  const auto reload = [this] { this->reload(); };
  _gate.follow(Store::get(), {&Store::changed, &Store::recentChannelsChanged}, refresh);
  _gate.follow(Store::get(), {&Store::settingsChanged}, [this] { _feeds.loadMatches(); });
  _gate.follow(Store::get(), {&Store::changed}, [this] { _feeds.followTaste(); });
  _gate.follow(UserAccount::get(), {&UserAccount::changed}, [this] { _feeds.loadRecos(); });
  _gate.follow(_feeds, {&HomeFeeds::changed}, refresh);
  _gate.follow(Remembered::get(), {&Remembered::changed}, refresh);
  _gate.follow(_feeds, {&HomeFeeds::dayChanged}, reload);
  _gate.follow(Responsive::get(), {&Responsive::changed}, refresh);
  _gate.follow(CatalogImport::get(), {&CatalogImport::writtenChanged}, [this] { followImport(); });
  _gate.follow(*this, {&HomeSection::catalogGrown}, [this] { _feeds.grow(); });
  _gate.follow(I18n::get(), {&I18n::changed}, reload);
  _gate.follow(Store::get(), {&Store::audienceChanged}, reload);
  connect(&CatalogImport::get(), &CatalogImport::stored, this,
          [this](const QString& sourceId, MediaKind, bool isFinal) {
            if (isFinal || sourceId != Store::get().sources().currentId() || _growth.isActive())
              return;
            _growth.once(growthPause, [this] { emit catalogGrown(); });
          });
  connect(Page::of(this), &Page::focusedTileChanged, this, [this] {
    if (!_owesNewest || isAmongNewest()) return;
    _owesNewest = false;
    _feeds.loadNewest();
  });
  connect(_rows.continueRow(), &ContinueRow::changed, this, &HomeSection::updateSubject);
  connect(&WatchNext::get(), &WatchNext::placed, this, &HomeSection::resumeRequestedTitle);
}

void HomeSection::refresh() {
  _resumable = resumableTitles();
  _rows.show({.content = _feeds.content(),
              .resumable = _resumable,
              .nudge = _nudge,
              .actions = _actions,
              .showsHero = Responsive::isWide() && !isImmersive()});
  updateSubject();
  emit looksChanged();
  emit _header.changed();
}

/// Cards report themselves. This is for the time before any has, for what was just watched, for a
/// title to resume whose entry has moved on or gone, and for one whose card has gone: the viewer
/// may not be allowed it any more.
void HomeSection::updateSubject() {
  ImmersiveFocus* const scope = ImmersiveFocus::of(this);
  if (!scope) return;
  const qint64 watchedAt = _resumable.isEmpty() ? 0 : _resumable.first().updatedAt;
  const bool hasWatched =
      std::exchange(_lastWatchedAt, std::max(_lastWatchedAt, watchedAt)) < watchedAt;
  if (belongsToCard(*scope, hasWatched)) return;
  if (!_resumable.isEmpty()) {
    const auto shown = shownEntry(*scope, _resumable);
    const bool stays = shown != _resumable.end() && (!hasWatched || isFocusOn("continue-card"));
    scope->update(continueSubject(stays ? *shown : _resumable.first()));
  } else if (const auto card = _feeds.content().suggestion()) {
    // What stands there stays, whatever else has come.
    if (scope->hasSubject() && !scope->canPlay() &&
        (_rows.hasPoster(scope->item()) || scope->item().isSameTitle(card->item)))
      return;
    _suggested = card->item;
    scope->update({.item = card->item,
                   .onOpen = [card] { detach(openTitle(TitleRequest::of(*card))); },
                   .label = I18n::l("SUGGESTION", "SUGGESTION")});
  } else if (scope->hasSubject()) {
    scope->clear();
  }
}

/// Whether the panel shows what a card has reported, and has no reason to show anything else.
bool HomeSection::belongsToCard(const ImmersiveFocus& scope, bool hasWatched) {
  if (!scope.hasSubject() || scope.canPlay() || scope.item().isSameTitle(_suggested) ||
      !_rows.hasPoster(scope.item()))
    return false;
  return !hasWatched ||
         (isFocusOn("poster-card") && shownEntry(scope, _resumable) == _resumable.end());
}

bool HomeSection::isFocusOn(const QString& sort) {
  const Page* const page = Page::of(this);
  FocusTile* const tile = page ? page->focusedTile() : nullptr;
  return tile && tile->isCalled(sort) && ImmersiveFocus::of(tile) == ImmersiveFocus::of(this);
}

void HomeSection::reload() {
  _owesNewest = false;
  _feeds.reload();
  refresh();
}

/// The title that the viewer is on stays, even if by now there are enough newer ones.
void HomeSection::followImport() {
  _owesNewest = isAmongNewest();
  _feeds.reload(_owesNewest);
  refresh();
}

bool HomeSection::isAmongNewest() {
  if (_feeds.content().recentlyAdded.isEmpty()) return false;
  return isFocusOn("immersive-play") ||
         (isFocusOn("poster-card") && _rows.currentId() == u"recentadded");
}

/// A catalog that is complete is refreshed by its own section.
QCoro::Task<> HomeSection::completeCatalogs(Source source) {
  const auto alive = _life.now();
  const auto tell = [&](bool importing) {
    if (alive() && std::exchange(_importing, importing) != importing) emit importingChanged();
  };
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series}) {
    if (co_await CatalogRefresh::isComplete(source, kind)) continue;
    tell(true);
    (void)co_await CatalogRefresh::ifDue(source, kind);
  }
  tell(false);
}

void HomeSection::resumeRequestedTitle() {
  const auto id = WatchNext::get().takePending();
  if (!id) return;
  const auto entries = resumableTitles(); // a copy: closing the pages above reads anew
  const auto entry = std::ranges::find(entries, *id, &WatchEntry::id);
  if (entry == entries.end()) return;
  Pages::get().closeAbove();
  detach(resumeEntry(*entry));
}

bool HomeSection::isImmersive() const {
  return Responsive::isWide() && Store::get().settings().get(setting::homeImmersive);
}

qreal HomeSection::posterScale() const { return Store::get().display().posterScale(); }
