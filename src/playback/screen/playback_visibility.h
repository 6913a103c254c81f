#pragma once

#include <QObject>
#include <QPointer>

class Page;
class QWindow;

/// Whether anybody can see a screen's video: no other screen lies over its page, its window is not
/// minimised or hidden, and its section of the shell is the current one. Dialogs and sheets hide
/// nothing, nor does a window that has merely lost the keyboard.
class PlaybackVisibility : public QObject {
  Q_OBJECT

public:
  explicit PlaybackVisibility(QObject* parent = nullptr);

  /// The page that shows the video, as `Page::of` finds it. Until then, only the section counts.
  void watch(Page* page);
  void setSectionActive(bool active);

  bool isVisible() const { return _visible; }
  /// The program has the keyboard, or has never been told otherwise.
  bool isInForeground() const { return _foreground; }

signals:
  /// Only for a change: a host that starts visible hears nothing.
  void visibleChanged(bool visible);
  void foregroundChanged(bool foreground);

private:
  void watchWindow(QWindow* window);
  void update();

  QPointer<Page> _page;
  QPointer<QWindow> _window;
  bool _sectionActive = true;
  bool _visible = true;
  bool _foreground = true;
};
