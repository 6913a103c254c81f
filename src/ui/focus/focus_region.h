#pragma once

#include <QPointer>
#include <QQuickItem>

#include "ui/focus/remote_keys.h"

/// Tiles that belong together: a row with its title, a bar, a column of categories. Arrows look
/// inside it first, and a list scrolls it into view as a whole.
class FocusRegion : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// Reveal the focused tile only, and go to the very top whenever it can be seen from there.
  Q_PROPERTY(bool snapToTop MEMBER _snapToTop NOTIFY changed)
  /// Who gets the focus that comes from outside: a tile, or a list (its current row).
  Q_PROPERTY(QQuickItem* entry READ entry WRITE setEntry NOTIFY changed)
  /// The arrows that lead in, and those that lead out: `FocusRegion.Left | FocusRegion.Up`.
  Q_PROPERTY(int enteredBy MEMBER _enteredBy NOTIFY changed)
  Q_PROPERTY(int leftBy MEMBER _leftBy NOTIFY changed)

public:
  enum Arrow { Up = 1, Down = 2, Left = 4, Right = 8, Any = 15 };
  Q_ENUM(Arrow)

  using QQuickItem::QQuickItem;

  bool snapsToTop() const { return _snapToTop; }
  bool isEnteredBy(Way way) const { return _enteredBy & arrowOf(way); }
  bool isLeftBy(Way way) const { return _leftBy & arrowOf(way); }
  QQuickItem* entry() const { return _entry; }

  void setEntry(QQuickItem* entry) {
    _entry = entry;
    emit changed();
  }

signals:
  void changed();

private:
  static int arrowOf(Way way) { return 1 << int(way); }

  QPointer<QQuickItem> _entry;
  bool _snapToTop = false;
  int _enteredBy = Any;
  int _leftBy = Any;
};
