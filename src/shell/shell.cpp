/*
 * Moves between the sections and decides where the focus goes afterwards. Each move runs through
 * go(), which notes the section that is left for BACK and lets show() swap the views; then the
 * content, the bar or the section itself gets the focus. Views are built on demand and kept. A
 * shell is tied to the profile and source that were current when it was constructed. When its page
 * closes it leaves a trace in static storage, which goOn() of a later shell takes up if viewer and
 * section match.
 */
#include "shell/shell.h"

#include "arranger/category_opener.h"
#include "curation/watch_next.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/key_filter.h"
#include "ui/focus/navigator.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/pages/search_requests.h"
#include "ui/texts/i18n.h"
#include "ui/theme/perf.h"

#include <QQmlEngine>

namespace {

constexpr Millis exitWindow = 2s;

/// Where a viewer was when their shell ended: it is built anew for another source.
struct Trace {
  QString viewer;
  SectionId section = SectionId::home;
  // What the section's memory() gave; goOn() hands it back through resumed().
  QVariant memory;
  // The label of the tile that had the focus; empty if that was outside the section, as on the
  // bar.
  QString tile;
};

// The static outlives each shell, which is how one can leave something to the next. There is room
// for one trace: a later one overwrites it.
Trace& lastTrace() {
  static Trace trace;
  return trace;
}

} // namespace

Shell::Shell(QObject* parent)
    : QObject(parent), _viewer(Store::get().profiles().currentId()),
      _sourceId(Store::get().sources().currentId()) {
  // A title of another source may be open above. The sections stay as they were left: they hear of
  // its source only after this, and wake when they have heard of their own again.
  connect(&Store::get(), &Store::changed, this, [this] {
    if (!isOfCurrentSource()) rest(true);
  });
  connect(
      &Store::get(), &Store::changed, this,
      [this] {
        // Checked when the queued call runs, so after several quick changes the source that is
        // current by then counts.
        if (isOfCurrentSource()) rest(false);
      },
      Qt::QueuedConnection);
  KeyFilter::get().subscribe(this, KeyFilter::Rank::Shortcut,
                             [this](const QKeyEvent& event) { return handleShortcut(event); });
  connect(&CategoryOpener::get(), &CategoryOpener::sectionWanted, this, [this](MediaKind kind) {
    go(kind == MediaKind::series ? SectionId::series : SectionId::films,
       {.catalogOwnsFocus = true});
  });
}

void Shell::componentComplete() {
  // Waits until here because QML sets `startSection` and `stage` after the constructor, and
  // building a view needs the stage.
  show(sectionFromName(_startSection));
  connect(Page::of(this), &Page::closed, this, &Shell::leaveTrace);
  connect(Page::of(this), &Page::coveredChanged, this, &Shell::returnToTile);
  connect(&SearchRequests::get(), &SearchRequests::sectionWanted, this, [this] {
    if (_active != SectionId::search) go(SectionId::search, {});
  });
  connect(&WatchNext::get(), &WatchNext::placed, this, [this] {
    // The section that is left isn't remembered, so BACK from home won't lead back to it.
    if (_active != SectionId::home) go(SectionId::home, {.remember = false});
  });
}

// Null if the section isn't built yet, couldn't be made, or its view has been deleted.
Section* Shell::section() const {
  const auto found = _built.find(_active);
  return found == _built.end() ? nullptr : found->second.data();
}

void Shell::go(SectionId section, Switch how) {
  // A hand-off still waiting for the former section could otherwise take the focus later.
  _contentHandoff.cancel();
  const SectionId left = _active;
  if (how.remember && section != left) _history.push_back(left);
  show(section);
  // The direction follows the enum's order: from home to films it is 1, and back it is -1.
  if (section != left) emit switched(section > left ? 1 : -1);

  if (_bar.layout() == NavBar::Phone || how.catalogOwnsFocus) return;
  if (how.focusContent)
    focusContent();
  else
    emit anchorRequested();
}

void Shell::show(SectionId section) {
  Telemetry::setScreen(nameOf(section));
  Store::get().settings().set(setting::lastSection, nameOf(section));

  _active = section;
  // The bar comes before the build, since place() reads from it whether the layout is classic.
  _bar.setActive(section);
  const auto setShown = [](Section* view, bool shown) {
    if (!view) return;
    view->setVisible(shown);
    view->setEnabled(shown);
    view->setActive(shown);
  };
  // The one that is left stops first: it may hold the provider's only connection.
  for (const auto& [id, view] : _built)
    if (id != section) setShown(view, false);
  // Tests for the entry, not the view: a section that couldn't be made stays as null and isn't
  // tried again.
  if (!_built.contains(section)) _built[section] = build(section);
  setShown(this->section(), true);
  emit activeChanged();
}

bool Shell::isOfCurrentSource() const { return _sourceId == Store::get().sources().currentId(); }

void Shell::rest(bool resting) {
  for (const auto& [id, view] : _built)
    if (view) view->setResting(resting);
}

Section* Shell::build(SectionId section) {
  QQmlComponent component(qmlEngine(this), Sections::viewOf(section));
  QObject* object =
      component.isReady() ? component.beginCreate(qmlEngine(this)->rootContext()) : nullptr;
  auto* view = qobject_cast<Section*>(object);
  // Placed between beginCreate() and completeCreate(), so the view has its parent, size and
  // "classic" before its creation is completed. An object of the wrong type is completed too, then
  // deleted below.
  if (view) place(view);
  if (object) component.completeCreate();
  if (view) return view;
  qWarning("The section \"%s\" can't be made. %s", qPrintable(nameOf(section)),
           qPrintable(component.errorString()));
  delete object;
  return nullptr;
}

