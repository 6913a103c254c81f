#include "ui/pages/pages.h"

#include <QQmlComponent>
#include <QQmlEngine>
#include <algorithm>

#include "ui/focus/focus_tile.h"
#include "ui/focus/key_filter.h"
#include "ui/focus/navigator.h"

namespace {

/// Tab walks through a form as Down does.
std::optional<Way> wayOfKey(int key) {
  if (key == Qt::Key_Tab) return Way::Down;
  if (key == Qt::Key_Backtab) return Way::Up;
  return RemoteKeys::wayOf(key);
}

} // namespace

Pages::Pages() {
  const QString ui = u"Tavlo.Ui"_qs;
  add("confirm", ui, "ConfirmDialog");
  add("prompt", ui, "PromptDialog");
  add("busy", ui, "BusyDialog");
  add("sheet", ui, "RowSheet");
  add("toast", ui, "ToastBar");
  connect(&KeyFilter::get(), &KeyFilter::keyComing, this, [this] {
    if (_toast && _toast->isAncestorOf(FocusTile::pointedAt())) enterToast(true);
  });
}

QUrl Pages::fileOf(QString module, const QString& component) {
  return u"qrc:/qt/qml/%1/%2.qml"_qs.arg(module.replace('.', '/'), component);
}

void Pages::add(const QString& name, const QString& module, const QString& component) {
  add(name, fileOf(module, component));
}

void Pages::add(const QString& name, const QUrl& file) {
  _files[name] = file;
  delete _components.take(name);
}

void Pages::attach(QQuickItem* host) { _host = host; }

void Pages::detach() {
  auto* host = std::exchange(_host, nullptr);
  _stack.clear();
  _inToast = false;
  // One at a time: a page that goes may close another.
  while (auto* page = host->findChild<Page*>({}, Qt::FindDirectChildrenOnly)) delete page;
  qDeleteAll(std::exchange(_components, {}));
}

Page* Pages::make(const QString& name, const QVariantMap& properties, bool isRoot) {
  if (!_host) return nullptr;
  if (!_files.contains(name)) {
    qWarning("There is no page called \"%s\".", qPrintable(name));
    return nullptr;
  }
  auto* engine = qmlEngine(_host);
  // A component makes one object at a time, and a page may open its like while it is made.
  std::unique_ptr<QQmlComponent> component(_components.take(name));
  if (!component) component = std::make_unique<QQmlComponent>(engine, _files[name]);

  std::unique_ptr<QObject> object(
      component->isReady() ? component->beginCreate(engine->rootContext()) : nullptr);
  auto* page = qobject_cast<Page*>(object.get());
  if (page) {
    QJSEngine::setObjectOwnership(page, QJSEngine::CppOwnership);
    page->setParent(_host);
    page->setParentItem(_host);
    page->setSize(_host->size());
    component->setInitialProperties(page, properties);
  }
  if (object) component->completeCreate();
  if (!page || component->isError()) {
    qWarning("The page \"%s\" can't be made. %s", qPrintable(name),
             qPrintable(component->errorString()));
    return nullptr;
  }
  if (!_components.contains(name)) _components[name] = component.release();
  // Only now: compiled QML may set `kind` as late as `completeCreate`.
  if (page->kind() == Page::Screen && !isRoot) emit screenOpened(name);
  if (!page->isOpen()) return nullptr; // it closed itself at once

  std::ignore = object.release();
  connect(page, &Page::closed, this, [this, page] { remove(page); });
  connect(page, &Page::presenceChanged, this, &Pages::hideWhatIsCovered);
  page->arrive(name);
  return page;
}

Page* Pages::push(const QString& name, const QVariantMap& properties) {
  const QPointer below(top());
  auto* page = make(name, properties, _stack.empty());
  if (!page) return nullptr;
  if (page->kind() != Page::Toast) {
    // What the page opened while it was made belongs above it.
    insert(page, below && below->isOpen() ? below.data() : top());
    return page;
  }
  if (_toast) _toast->close();
  _toast = page;
  page->setZ(1);
  if (page->property("takesFocus").toBool()) enterToast(true);
  emit changed();
  return page;
}

QCoro::Task<QVariant> Pages::open(QString name, QVariantMap properties) {
  const auto* page = push(name, properties);
  if (!page) co_return QVariant();
  co_return co_await page->answer();
}

