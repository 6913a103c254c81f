#pragma once

#include <QtQml/qqmlregistration.h>

#include "base/waiting.h"
#include "ui/lists/rows_model.h"

/// One line of a sheet.
struct SheetRow {
  Q_GADGET
  Q_PROPERTY(QString code MEMBER code)
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QString text MEMBER text)
  Q_PROPERTY(QString subtitle MEMBER subtitle)
  Q_PROPERTY(QString value MEMBER value)
  Q_PROPERTY(bool marked MEMBER marked)
  Q_PROPERTY(bool opens MEMBER opens)
  Q_PROPERTY(bool isSwitch MEMBER isSwitch)
  Q_PROPERTY(bool danger MEMBER danger)
  Q_PROPERTY(bool info MEMBER info)
  Q_PROPERTY(bool heading MEMBER heading)
  Q_PROPERTY(bool stays MEMBER stays)

public:
  QString code; ///< the sheet's answer; only information and headings go without
  QString icon;
  QString text;
  QString subtitle;
  QString value;       ///< at the right end
  bool marked = false; ///< the current choice, or a switch that is on
  bool opens = false;  ///< leads on: an arrow at the right end
  bool isSwitch = false;
  bool danger = false;
  bool info = false; ///< only to be read; never focused
  bool heading = false;
  bool stays = false; ///< the sheet stays open and reports the choice: see `openSheet`

  bool operator==(const SheetRow&) const = default;
};

/// A quick menu or a panel that rises from the bottom of the window.
struct Sheet {
  QString title;
  QString subtitle;
  std::vector<SheetRow> rows;
  QString focus; ///< the code of the row to start on; else the marked one, else the first
  bool closeButton = false;
};

/// The controller of an open sheet; it dies with it.
class SheetPanel : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// A `Sheet`, or from QML an object with the same members.
  Q_PROPERTY(QVariant content READ content WRITE setContent NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString subtitle READ subtitle NOTIFY changed)
  Q_PROPERTY(bool closeButton READ hasCloseButton NOTIFY changed)
  /// Whether any row can be chosen.
  Q_PROPERTY(bool choosable READ isChoosable NOTIFY changed)
  Q_PROPERTY(int startRow READ startRow NOTIFY changed)
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)

public:
  using QObject::QObject;

  /// Shows other content. A row that keeps its code keeps the focus; where no row does, the sheet
  /// begins anew.
  void show(Sheet sheet);
  void close(const QString& code = {});

  /// The code of the row that closed the sheet; empty after BACK.
  QCoro::Task<QString> answer();

  Q_INVOKABLE void choose(int row);

  QVariant content() const { return QVariant::fromValue(_sheet); }
  void setContent(const QVariant& content);
  QString title() const { return _sheet.title; }
  QString subtitle() const { return _sheet.subtitle; }
  bool hasCloseButton() const { return _sheet.closeButton; }
  bool isChoosable() const { return startRow() >= 0; }
  int startRow() const;
  RowsModelBase* rows() { return &_rows; }

signals:
  /// A row with `stays` was chosen.
  void chosen(const QString& code);
  void begunAnew();
  void changed();

private:
  Sheet _sheet;
  RowsModel<SheetRow, &SheetRow::code> _rows{this};
};

// What `openMenu` (menu.h) is built on. Screens use that.

/// Null without a window; hold it in a `QPointer`.
SheetPanel* openSheet(Sheet sheet);
