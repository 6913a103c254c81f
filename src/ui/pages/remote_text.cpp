/*
 * Finds the window of the topmost page and sends it a press and then a release for the named key.
 * `sendEvent` delivers both before `injectKey` returns.
 */
#include "ui/pages/remote_text.h"

#include "ui/focus/remote_keys.h"
#include "ui/pages/pages.h"

#include <QCoreApplication>
#include <QQuickWindow>

RemoteText& RemoteText::get() {
  static RemoteText text;
  return text;
}

void RemoteText::injectKey(const QString& name) {
  static const QHash<QString, Qt::Key> keys{{"up", Qt::Key_Up},     {"down", Qt::Key_Down},
                                            {"left", Qt::Key_Left}, {"right", Qt::Key_Right},
                                            {"ok", Qt::Key_Return}, {"back", Qt::Key_Escape}};
  const Page* page = Pages::get().top();
  QQuickWindow* window = page ? page->window() : nullptr;
  // Unknown names must end here: `keys[name]` on the const hash would give a default value for
  // them, not an error.
  if (!window || !window->activeFocusItem() || !keys.contains(name)) return;
  if (RemoteKeys::wayOf(keys[name]) && window->activeFocusItem()->inherits("QQuickTextInput"))
    return;

  for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
    QKeyEvent event(type, keys[name], Qt::NoModifier);
    QCoreApplication::sendEvent(window, &event);
  }
}
