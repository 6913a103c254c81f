#pragma once

#include "ui/pages/sheet.h"

#include <functional>

/// What choosing a row does: any function. One that gives a task is waited for.
class MenuAction {
public:
  MenuAction() = default;
  template <std::invocable Act>
  MenuAction(Act act) : _run([act = std::move(act)] { return carryOut(act); }) {}

  QCoro::Task<> operator()() const {
    if (_run) co_await _run();
  }

private:
  template <class Act> static QCoro::Task<> carryOut(Act act) {
    if constexpr (requires { act().isReady(); })
      co_await act();
    else
      act();
    co_return;
  }

  std::function<QCoro::Task<>()> _run;
};

struct MenuRow {
  /// It needs a `code` only to keep the focus while rows come and go.
  SheetRow look;
  /// Runs when the menu has closed and the focus is back; for a row that `stays`, at once.
  MenuAction action;
  bool takesFocus = false; ///< else the menu starts on the marked row, else on the first
};
using MenuRows = std::vector<MenuRow>;

/// A sheet whose rows carry their actions.
struct Menu {
  QString title;
  QString subtitle;
  MenuRows rows;
  bool closeButton = false;
};

/// One of several values, of which the current one is marked.
MenuRow choiceRow(const QString& text, bool selected, MenuAction action);
/// The same with a radio button before it.
MenuRow radioRow(SheetRow look, bool selected, MenuAction action);

/// Ends when the menu has closed and the chosen action is done. No action runs once `wanted`, a
/// `Turn` of whoever the actions touch, says no.
QCoro::Task<> openMenu(Menu menu, std::function<bool()> wanted = {});
/// For a menu with rows that stay: `build` is asked again after every action, and whenever a page
/// above it has closed.
QCoro::Task<> openMenu(std::function<Menu()> build, std::function<bool()> wanted = {});
/// Has every open menu built anew: for a row that follows something other than the user.
void refreshMenus();
