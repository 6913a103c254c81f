#pragma once

#include "ui/lists/rows_model.h"

/// A model for a `Repeater` whose delegates place themselves, and are too dear to make at every
/// step of scrolling. It never removes a row: one that has left the view is marked as spare, and
/// later stands for one that comes.
///
/// `Row` has the members `key` (what it shows), `seat` (where it stands here) and `spare`.
template <class Row> class RecycledRows : public RowsModel<Row, &Row::seat> {
public:
  using RowsModel<Row, &Row::seat>::RowsModel;

  void showOnly(std::vector<Row> wanted) {
    std::vector<Row> seats = this->rows();
    for (Row& row : seats) row.spare = true;
    const auto seatAt = [&](auto place, Row row) {
      row.seat = int(place - seats.begin());
      *place = std::move(row);
    };

    std::erase_if(wanted, [&](const Row& row) {
      const auto own = std::ranges::find(seats, row.key, &Row::key);
      if (own != seats.end()) seatAt(own, row);
      return own != seats.end();
    });
    for (Row& row : wanted) {
      const auto vacant = std::ranges::find_if(seats, &Row::spare);
      seatAt(vacant != seats.end() ? vacant : seats.emplace(seats.end()), std::move(row));
    }
    this->show(std::move(seats));
  }
};
