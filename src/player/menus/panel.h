#pragma once

#include "ui/pages/menu.h"

/// Opens one of the player's menus; a row that `opens` another leaves it open below that one.
/// Neither `rows` nor an action is called once `owner` is gone.
void showPanel(QObject& owner, const QString& title, const std::function<MenuRows()>& rows);
