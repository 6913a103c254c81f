#pragma once

#include "ui/lists/rows_model.h"

/// A named row of a section, as the organiser lists it.
struct OrganizedRow {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(bool shown MEMBER shown)

public:
  QString id;
  QString name;
  bool shown = true;

  bool operator==(const OrganizedRow&) const = default;
};

/// The controller of the sheet in which a profile orders and hides the named rows. Nothing is
/// stored before `save`.
class RowOrganizer : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)

public:
  using QObject::QObject;

  /// Puts rows that are given in their default order as the profile has arranged them.
  static std::vector<OrganizedRow> arranged(std::vector<OrganizedRow> rows);
  /// Opens the sheet on arranged rows.
  static void open(std::vector<OrganizedRow> rows);

  Q_INVOKABLE void toggle(int row);
  Q_INVOKABLE void move(int from, int to);
  Q_INVOKABLE void save();

  RowsModelBase* rows() { return &_rows; }

private:
  RowsModel<OrganizedRow, &OrganizedRow::id> _rows{this};
};
