#pragma once

#include "cards/title_card.h"
#include "ui/pages/sheet.h"

#include <QJSValue>
#include <QQuickItem>

/// How menus offer to add a title to the favourites, or to take it off them.
SheetRow favoriteRow(bool isFavorite);

/// What a card does, for QML. All of it takes the card by value: by the time a menu closes, its
/// delegate may show another title.
class CardActions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

public:
  using QObject::QObject;

  /// Opens its page.
  Q_INVOKABLE static void open(const TitleCard& card);
  /// `open` is a function that takes the card.
  Q_INVOKABLE static void showMenu(const TitleCard& card, QQuickItem* tile, const QJSValue& open);
  /// Tells the `ImmersiveFocus` around `tile`, if there is one.
  Q_INVOKABLE static void report(const TitleCard& card, QQuickItem* tile);
};
