#pragma once

#include "sports/service/sports_db.h"
#include "ui/lists/rows_model.h"

/// Where one list of the sports section stands: it loads, has rows, or says why it has none.
class ListingState : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Made by the tabs")
  Q_PROPERTY(RowsModelBase* rows READ model CONSTANT)
  Q_PROPERTY(bool loading MEMBER _loading NOTIFY changed)
  /// Why the service gave nothing; empty unless it failed.
  Q_PROPERTY(QString trouble READ trouble NOTIFY changed)
  Q_PROPERTY(bool keyRefused READ isKeyRefused NOTIFY changed)

public:
  using QObject::QObject;

  virtual RowsModelBase* model() = 0;
  QString trouble() const;
  bool isKeyRefused() const { return _failure == Failure::Refused; }

signals:
  void changed();

protected:
  void enter(bool loading, std::optional<Failure::Kind> failure = {});

private:
  bool _loading = false;
  std::optional<Failure::Kind> _failure;
};

template <class Row, auto Key> class Listing : public ListingState {
public:
  using ListingState::ListingState;

  RowsModelBase* model() override { return &rows; }

  /// Shows no rows, and drops an answer that is under way.
  void clear() {
    (void)_turn.next();
    rows.show({});
    enter(false);
  }

  /// Shows what `toRow` makes of the first `most` of the answer. False when it came too late.
  template <class T, class ToRow = std::identity>
  QCoro::Task<bool> load(SportsDb::Rows<T> asked, ToRow toRow = {}, qsizetype most = -1) {
    const auto wanted = _turn.next();
    rows.show({});
    enter(true);
    const auto answer = co_await std::move(asked);
    if (!wanted()) co_return false;
    std::vector<Row> shown;
    for (const T& each : answer.valueOr({}).mid(0, most)) shown.push_back(toRow(each));
    rows.show(std::move(shown));
    enter(false, answer ? std::nullopt : std::optional(answer.failure().kind));
    co_return true;
  }

  RowsModel<Row, Key> rows{this};

private:
  Turn _turn;
};
