/*
 * Turns scripts of key names into events for a window, and reads back from the visible items which
 * tile has the focus and which texts are drawn. walk() splits a script into words, tap() and
 * hold() send presses and releases, and both end in frame(), so that the next step meets a window
 * that has settled and drawn. goTo() builds on this: it compares the places of tiles, taps one
 * arrow key and looks again.
 */
#include "ui/testing/remote.h"

#include <QKeySequence>
#include <QTest>
#include <stdexcept>

#include "support/waits.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/navigator.h"
#include "ui/pages/pages.h"

namespace {

// The table goes first, so `Back` is Escape here although Qt has a key of that name, which is
// `BrowserBack`. QKeySequence parses the rest with its modifiers, of which the first chord counts;
// an unknown name throws.
QKeyCombination keyNamed(const QString& name) {
  static const QHash<QString, Qt::Key> remote{{"OK", Qt::Key_Return},
                                              {"Back", Qt::Key_Escape},
                                              {"Menu", Qt::Key_Menu},
                                              {"Red", Qt::Key_Red},
                                              {"Green", Qt::Key_Green},
                                              {"Yellow", Qt::Key_Yellow},
                                              {"Blue", Qt::Key_Blue},
                                              {"BrowserBack", Qt::Key_Back},
                                              {"GamepadA", Qt::Key(RemoteKeys::gamepadA)}};
  if (remote.contains(name)) return remote[name];
  const QKeySequence sequence(name);
  if (sequence.isEmpty() || sequence[0].key() == Qt::Key_unknown)
    throw std::invalid_argument("no key is called " + name.toStdString());
  return sequence[0];
}

/// Calls `visit` for the visible items below `item`, until it answers false for a branch.
void visitVisible(QQuickItem* item, const std::function<bool(QQuickItem*)>& visit) {
  if (!item->isVisible() || !visit(item)) return;
  for (auto* child : item->childItems()) visitVisible(child, visit);
}

/// Whether the item draws a text. Of digits in cells, the whole counts and not each cell.
std::optional<QString> textOf(const QQuickItem* item) {
  if (item->inherits("QQuickTextInput")) return item->property("displayText").toString();
  // Climbs to the base classes, because a Text that QML has extended carries a generated class
  // name. The prefix `Digits_` allows for such a generated ending too.
  for (const auto* type = item->metaObject(); type; type = type->superClass()) {
    const QByteArray name = type->className();
    if (name == "QQuickText" || name.startsWith("Digits_"))
      return item->property("text").toString();
  }
  return std::nullopt;
}

QString nameOf(FocusTile* tile) {
  QString name = tile->label();
  // Answering false ends only one branch, not the walk. The check for an empty name therefore also
  // keeps later siblings from replacing the first text found.
  visitVisible(tile, [&](const QQuickItem* item) {
    if (name.isEmpty()) name = textOf(item).value_or("");
    return name.isEmpty();
  });
  return name;
}

} // namespace

QString Remote::press(const QString& keys) {
  walk(keys);
  return focused();
}

QString Remote::walk(const QString& keys) {
  QStringList stops;
  for (const QString& word : keys.split(' ', Qt::SkipEmptyParts)) {
    const QString key = word.section('*', 0, 0);
    // `Down*5` gives 5. Without a star toInt() gives 0, which max() raises to 1.
    for (int times = std::max(1, word.section('*', 1).toInt()); times > 0; --times) {
      if (key.startsWith("hold:"))
        hold(key.section(':', 1));
      else
        tap(key);
    }
    // One stop for each word, not for each press: `Down*5 OK` gives two.
    stops << focused();
  }
  return stops.join(" > ");
}

void Remote::tap(const QString& key) {
  // A person's second press of a tile comes later than a bouncing key's.
  constexpr char pressedAt[] = "remotePressedAt";
  // Remembered before the key goes out, since the press may move the focus or delete the tile. In
  // the latter case the QPointer turns null and no time is noted.
  const QPointer tile = RemoteKeys::isOk(keyNamed(key).key()) ? focusedTile() : nullptr;
  if (tile && tile->property(pressedAt).isValid() &&
      Clock::steady() - Millis(tile->property(pressedAt).toLongLong()) < FocusTile::debounceTime)
    Clock::advance(FocusTile::debounceTime);
  keyDown(key);
  keyUp(key);
  if (tile) tile->setProperty(pressedAt, qint64(Clock::steady().count()));
  frame();
}

void Remote::hold(const QString& key, Millis span) {
  keyDown(key);
  // A span of 100 ms gives a press, repeats at 50 and 100 ms, and a release; a span of 0 gives
  // only press and release.
  for (Millis held = 0ms; held < span; held += 50ms) {
    Clock::advance(50ms);
    keyRepeat(key);
  }
  keyUp(key);
  frame();
}

void Remote::keyDown(const QString& key) { send(QEvent::KeyPress, key); }

void Remote::keyRepeat(const QString& key) {
  // Both halves carry the repeat flag, which tells this release from the one that ends the hold.
  send(QEvent::KeyRelease, key, true);
  send(QEvent::KeyPress, key, true);
}

void Remote::keyUp(const QString& key) { send(QEvent::KeyRelease, key); }

void Remote::send(QEvent::Type type, const QString& key, bool isRepeat) {
  const QKeyCombination keys = keyNamed(key);
  // Only `Space` and names of one character carry text: `A` types "a", while `Down` or `Ctrl+A`
  // type nothing.
  const QString text = key == "Space" ? u" "_qs : key.size() == 1 ? key.toLower() : QString();
  QKeyEvent event(type, keys.key(), keys.keyboardModifiers(), text, isRepeat);
  if (_window) QCoreApplication::sendEvent(_window, &event);
}

