#include "playback/screen/playback_visibility.h"

#include "ui/pages/page.h"

#include <QGuiApplication>
#include <QQuickWindow>

PlaybackVisibility::PlaybackVisibility(QObject* parent) : QObject(parent) {
  connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](auto state) {
    _foreground = state == Qt::ApplicationActive;
    emit foregroundChanged(_foreground);
  });
}

void PlaybackVisibility::watch(Page* page) {
  if (_page) _page->disconnect(this);
  _page = page;
  if (page) {
    connect(page, &Page::coveredChanged, this, &PlaybackVisibility::update);
    connect(page, &QQuickItem::windowChanged, this, &PlaybackVisibility::watchWindow);
  }
  watchWindow(page ? page->window() : nullptr);
}

void PlaybackVisibility::setSectionActive(bool active) {
  _sectionActive = active;
  update();
}

void PlaybackVisibility::watchWindow(QWindow* window) {
  if (_window) _window->disconnect(this);
  _window = window;
  // A page loses its window only as it is destroyed, and nobody may be woken by that.
  if (_page && !window) return;
  // Queued: a window that changes its flags, as for the mini player, hides for an instant.
  if (window)
    connect(window, &QWindow::visibilityChanged, this, &PlaybackVisibility::update,
            Qt::QueuedConnection);
  update();
}

void PlaybackVisibility::update() {
  const bool windowShown =
      !_window || (_window->isVisible() && _window->visibility() != QWindow::Minimized);
  const bool visible = _sectionActive && windowShown && !(_page && _page->isCoveredByScreen());
  if (std::exchange(_visible, visible) != visible) emit visibleChanged(visible);
}
