#pragma once

#include <QQuickItem>
#include <optional>

#include "base/clock.h"

/// What everything pressable is made of: it alone knows short press, long press, repeats and the
/// menu key. It draws nothing; `TFocus.qml` adds the look. A tile never holds another tile.
class FocusTile : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// The tile's name for screen readers and tests. Without one, its first text stands in.
  Q_PROPERTY(QString label MEMBER _label NOTIFY labelChanged)
  /// The sort of tile ("poster-card"), by which a hand-off can look for it.
  Q_PROPERTY(QString debugLabel MEMBER _debugLabel NOTIFY labelChanged)
  Q_PROPERTY(bool focusable READ isFocusable WRITE setFocusable NOTIFY focusableChanged)
  /// Takes the focus when it appears, unless the focus has a place of the user's choice.
  Q_PROPERTY(bool autofocus MEMBER _autofocus WRITE setAutofocus NOTIFY autofocusChanged)
  /// Takes the focus but can't be pressed.
  Q_PROPERTY(bool inert MEMBER _inert NOTIFY behaviourChanged)
  /// Quick presses all count, and a held OK repeats.
  Q_PROPERTY(bool allowRepeat MEMBER _allowRepeat NOTIFY behaviourChanged)
  Q_PROPERTY(bool menuOnHeldOk MEMBER _menuOnHeldOk NOTIFY behaviourChanged)
  /// A tile has a menu when `menu` has a handler; false takes it away all the same.
  Q_PROPERTY(bool menuEnabled MEMBER _menuEnabled NOTIFY behaviourChanged)
  /// Under the mouse; or focused, while the mouse points at no other tile. Only one is.
  Q_PROPERTY(bool highlighted READ isHighlighted NOTIFY highlightedChanged)
  Q_PROPERTY(bool hovered READ isHovered NOTIFY hoveredChanged)
  Q_PROPERTY(bool pressed READ isPressed NOTIFY pressedChanged)

public:
  static constexpr Millis holdTime{450};
  /// A second activation within this time is taken for a bouncing key.
  static constexpr Millis debounceTime{330};

  explicit FocusTile(QQuickItem* parent = nullptr);

  /// The tile that `item` is or lies in.
  static FocusTile* around(QQuickItem* item);
  /// The one under the mouse, while that leads.
  static FocusTile* pointedAt();

  const QString& label() const { return _label; }
  bool isCalled(const QString& name) const;
  bool isFocusable() const { return _focusable; }
  bool isHighlighted() const { return _highlighted; }
  bool isHovered() const { return _hovered; }
  bool isPressed() const { return _pressed; }

  /// Focusable, visible, enabled and of some size.
  bool isUsable() const;

  void setFocusable(bool focusable);
  void setAutofocus(bool autofocus);

  /// Takes the focus and scrolls into view. On a covered page: as soon as the page is on top.
  Q_INVOKABLE void take();

signals:
  void tapped();
  /// Each repeat of a held OK, with `allowRepeat`. Without a handler, repeats are taps.
  void repeated();
  /// The quick menu is wanted: held OK, menu key, right click or long press.
  void menu();
  /// A key is about to act here because the mouse points here: for a tile with places within it.
  void aimed();
  /// Whoever walks by Tab sits at a keyboard, and goes on typing.
  void reachedByTab();

  void labelChanged();
  void focusableChanged();
  void autofocusChanged();
  void behaviourChanged();
  void highlightedChanged();
  void hoveredChanged();
  void pressedChanged();

protected:
  void componentComplete() override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseUngrabEvent() override;
  void hoverEnterEvent(QHoverEvent* event) override;
  void hoverLeaveEvent(QHoverEvent* event) override;

private:
  bool hasMenu() const;
  void pressOk(bool isRepeat);
  void beginPress(bool leadsToMenu);
  bool endPress();
  void activate();
  void announce();
  void setPressed(bool pressed);
  void updateHighlight();

  QString _label;
  QString _debugLabel;
  bool _focusable = true;
  bool _autofocus = false;
  bool _inert = false;
  bool _allowRepeat = false;
  bool _menuOnHeldOk = true;
  bool _menuEnabled = true;
  bool _underPointer = false;
  bool _hovered = false;
  bool _highlighted = false;
  bool _pressed = false;
  bool _down = false; ///< a press began here and is neither released nor turned into the menu
  Timer _pressTimer;
  std::optional<Millis> _activatedAt;
};
