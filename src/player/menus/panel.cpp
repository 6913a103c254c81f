#include "player/menus/panel.h"

#include "ui/pages/page.h"
#include "ui/texts/i18n.h"

#include <memory>

namespace {

Sheet sheetOf(const QString& title, const PanelRows& rows) {
  Sheet sheet{.title = title, .closeButton = true};
  for (const PanelRow& row : rows) {
    SheetRow& look = sheet.rows.emplace_back(row.look);
    look.code = QString::number(sheet.rows.size() - 1);
    look.stays = true; // the action comes first, so that the panel below shows its effect
  }
  if (rows.empty())
    sheet.rows = {
        {.text = I18n::l("Aucune piste disponible", "No tracks available"), .info = true}};
  return sheet;
}

} // namespace

PanelRow choiceRow(const QString& text, bool selected, std::function<void()> action) {
  return {{.text = text, .marked = selected}, std::move(action)};
}

void showPanel(QObject& owner, const QString& title, const std::function<PanelRows()>& rows) {
  const auto shown = std::make_shared<PanelRows>(rows());
  SheetPanel* panel = openSheet(sheetOf(title, *shown));
  if (!panel) return;

  const auto refresh = [=] { panel->show(sheetOf(title, *shown = rows())); };
  QObject::connect(Page::of(panel), &Page::coveredChanged, &owner, refresh);
  QObject::connect(panel, &SheetPanel::chosen, &owner, [=](const QString& code) {
    const PanelRow row = shown->at(code.toUInt());
    row.action();
    if (row.look.stays || row.look.opens)
      refresh();
    else
      panel->close();
  });
}
