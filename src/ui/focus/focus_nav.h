#pragma once

#include <QQuickItem>

#include "ui/focus/focus_keeper.h"

/// The navigator, for QML.
class FocusNav : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  /// The mouse was used after the last key; only then does hovering count.
  Q_PROPERTY(bool pointerLeads READ pointerLeads NOTIFY pointerLeadsChanged)

public:
  explicit FocusNav(QObject* parent = nullptr);

  static bool pointerLeads();

  /// Gives the focus to a tile, to the current row of a list, or to the first tile in any other
  /// item. False if there is none yet: `FocusHandoff` can wait for it.
  Q_INVOKABLE static bool give(QQuickItem* item);

  /// Moves the focus of the item's page as the arrow `key` would; false if it stays.
  Q_INVOKABLE static bool move(QQuickItem* item, int key);

  /// The page around the item. Its `focusedTile` also tells while something covers it.
  Q_INVOKABLE static FocusKeeper* pageOf(QQuickItem* item);

  /// The lists of the item's page may scroll the focus out of sight, until it moves again.
  Q_INVOKABLE static void letScroll(QQuickItem* item);

  /// Whether `inner` is `outer` or lies in it.
  Q_INVOKABLE static bool holds(QQuickItem* outer, QQuickItem* inner);

  /// The nearest ancestor with this `objectName`.
  Q_INVOKABLE static QQuickItem* around(QQuickItem* item, const QString& name);

  /// Where `item` lies in `frame`, its own scale left aside.
  Q_INVOKABLE static QRectF placeIn(QQuickItem* frame, QQuickItem* item);

signals:
  void pointerLeadsChanged();
};
