#pragma once

#include "base/result.h"
#include "base/retry_pauses.h"
#include "base/waiting.h"
#include "guide/grid/guide_window.h"
#include "media/epg_program.h"
#include "media/media_item.h"

#include <QObject>
#include <span>
#include <unordered_map>

/// A programme at its place on the time axis.
struct PlacedProgram {
  EpgProgram program;
  QString time; ///< its start, as shown
  int left = 0;
  int right = 0;
  int seenFrom = 0;   ///< the first place where no later one lies over it
  qint64 startMs = 0; ///< as numbers, since local times are slow to compare
  qint64 endMs = 0;
};

/// The programmes of the grid's rows. A channel's list is loaded when its row is first in view, a
/// few at a time, and then kept for some hours. It is asked for again after a failure or an empty
/// answer, and on a channel with an archive whenever a programme has ended: only then does a panel
/// say whether it can be replayed.
class GuideLanes : public QObject {
  Q_OBJECT

public:
  using Lane = std::vector<PlacedProgram>;

  /// Gives all programmes of a channel. It may fail once they are no longer `wanted`.
  using Schedule = std::function<QCoro::Task<Result<QList<EpgProgram>>>(
      QString channelId, std::function<bool()> wanted)>;

  explicit GuideLanes(Schedule schedule) : _schedule(std::move(schedule)) {}
  static QCoro::Task<Result<QList<EpgProgram>>> ofCurrentSource(QString channelId,
                                                                std::function<bool()> wanted);

  /// What of a list can be seen in the window, in the order of the starts. Of programmes that
  /// overlap, the later lies on top.
  static Lane place(const QList<EpgProgram>& programs, const GuideWindow& window);

  void setWindow(const GuideWindow& window);
  /// These channels are in view, and no others.
  void want(std::span<const MediaItem> channels);
  /// Forgets the channel's list; all lists for an empty id.
  void forget(const QString& channelId = {});

  /// Null while the list is not loaded, or is asked for again since it ends before the window.
  /// Valid until the next call that changes something.
  const Lane* of(const QString& channelId) const;
  /// Whether to try a replay of a programme that has ended. A provider that doesn't say within
  /// seconds whether it has one is tried: a press must get an answer.
  QCoro::Task<bool> mayReplay(MediaItem channel, EpgProgram program);

signals:
  /// Lists have come. Those that come close together are told once.
  void arrived();

private:
  struct List {
    QList<EpgProgram> programs;
    qint64 toldAt = 0; ///< when the question was asked that brought the programmes
    qint64 dueAt = 0;  ///< when it is to be asked for again
    RetryPauses emptyPauses{1min, 16min};
  };

  bool isDue(const QString& channelId) const;
  void loadMore();
  QCoro::Task<> load(MediaItem channel);

  Schedule _schedule;
  GuideWindow _window;
  QList<MediaItem> _inView;
  QHash<QString, List> _lists;
  mutable std::unordered_map<QString, Lane> _placed;
  QSet<QString> _inFlight;
  Timer _telling;
  Turn _loads;
};
