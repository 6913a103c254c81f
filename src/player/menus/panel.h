#pragma once

#include "ui/pages/sheet.h"

#include <functional>
#include <vector>

/// A row of one of the player's panels, with what choosing it does.
struct PanelRow {
  SheetRow look; ///< needs no code; with `stays` or `opens`, the panel remains after the action
  std::function<void()> action;
};
using PanelRows = std::vector<PanelRow>;

/// One of several values, of which the current one is marked.
[[nodiscard]] PanelRow choiceRow(const QString& text, bool selected, std::function<void()> action);

/// Opens a panel. `rows` is asked again whenever the panel may show something outdated. Neither it
/// nor an action is called once `owner` is gone.
void showPanel(QObject& owner, const QString& title, const std::function<PanelRows()>& rows);
