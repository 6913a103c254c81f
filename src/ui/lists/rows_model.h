#pragma once

#include <QAbstractListModel>
#include <QMetaProperty>
#include <QtQml/qqmlregistration.h>
#include <algorithm>
#include <memory>
#include <vector>

/// What QML sees of a `RowsModel`: the type of a controller's property.
class RowsModelBase : public QAbstractListModel {
  Q_OBJECT
  QML_ANONYMOUS
  Q_PROPERTY(int count READ count NOTIFY countChanged)
  /// The row under the user's thumb, or -1. `TList` and `TGrid` keep it up to date.
  Q_PROPERTY(int current READ current WRITE setCurrent)

public:
  using QAbstractListModel::QAbstractListModel;

  [[nodiscard]] int count() const { return rowCount(); }
  [[nodiscard]] int current() const { return _current.row(); }
  void setCurrent(int row) { _current = index(row); }

signals:
  void countChanged();
  /// All changes of one `show` are announced.
  void shown();

private:
  QPersistentModelIndex _current;
};

/// The one list model. It never resets, since a reset destroys the tile that has the focus:
/// `show` compares old and new rows and announces exact removals, inserts, moves and changes.
///
/// `Row` is a `Q_GADGET` struct with `operator==`; its properties are the roles. `Key` points to
/// the member that tells rows apart: `RowsModel<ChannelRow, &ChannelRow::id> _channels{this};`
template <class Row, auto Key> class RowsModel : public RowsModelBase {
public:
  using KeyType = std::decay_t<decltype(std::declval<Row>().*Key)>;
  using RowsModelBase::RowsModelBase;

  /// Of rows with the same key, the first counts.
  void show(std::vector<Row> next) {
    const int before = count();
    const Rows kept = removeAllBut(placesOf(next), int(next.size()));
    insertAndMove(kept, next);
    for (int row = 0; row < count(); ++row) update(row, std::move(next[row]));
    if (before != count()) emit countChanged();
    emit shown();
  }

  /// Changes one row without comparing the others. It must keep its key.
  void update(int row, Row next) {
    Q_ASSERT(at(row).*Key == next.*Key);
    if (at(row) == next) return;
    *_rows[row] = std::move(next);
    emit dataChanged(index(row), index(row));
  }

  [[nodiscard]] const Row& at(int row) const { return *_rows.at(row); }

  /// -1 if no row has the key.
  [[nodiscard]] int indexOf(const KeyType& key) const {
    const auto found =
        std::ranges::find_if(_rows, [&](const auto& row) { return (*row).*Key == key; });
    return found == _rows.end() ? -1 : int(found - _rows.begin());
  }

  [[nodiscard]] std::vector<Row> rows() const {
    std::vector<Row> rows;
    for (const auto& row : _rows) rows.push_back(*row);
    return rows;
  }

  [[nodiscard]] int rowCount(const QModelIndex& parent = {}) const override {
    return parent.isValid() ? 0 : int(_rows.size());
  }

  [[nodiscard]] QVariant data(const QModelIndex& index, int role) const override {
    if (!index.isValid() || role < Qt::UserRole) return {};
    return Row::staticMetaObject.property(role - Qt::UserRole).readOnGadget(&at(index.row()));
  }

  [[nodiscard]] QHash<int, QByteArray> roleNames() const override {
    QHash<int, QByteArray> names;
    for (int role = 0; role < Row::staticMetaObject.propertyCount(); ++role)
      names[Qt::UserRole + role] = Row::staticMetaObject.property(role).name();
    return names;
  }

private:
  using Rows = std::vector<std::shared_ptr<Row>>;

  /// Each step costs a view time, so a list that is sorted anew is replaced instead.
  static constexpr int mostBreaks = 500;

  /// Where each present row goes in `next`, or -1. Drops doubled keys from `next`.
  std::vector<int> placesOf(std::vector<Row>& next) const {
    QHash<KeyType, int> byKey;
    byKey.reserve(qsizetype(next.size()));
    std::erase_if(next, [&](const Row& row) {
      if (byKey.contains(row.*Key)) return true;
      byKey.insert(row.*Key, int(byKey.size()));
      return false;
    });

    const int size = count();
    std::vector<int> places(size);
    int breaks = 0;
    for (int row = 0, last = -1; row < size; last = places[row++]) {
      places[row] = byKey.value(at(row).*Key, -1);
      breaks += places[row] != last && places[row] != last + 1;
    }
    if (breaks <= mostBreaks) return places;

    int held = current(); // only the current row stays, or the next one that can
    while (held >= 0 && held < size && places[held] < 0) ++held;
    for (int row = 0; row < size; ++row)
      if (row != held) places[row] = -1;
    return places;
  }

  /// Gives the rows that stay, each at its new place.
  Rows removeAllBut(const std::vector<int>& places, int newSize) {
    Rows kept(newSize);
    for (int last = count() - 1; last >= 0;) {
      int stays = last;
      while (stays >= 0 && places[stays] < 0) --stays;
      if (stays >= 0) kept[places[stays]] = _rows[stays];
      if (stays < last) {
        beginRemoveRows({}, stays + 1, last);
        _rows.erase(_rows.begin() + stays + 1, _rows.begin() + last + 1);
        endRemoveRows();
      }
      last = stays - 1;
    }
    return kept;
  }

  void insertAndMove(const Rows& kept, const std::vector<Row>& next) {
    const int size = int(next.size());
    for (int row = 0, block = 1; row < size; row += block, block = 1) {
      const auto place = _rows.begin() + row;
      if (!kept[row]) {
        while (row + block < size && !kept[row + block]) ++block;
        beginInsertRows({}, row, row + block - 1);
        _rows.insert(place, block, nullptr);
        for (int added = row; added < row + block; ++added)
          _rows[added] = std::make_shared<Row>(next[added]);
        endInsertRows();
      } else if (*place != kept[row]) {
        const auto from = std::find(place, _rows.end(), kept[row]);
        while (row + block < size && from + block < _rows.end() && from[block] == kept[row + block])
          ++block;
        const int first = int(from - _rows.begin());
        beginMoveRows({}, first, first + block - 1, {}, row);
        std::rotate(place, from, from + block);
        endMoveRows();
      }
    }
  }

  Rows _rows;
};
