#pragma once

#include "base/waiting.h"
#include "resume/continue_row.h"

/// Asks first, and says when it is done.
QCoro::Task<> askToClearHistory();

/// The controller of `HistoryView`: what the profile has watched on the current source.
class ViewingHistory : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(ContinueRow* row READ row CONSTANT)

public:
  explicit ViewingHistory(QObject* parent = nullptr);

  /// From where it was left; a title that was finished begins anew.
  Q_INVOKABLE void resume(int row);
  Q_INVOKABLE void showMenu(int row);
  Q_INVOKABLE static void clear() { detach(askToClearHistory()); }

  ContinueRow* row() { return &_row; }

private:
  QCoro::Task<> read();

  ContinueRow _row{this};
  SectionGate _gate{*this};
  Turn _reading;
};
