#pragma once

#include "home/layout/home_layout.h"
#include "ui/lists/rows_model.h"

struct LayoutLine {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(bool shown MEMBER shown)
  Q_PROPERTY(bool canMoveUp MEMBER canMoveUp)
  Q_PROPERTY(bool canMoveDown MEMBER canMoveDown)

public:
  QString id;
  QString name;
  bool shown = true;
  bool canMoveUp = false;
  bool canMoveDown = false;

  bool operator==(const LayoutLine&) const = default;
};

/// Shows, hides and moves the home's rows. Nothing is stored before `save`. Rows that the program
/// can't fill aren't listed, and keep their places.
class HomeLayoutEditor : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* lines READ lines CONSTANT)

public:
  explicit HomeLayoutEditor(QObject* parent = nullptr);

  Q_INVOKABLE void toggle(int line);
  /// `step` is -1 or 1.
  Q_INVOKABLE void move(int line, int step);
  Q_INVOKABLE void reset();
  Q_INVOKABLE void save() const { _layout.store(); }

  RowsModelBase* lines() { return &_lines; }

private:
  void show();

  HomeLayout _layout = HomeLayout::stored();
  RowsModel<LayoutLine, &LayoutLine::id> _lines{this};
};
