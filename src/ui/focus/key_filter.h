#pragma once

#include <QHash>
#include <QKeyEvent>
#include <QObject>
#include <QPointer>
#include <QTimer>
#include <functional>
#include <memory>
#include <vector>

class FocusKeeper;
class QMouseEvent;
class QQuickWindow;

/// Keeps the rest of a press of OK or BACK away from whatever takes the focus while the key is
/// still down: a held OK doesn't choose in the menu that it opened, a held BACK closes one page.
class HeldOkGuard {
public:
  /// Whether the event must be dropped; `focused` is the item that would get it.
  bool swallows(const QKeyEvent& event, QObject* focused);

private:
  QHash<int, QPointer<QObject>> _pressedOn;
};

/// Keeps the second click of a double-click away from whatever the first has opened under the
/// mouse: it neither chooses in the list that has just appeared there nor closes it. What the first
/// click has uncovered may be clicked at once: so several quick ones go back several pages.
class DoubleClickGuard {
public:
  /// Whether the event must be dropped; `tile` is the one under the mouse, if any, and `page` the
  /// one that has the keys.
  bool swallows(const QMouseEvent& event, const QObject* tile, const FocusKeeper* page);

private:
  // Those of the first click, only to be compared.
  const QObject* _tile = nullptr;
  const QObject* _page = nullptr;
  int _newestPage = 0;
  QPointF _place;
  quint64 _clickedAt = 0;
  bool _isSwallowing = false;
};

/// Sees the input of the window before the focused item does.
class KeyFilter : public QObject {
  Q_OBJECT

public:
  /// Subscribers are asked in this order.
  enum class Rank {
    Curtain,  ///< lies over all pages, as the splash does: they don't even learn of its keys
    Shortcut, ///< works wherever the focus is
  };

  /// Gets presses, repeats and releases. True takes the key: nobody else sees it.
  using Subscriber = std::function<bool(const QKeyEvent&)>;

  static KeyFilter& get();

  void watch(QQuickWindow* window);

  /// The subscription ends with `owner`.
  void subscribe(QObject* owner, Rank rank, Subscriber subscriber);

  /// Whether the mouse was used after the last key. Only then does hovering count: tiles that
  /// scroll under a resting pointer must not light up.
  bool pointerLeads() const { return _pointerLeads; }

signals:
  /// A key went down, or one other than OK and BACK repeats, and is about to be delivered. The
  /// pointer may still lead.
  void keyComing();
  /// A button of the mouse went down, a finger touched or the wheel turned.
  void pointerActed();
  void pointerLeadsChanged();

protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

private:
  struct Subscription {
    QPointer<QObject> owner;
    Rank rank;
    Subscriber subscriber;
  };

  KeyFilter();

  bool mendsRepeat(const QKeyEvent& event);
  void sendHeldRelease();
  void resend(QKeyEvent& event);
  bool takes(const QKeyEvent& event);
  bool isTakenBy(Rank rank, const QKeyEvent& event) const;
  void setPointerLeads(bool leads);

  QPointer<QQuickWindow> _window;
  std::vector<Subscription> _subscriptions;
  HeldOkGuard _guard;
  DoubleClickGuard _clickGuard;
  std::unique_ptr<QKeyEvent> _heldRelease;
  QTimer _releaseTimer; // waits for the window system, so it runs on real time
  bool _resending = false;
  bool _pointerLeads = false;
  QPointF _pointerAt;
};
