#pragma once

#include "home/rows/row_makers.h"
#include "resume/continue_row.h"

/// One row of the home as its list shows it.
struct HomeRow {
  Q_GADGET
  Q_PROPERTY(QString form MEMBER form)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QObject* content MEMBER content)

public:
  QString id;
  QString form;
  QString title;
  QObject* content = nullptr; ///< a `CardsModel`, a `TileRow` or the `ContinueRow`

  bool operator==(const HomeRow&) const = default;
};

/// The rows that have something to show, in the profile's order. A row keeps its model as long as
/// the home lives, so that its cards keep the focus.
class HomeRows : public QObject {
  Q_OBJECT

public:
  explicit HomeRows(QObject* parent) : QObject(parent) {}

  /// Whether the row can ever have something to show, in this program and with its backend.
  static bool isOffered(const QString& id);

  void show(const RowSources& from);

  RowsModelBase* model() { return &_rows; }
  /// Whether a poster of that title is in some row.
  bool hasPoster(const MediaItem& item) const;
  int indexOf(const QString& id) const { return _rows.indexOf(id); }
  /// The row that has the focus, or had it last.
  QString currentId() const {
    return _rows.current() < 0 ? QString() : _rows.at(_rows.current()).id;
  }
  ContinueRow* continueRow() { return &_continue; }

signals:
  /// Comes before rows are added, taken away or moved.
  void aboutToChange();

private:
  std::optional<HomeRow> make(const QString& id, const RowSources& from);
  template <class Model> Model* modelOf(const QString& id);

  ContinueRow _continue{this};
  QHash<QString, QObject*> _models;
  RowsModel<HomeRow, &HomeRow::id> _rows{this};
};