void Shell::place(Section* view) {
  // Keeps the QML engine's garbage collector from deleting the view. The stage owns it as QObject
  // parent and shows it as item parent.
  QJSEngine::setObjectOwnership(view, QJSEngine::CppOwnership);
  view->setParent(_stage);
  view->setParentItem(_stage);
  const auto fit = [this, view] {
    view->setSize(_stage->size());
    view->setProperty("classic", _bar.isClassic());
  };
  fit();
  // With the view as context, these connections end when it is deleted.
  connect(_stage, &QQuickItem::widthChanged, view, fit);
  connect(_stage, &QQuickItem::heightChanged, view, fit);
  connect(&_bar, &NavBar::layoutChanged, view, fit);
  connect(view, &Section::barRequested, this, &Shell::anchorRequested);
  connect(view, &Section::sectionRequested, this,
          [this](const QString& name) { go(sectionFromName(name), {}); });
}

void Shell::focusContent() {
  // The target is looked up by a function, so a section that is still loading can provide it
  // later.
  _contentHandoff.request([this] { return section() ? section()->findFocusTarget() : nullptr; },
                          FocusHandoff::Condition([this] { return isOnTop(); }));
}

void Shell::leaveTrace() {
  if (!section()) return;
  auto* tile = Page::of(this)->focusedTile();
  // isAncestorOf() is false for a null tile, so label() is then not called.
  lastTrace() = {_viewer, _active, section()->memory(),
                 section()->isAncestorOf(tile) ? tile->label() : QString()};
}

void Shell::goOn() {
  // Taking the trace empties it, even if the next line turns it down, so it serves only once.
  const Trace trace = std::exchange(lastTrace(), {});
  if (!section() || trace.viewer != _viewer || trace.section != _active) return;
  // The memory goes first, because restoring it can bring back the very tile that is looked for.
  emit section() -> resumed(trace.memory);
  _tileToReturnTo = trace.tile;
  returnToTile();
}

/// The keys that are pressed on a page above call the hand-off off, so it starts again after them.
void Shell::returnToTile() {
  if (_tileToReturnTo.isEmpty()) return;
  // The name is copied, since the member may be cleared just below. While a page covers the shell
  // the member stays, and coveredChanged starts another attempt.
  _contentHandoff.request([this, name = _tileToReturnTo] {
    return section() ? Focus::first(section(), name) : nullptr;
  });
  if (isOnTop()) _tileToReturnTo.clear();
}

void Shell::choose(const QString& name) {
  const SectionId section = sectionFromName(name);
  if (_bar.opensMenu(section))
    detach(offerCategories(section));
  else
    go(section, {});
}

QCoro::Task<> Shell::offerCategories(SectionId section) {
  const auto alive = _life.now();
  _contentHandoff.cancel();
  const QVariantMap kind{{"ofSeries", section == SectionId::series}};
  const QVariant hasNone = co_await Pages::get().open("category_menu", kind);
  // `alive()` is asked first: the shell may have ended while the menu was open, and go() would
  // touch its members.
  if (alive() && hasNone.toBool()) go(section, {});
}

void Shell::handleBack() {
  if (section() && section()->handleBack()) return;
  if (_history.empty() && _active == SectionId::home) return askToExit();
  // With no way left to retrace, BACK leads home; only from there does it ask to exit.
  const SectionId previous = _history.empty() ? SectionId::home : _history.back();
  if (!_history.empty()) _history.pop_back();
  // Remembering this move would make BACK swap between two sections without end.
  go(previous, {.focusContent = false, .remember = false});
}

void Shell::askToExit() {
  const Millis now = Clock::steady();
  // The window includes its end. A press 2.5 s after the last one is a first press again and
  // restarts it.
  const bool wasWarned = _lastBackAt && now - *_lastBackAt <= exitWindow;
  if (wasWarned || !Store::get().settings().get(setting::doubleBack)) {
    emit exitRequested();
    return;
  }
  _lastBackAt = now;
  showToast(I18n::l("Appuie encore sur RETOUR pour quitter", "Press BACK again to exit"),
            exitWindow);
}

bool Shell::handleColorKey(int key) {
  const auto section = sectionForColorKey(key);
  // On the phone layout colour keys are refused, so the caller can treat them as unused.
  if (!section || _bar.layout() == NavBar::Phone) return false;
  go(*section, {});
  return true;
}

bool Shell::handleShortcut(const QKeyEvent& event) {
  if (event.type() != QEvent::KeyPress || event.isAutoRepeat() || !isOnTop()) return false;
  if (event.key() == Qt::Key_F1) return Pages::get().push("keyboard_help");
  // Only the Control bit is tested, so Ctrl+Shift+F works like Ctrl+F.
  if (!(event.modifiers() & Qt::ControlModifier)) return false;
  if (event.key() != Qt::Key_F && event.key() != Qt::Key_B) return false;
  go(event.key() == Qt::Key_F ? SectionId::search : SectionId::favoris, {});
  return true;
}

bool Shell::isOnTop() { return Page::of(this) == Pages::get().top(); }
