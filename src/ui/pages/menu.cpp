/*
 * Shows a menu as a sheet and runs the action of the chosen row. `OpenMenu` builds the rows, gives
 * the sheet their looks and keeps their actions by code; the sheet hands back only a code. After
 * each action the open menus are built again, so their rows show its effect.
 */
#include "ui/pages/menu.h"

#include "ui/pages/page.h"

#include <QPointer>

namespace {

/// A menu from its opening until its sheet has closed.
class OpenMenu : public QObject {
public:
  OpenMenu(std::function<Menu()> build, std::function<bool()> wanted)
      : _build(std::move(build)), _wanted(std::move(wanted)), _panel(openSheet(rebuilt())) {
    all() << this;
    if (!_panel) return;
    connect(Page::of(_panel), &Page::coveredChanged, this, &OpenMenu::refresh);
    connect(_panel, &SheetPanel::chosen, this,
            [this](const QString& code) { detach(carryOut(actionOf(code))); });
  }
  ~OpenMenu() override { all().removeOne(this); }

  /// That of the row which closed the sheet.
  QCoro::Task<MenuAction> lastAction() {
    if (!_panel) co_return MenuAction();
    co_return actionOf(co_await _panel->answer());
  }

  /// Its effect may show in any menu that is open, such as the one below its own.
  static QCoro::Task<> carryOut(MenuAction action) {
    co_await action();
    refreshAll();
  }
  static void refreshAll() {
    for (OpenMenu* menu : QList(all())) menu->refresh();
  }

private:
  static QList<OpenMenu*>& all() {
    // Never deleted, so that a menu destroyed while the program ends still finds the list.
    static auto& menus = *new QList<OpenMenu*>;
    return menus;
  }
  bool isWanted() const { return !_wanted || _wanted(); }

  Sheet rebuilt() {
    Menu menu = _build();
    Sheet sheet{.title = menu.title, .subtitle = menu.subtitle, .closeButton = menu.closeButton};
    _actions.clear();
    for (MenuRow& row : menu.rows) {
      // The code is the row's index: the third row gets "row 2". A row inserted above it shifts
      // that code. If two rows share a code, the later one's action replaces the other's.
      if (row.look.code.isEmpty()) row.look.code = u"row %1"_qs.arg(sheet.rows.size());
      if (row.takesFocus) sheet.focus = row.look.code;
      _actions.insert(row.look.code, std::move(row.action));
      sheet.rows.push_back(std::move(row.look));
    }
    return sheet;
  }

  void refresh() {
    // A closed sheet isn't rebuilt, so `_actions` still matches the rows from which the last
    // choice was made.
    if (_panel && Page::of(_panel)->isOpen() && isWanted()) _panel->show(rebuilt());
  }

  MenuAction actionOf(const QString& code) const {
    // An unknown code gives an empty action, whose call does nothing.
    return isWanted() ? _actions.value(code) : MenuAction();
  }

  const std::function<Menu()> _build;
  const std::function<bool()> _wanted;
  QHash<QString, MenuAction> _actions;
  // Must stay the last member: its initializer calls `rebuilt()`, which uses the three above.
  const QPointer<SheetPanel> _panel;
};

} // namespace

MenuRow choiceRow(const QString& text, bool selected, MenuAction action) {
  return {{.text = text, .marked = selected}, std::move(action)};
}

MenuRow radioRow(SheetRow look, bool selected, MenuAction action) {
  look.icon = selected ? u"radio_button_checked"_qs : u"radio_button_unchecked"_qs;
  // The third value is `takesFocus`: this row sets no `marked`, so the focus needs it to find the
  // selected one.
  return {std::move(look), std::move(action), selected};
}

QCoro::Task<> openMenu(Menu menu, std::function<bool()> wanted) {
  // Each build returns a copy, because `rebuilt()` moves the rows' contents out of the menu it
  // gets.
  return openMenu([menu = std::move(menu)] { return menu; }, std::move(wanted));
}

QCoro::Task<> openMenu(std::function<Menu()> build, std::function<bool()> wanted) {
  OpenMenu menu(std::move(build), std::move(wanted));
  co_await OpenMenu::carryOut(co_await menu.lastAction());
}

void refreshMenus() { OpenMenu::refreshAll(); }
