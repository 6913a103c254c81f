#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "browse/loading/title_shelf.h"
#include "browse/wall/drill.h"
#include "cards/title_card.h"

/// The wall of posters: what a section's `DrillChoices` find, read page by page as the view comes
/// near its end.
class ResultsGrid : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a controller")
  Q_PROPERTY(RowsModelBase* cards READ cards CONSTANT)
  /// No further card will come.
  Q_PROPERTY(bool ended READ hasEnded NOTIFY changed)

public:
  static constexpr int pageSize = 60;

  ResultsGrid(const TitleShelf& shelf, QObject* parent) : QObject(parent), _shelf(shelf) {}

  /// Starts again, with the first cards if the caller has read them already.
  void show(const DrillChoices& choices, const Cards& first = {});
  /// The catalog or the audience has changed. The cards stay until as many are read anew.
  void reload();
  /// The view has built its cells up to this place.
  Q_INVOKABLE void reach(int place);

  bool hasEnded() const { return _ended && !_loading; }
  CardsModel* cards() { return &_cards; }

signals:
  void changed();
  void restarted();
  /// The first cards since the start have come.
  void filled();

private:
  /// What the database has given, and how many of its rows that took.
  struct Reading {
    std::vector<TitleCard> cards;
    int rows = 0;
    bool isLast = false;
  };

  void fetchIfNear();
  QCoro::Task<> fetchPage();
  QCoro::Task<> fetchAgain();
  QCoro::Task<Result<Reading>> read(int offset, int limit);
  void take(Reading all);

  const TitleShelf& _shelf;
  DrillChoices _choices;
  CardsModel _cards{this};
  int _rowsRead = 0;
  int _reached = 0;
  bool _loading = false;
  bool _ended = true;
  Turn _turn;
};
