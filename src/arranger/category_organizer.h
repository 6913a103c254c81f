#pragma once

#include "arranger/arranged_categories.h"
#include "base/turn.h"
#include "ui/lists/rows_model.h"

#include <QCoroTask>
#include <QQmlEngine>
#include <functional>

/// Other things that a screen lets the user show and hide, listed below the categories.
struct OrganizerSection {
  struct Entry {
    QString id;
    QString name;
    bool shown = false;
  };
  QString heading;
  /// Asked again after every change.
  std::function<std::vector<Entry>()> entries;
  std::function<void(const QString& id)> toggle;
};

/// One line of the organiser.
struct OrganizerRow {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString heading MEMBER heading)
  Q_PROPERTY(bool shown MEMBER shown)
  Q_PROPERTY(bool isCategory MEMBER isCategory)
  Q_PROPERTY(bool canMoveUp MEMBER canMoveUp)
  Q_PROPERTY(bool canMoveDown MEMBER canMoveDown)
public:
  QString key; ///< the ids of categories and of other entries may be the same
  QString id;
  QString name;
  QString heading; ///< stands above the row
  bool shown = false;
  bool isCategory = false;
  bool canMoveUp = false;
  bool canMoveDown = false;

  Category category() const { return {id, name}; }
  bool operator==(const OrganizerRow&) const = default;
};

/// The controller of the organiser's sheet. Every change is saved at once.
class CategoryOrganizer : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)

public:
  using QObject::QObject;

  void open(ArrangedCategories categories, OrganizerSection more);
  RowsModelBase* rows() { return &_rows; }

  Q_INVOKABLE void toggle(int row);
  Q_INVOKABLE void rename(int row);
  /// `step` is -1 for up and 1 for down.
  Q_INVOKABLE void move(int row, int step);

private:
  QCoro::Task<> askName(Category category);
  void show();

  ArrangedCategories _categories;
  OrganizerSection _more;
  RowsModel<OrganizerRow, &OrganizerRow::key> _rows{this};
  Turn _life;
};
