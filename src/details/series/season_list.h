#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "details/series/episode_order.h"
#include "ui/lists/rows_model.h"

#include <QMap>

struct SeasonChip {
  Q_GADGET
  Q_PROPERTY(int number MEMBER number)
  Q_PROPERTY(bool selected MEMBER selected)

public:
  int number = 0;
  bool selected = false;

  bool operator==(const SeasonChip&) const = default;
};

struct EpisodeRow {
  Q_GADGET
  Q_PROPERTY(QString itemId MEMBER id)
  Q_PROPERTY(int number MEMBER number)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString still MEMBER still)
  Q_PROPERTY(QString synopsis MEMBER synopsis)
  Q_PROPERTY(QString facts MEMBER facts)
  Q_PROPERTY(QString rating MEMBER rating)
  Q_PROPERTY(double progress MEMBER progress)
  Q_PROPERTY(bool seen MEMBER seen)

public:
  QString id;
  int number = 0;
  QString name;
  QString still;
  QString synopsis;
  QString facts; ///< "5 Mar 2024  ·  47 min"
  QString rating;
  double progress = 0; ///< 0 for an episode that was hardly begun
  bool seen = false;

  bool operator==(const EpisodeRow&) const = default;
};

/// The seasons of a series and the episodes of the selected one, with what the movie database and
/// the history add to them.
class SeasonList : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a series' page")
  /// Empty unless there is something to choose.
  Q_PROPERTY(RowsModelBase* chips READ chips CONSTANT)
  Q_PROPERTY(RowsModelBase* episodes READ episodes CONSTANT)

public:
  using QObject::QObject;

  void show(EpisodeOrder order);
  void setTmdbId(int id);
  Q_INVOKABLE void pick(int season);
  /// Reads the history again.
  void refresh();

  const EpisodeOrder& order() const { return _order; }
  int season() const { return _season; }
  QList<Episode> selected() const { return _order.ofSeason(_season); }
  std::optional<Episode> episodeAt(int row) const;
  /// Within the selected season once the user has picked one, else in the whole story.
  std::optional<Episode> nextUnseen() const;

  RowsModelBase* chips() { return &_chips; }
  RowsModelBase* episodes() { return &_episodes; }

signals:
  void changed();

private:
  void select(int season);
  QCoro::Task<> describe(int season);

  EpisodeOrder _order;
  int _season = -1;
  bool _picked = false;
  int _tmdbId = 0;
  QMap<int, QList<TmdbEpisode>> _described; ///< a season is in here from the moment it is asked for
  RowsModel<SeasonChip, &SeasonChip::number> _chips{this};
  RowsModel<EpisodeRow, &EpisodeRow::id> _episodes{this};
  Turn _life;
};