void Pages::show(const QString& name, const QVariantMap& properties, const QJSValue& then) {
  const QPointer caller(top());
  auto answer = open(name, properties);
  if (!caller || !then.isCallable()) return ::detach(std::move(answer));
  // The function lies with the caller, so that it never outlives the script engine.
  struct Keeper : QObject {
    QJSValue function;
  };
  const QPointer keeper(new Keeper);
  keeper->setParent(caller);
  keeper->function = then;
  whenDone(std::move(answer), [caller, keeper](const QVariant& value) {
    if (!keeper) return;
    keeper->deleteLater();
    if (!caller->isOpen()) return;
    const QJSValue result = keeper->function.call({qmlEngine(caller)->toScriptValue(value)});
    if (result.isError()) qWarning("%s", qPrintable(result.toString()));
  });
}

Page* Pages::replace(Page* old, const QString& name, const QVariantMap& properties) {
  if (!old || !old->isOpen()) return push(name, properties);
  auto* page = make(name, properties, old == root());
  if (!page) return nullptr;
  if (old->kind() == Page::Screen && old != root()) old->_staysFor = page->fadeTime(true);
  insert(page, old->isOpen() ? old : top());
  old->close();
  return page;
}

Page* Pages::setRoot(const QString& name, const QVariantMap& properties) {
  // The old root goes at once: it shows a state of the household that is over.
  if (root()) root()->_transition = Page::Cut;
  return replace(root(), name, properties);
}

void Pages::closeAbove(Page* page) {
  if (page && !page->isOpen()) return;
  // From below: none of them is uncovered on the way, and only the top one is seen to go.
  for (;;) {
    const auto place = page ? std::ranges::find(_stack, page) : _stack.begin();
    if (_stack.end() - place <= 1) return;
    (*std::next(place))->close();
  }
}

Page* Pages::find(const QString& name) const {
  const auto found = std::find_if(_stack.rbegin(), _stack.rend(),
                                  [&](const Page* page) { return page->name() == name; });
  return found == _stack.rend() ? nullptr : *found;
}

QStringList Pages::names() const {
  QStringList names;
  for (const auto* page : _stack) names << page->name();
  return names;
}

void Pages::insert(Page* page, Page* above) {
  const auto place = above ? std::ranges::find(_stack, above) + 1 : _stack.begin();
  if (place != _stack.end()) page->stackBefore(*place);
  _stack.insert(place, page);
  _inToast = false;
  arrange();
}

void Pages::remove(Page* page) {
  if (page == _toast) {
    _toast = nullptr;
    _inToast = false;
  }
  std::erase(_stack, page);
  arrange();
}

void Pages::arrange() {
  hideWhatIsCovered();
  for (auto* page : _stack)
    if (page != keyHolder()) page->setActive(false);
  if (_toast && !_inToast) _toast->setActive(false);
  if (auto* holder = keyHolder()) holder->setActive(true);

  // A page that is told may open or close others, so each is judged by the stack as it is then.
  for (auto* page : std::vector(_stack)) {
    const auto place = std::ranges::find(_stack, page);
    if (place != _stack.end()) page->setCoveredBy({place + 1, _stack.end()});
  }
  emit changed();
}

void Pages::hideWhatIsCovered() {
  const auto stack = _stack;
  bool hidden = false;
  for (auto page = stack.rbegin(); page != stack.rend(); ++page) {
    (*page)->setVisible(!hidden);
    hidden = hidden || ((*page)->kind() == Page::Screen && (*page)->presence() >= 1);
  }
}

Page* Pages::keyHolder() const { return _inToast ? _toast.data() : top(); }

bool Pages::handleKey(const QKeyEvent& event) {
  if (!top()) return false;
  if (const auto way = wayOfKey(event.key())) {
    const bool isTaken = move(*way, event.isAutoRepeat());
    const bool isTab = event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab;
    if (auto* tile = isTaken && isTab ? keyHolder()->focusedTile() : nullptr)
      emit tile->reachedByTab();
    return isTaken;
  }
  if (event.isAutoRepeat()) return false;
  if (RemoteKeys::isBack(event.key())) {
    keyHolder()->goBack();
    return true;
  }
  if (event.key() != Qt::Key_Menu) return false;
  emit menuKeyUnused();
  return true;
}

// A toast's action is reached by an arrow that finds nothing else, and left in the same way.
// A key that is held to the end of a list stops there.
bool Pages::move(Way way, bool isRepeat) {
  if (_inToast) {
    if (!_toast->move(way) && !isRepeat) enterToast(false);
    return true;
  }
  if (top()->move(way)) return true;
  if (isRepeat || way == Way::Up || !_toast || !Focus::first(_toast)) return false;
  enterToast(true);
  return true;
}

void Pages::enterToast(bool inside) {
  _inToast = inside;
  arrange();
}
