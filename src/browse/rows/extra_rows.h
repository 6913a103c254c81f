#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "browse/loading/title_shelf.h"
#include "catalog/catalog_values.h"

#include <QObject>

/// What completes the rows once the catalog was read: the theme of the season, this week's chart,
/// and the exact release dates of the newest films. None of it is for a child.
class ExtraRows : public QObject {
  Q_OBJECT

public:
  explicit ExtraRows(const TitleShelf& shelf) : _shelf(shelf) {}

  /// The dates of `cinema` are asked for only once.
  void load(const Cards& cinema);

  const Cards& seasonal() const { return _seasonal; }
  const Cards& trending() const { return _trending; }
  /// The newest first, by the dates that are known by now.
  Cards byReleaseDate(Cards cinema) const;

signals:
  void changed();

private:
  QCoro::Task<> loadSeason();
  QCoro::Task<> loadTrending();
  QCoro::Task<> enrichCinemaDates(Cards cinema);

  const TitleShelf& _shelf;
  Cards _seasonal;
  Cards _trending;
  QHash<QString, int> _releaseDates; ///< by card id
  bool _cinemaEnriched = false;
  Turn _loading;
  Turn _life;
};
