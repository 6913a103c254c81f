/*
 * Turns a function that yields rows into a menu with a close button, puts one plain row where
 * there are none, and ties the menu to its owner's life.
 */
#include "player/menus/panel.h"

#include "ui/texts/i18n.h"

#include <QPointer>

void showPanel(QObject& owner, const QString& title, const std::function<MenuRows()>& rows) {
  const auto build = [title, rows] {
    Menu menu{.title = title, .rows = rows(), .closeButton = true};
    for (MenuRow& row : menu.rows) row.look.stays |= row.look.opens;
    if (menu.rows.empty())
      menu.rows = {
          {{.text = I18n::l("Aucune piste disponible", "No tracks available"), .info = true}}};
    return menu;
  };
  detach(openMenu(build, [owner = QPointer(&owner)] { return !owner.isNull(); }));
}
