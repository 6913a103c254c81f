#pragma once

#include "base/worker.h"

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

  int count() const { return rowCount(); }
  int current() const { return _current.row(); }
  void setCurrent(int row) { _current = index(row); }

signals:
  void countChanged();
  /// All changes of one `show` are announced.
  void shown();

protected:
  /// `places` says where each present row goes, or -1 for away. Gives, by new place, the rows that
  /// can rest while the others move around them. Each step costs a view time: of a list that is
  /// sorted anew only the current row is kept, and the other places become -1.
  std::vector<bool> plan(std::vector<int>& places, int newSize) const;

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
    std::vector<int> places = placesOf(next);
    const std::vector<bool> rests = plan(places, int(next.size()));
    const Rows kept = removeAllBut(places, int(next.size()));
    insertAndMove(kept, rests, next);
    for (int row = 0; row < count(); ++row)
      if (kept[row]) update(row, std::move(next[row]));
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

  const Row& at(int row) const { return *_rows.at(row); }

  /// -1 if no row has the key.
  int indexOf(const KeyType& key) const {
    const auto found =
        std::ranges::find_if(_rows, [&](const auto& row) { return (*row).*Key == key; });
    return found == _rows.end() ? -1 : int(found - _rows.begin());
  }

  std::vector<Row> rows() const {
    std::vector<Row> rows;
    for (const auto& row : _rows) rows.push_back(*row);
    return rows;
  }

  int rowCount(const QModelIndex& parent = {}) const override {
    return parent.isValid() ? 0 : int(_rows.size());
  }

  QVariant data(const QModelIndex& index, int role) const override {
    if (!index.isValid() || role < Qt::UserRole) return {};
    return Row::staticMetaObject.property(role - Qt::UserRole).readOnGadget(&at(index.row()));
  }

  QHash<int, QByteArray> roleNames() const override {
    QHash<int, QByteArray> names;
    for (int role = 0; role < Row::staticMetaObject.propertyCount(); ++role)
      names[Qt::UserRole + role] = Row::staticMetaObject.property(role).name();
    return names;
  }

private:
  using Rows = std::vector<std::shared_ptr<Row>>;
  static constexpr int longList = 2000;

  /// Where each present row goes in `next`, or -1. Drops doubled keys from `next`.
  std::vector<int> placesOf(std::vector<Row>& next) const {
    QHash<KeyType, int> byKey;
    byKey.reserve(qsizetype(next.size()));
    std::erase_if(next, [&](const Row& row) {
      const int place = int(byKey.size());
      int& known = byKey[row.*Key];
      if (byKey.size() == place) return true;
      known = place;
      return false;
    });

    std::vector<int> places;
    for (const auto& row : _rows) places.push_back(byKey.value((*row).*Key, -1));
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
        const auto from = _rows.begin() + stays + 1;
        const auto to = _rows.begin() + last + 1;
        beginRemoveRows({}, stays + 1, last);
        if (to - from >= longList)
          destroyInBackground(Rows(std::move_iterator(from), std::move_iterator(to)));
        _rows.erase(from, to);
        endRemoveRows();
      }
      last = stays - 1;
    }
    return kept;
  }

  void insertAndMove(const Rows& kept, const std::vector<bool>& rests, std::vector<Row>& next) {
    const int size = int(next.size());
    int end = 0; // behind the last row that is in order; those that still have to move don't count
    for (int row = 0; row < size;) {
      if (!kept[row]) {
        int block = 1;
        while (row + block < size && !kept[row + block]) ++block;
        beginInsertRows({}, end, end + block - 1);
        _rows.insert(_rows.begin() + end, block, nullptr);
        while (block-- > 0) _rows[end++] = std::make_shared<Row>(std::move(next[row++]));
        endInsertRows();
        continue;
      }
      const auto searched = _rows.begin() + (rests[row] ? end : 0);
      const int from = int(std::find(searched, _rows.end(), kept[row]) - _rows.begin());
      end = 1 + (rests[row] ? from : move(from, end));
      ++row;
    }
  }

  /// Moves one row to before row `before`, and gives its new number. Never several at once: a view
  /// of Qt 6.4 crashes on a moved block of which it has built only some rows.
  int move(int from, int before) {
    const int to = from < before ? before - 1 : before;
    if (from == to) return to;
    beginMoveRows({}, from, from, {}, before);
    auto row = std::move(_rows[from]);
    _rows.erase(_rows.begin() + from);
    _rows.insert(_rows.begin() + to, std::move(row));
    endMoveRows();
    return to;
  }

  Rows _rows;
};