void Remote::type(const QString& text) {
  for (const QChar letter : text) {
    for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
      // Qt's codes for Latin letters are those of the capitals; the event's text keeps the case as
      // given.
      QKeyEvent event(type, letter.toUpper().unicode(), Qt::NoModifier, letter);
      QCoreApplication::sendEvent(_window, &event);
    }
  }
  frame();
}

void Remote::fill(const QString& text) {
  if (!_window->activeFocusItem()->inherits("QQuickTextInput")) press("OK");
  press("Ctrl+A Del");
  type(text);
  keyDown("OK");
  keyUp("OK");
  frame();
}

FocusTile* Remote::find(const QString& name) const {
  FocusTile* found = nullptr;
  // The walk doesn't enter tiles, so a tile nested in another is never found. Of several with the
  // same name, the first live one in the item tree is taken.
  visitVisible(Pages::get().top(), [&](QQuickItem* item) {
    auto* tile = qobject_cast<FocusTile*>(item);
    if (tile && !found && nameOf(tile) == name && Focus::isAlive(tile)) found = tile;
    return !tile;
  });
  return found;
}

bool Remote::goTo(const QString& name) {
  frame();             // what has just appeared gets its place and the focus
  QSet<QString> tried; // a tile's name and a key
  // Each pair of tile name and key is tried once, which lets the search leave a dead end by
  // another key and give up when none is left. Tiles of the same name share their tried keys.
  for (int step = 0; step < 200 && focusedTile() && focused() != name; ++step) {
    QStringList keys{"Down", "Right", "Up", "Left"}; // a row that isn't built lies below
    if (const auto* target = find(name)) {
      const QRectF here = Focus::placeOf(focusedTile());
      const QRectF there = Focus::placeOf(target);
      const QString across = there.center().x() > here.center().x() ? "Right" : "Left";
      const QString along = there.center().y() > here.center().y() ? "Down" : "Up";
      const bool sameLine = there.top() < here.center().y() && there.bottom() > here.center().y();
      const bool sameColumn = there.left() < here.right() && there.right() > here.left();
      // The promising keys go in front of the default order. From a tile 50 high at y 0 to one
      // straight below at y 100, the column is shared and the line is not, so `Down` comes first,
      // then `Left`, as equal centres count as left.
      keys = (sameColumn && !sameLine ? QStringList{along, across} : QStringList{across, along}) +
             keys;
    }
    const auto key = std::ranges::find_if(
        keys, [&](const QString& one) { return !tried.contains(focused() + one); });
    if (key == keys.end()) return false;
    tried << focused() + *key;
    tap(*key);
  }
  return focused() == name;
}

bool Remote::choose(const QString& name) {
  if (!goTo(name)) return false;
  tap("OK");
  return true;
}

bool Remote::click(const QString& name, Qt::MouseButton button) {
  std::ignore = waitUntil([] { return Pages::get().top()->presence() >= 1; });
  const auto* tile = find(name);
  if (!tile) return false;
  QTest::mouseClick(_window, button, {}, Focus::visiblePartOf(tile).center().toPoint());
  frame();
  return true;
}

FocusTile* Remote::focusedTile() const {
  return _window ? FocusTile::around(_window->activeFocusItem()) : nullptr;
}

QString Remote::focused() const {
  auto* tile = focusedTile();
  return tile ? nameOf(tile) : QString();
}

QStringList Remote::texts() const {
  QStringList texts;
  const QRectF window(QPointF(), _window->size());
  visitVisible(_window->contentItem(), [&](QQuickItem* item) {
    // Pages count from the moment they open to the moment they close, whatever their transition.
    if (const auto* page = qobject_cast<Page*>(item))
      return page->isOpen() && !page->isCoveredByScreen();
    if (auto* tile = qobject_cast<FocusTile*>(item); tile && tile->isUsable())
      return Focus::isAlive(tile);
    const auto text = textOf(item);
    // While its page is still in transition, a text may lie outside the window and counts
    // nevertheless.
    const bool rises = Page::of(item) && Page::of(item)->presence() < 1;
    const QRectF part = text ? Focus::visiblePartOf(item) : QRectF();
    if (text && !text->isEmpty() && !part.isEmpty() && (rises || part.intersects(window)))
      texts << *text;
    return !text;
  });
  return texts;
}

bool Remote::sees(const QString& text) const { return !texts().filter(text).isEmpty(); }

bool Remote::waitFor(const QString& text) const {
  return waitUntil([&] { return sees(text); });
}

bool Remote::waitForFocus(const QString& name) const {
  return waitUntil([&] { return focused() == name; });
}

void Remote::frame() const {
  settle();
  if (!_window || !_window->isExposed()) return;
  bool drawn = false;
  // Its end cuts the connection. It is declared after `drawn`, so it goes first and the lambda
  // can't write to a variable that is gone.
  const QObject listener;
  QObject::connect(_window, &QQuickWindow::afterAnimating, &listener, [&] { drawn = true; });
  _window->update();
  // The wait also ends if the window closes or is no longer exposed, since no frame can then be
  // counted on.
  std::ignore = waitUntil([&] { return drawn || !_window || !_window->isExposed(); });
  settle();
}

bool Remote::save(const QString& path) const {
  QTest::qWait(700);
  return _window->grabWindow().save(path);
}
