#pragma once

#include "base/clock.h"
#include "media/epg_program.h"
#include "media/media_item.h"
#include "store/parental/parental_filter.h"

#include <QObject>
#include <list>

/// A recording that is to come, or that runs.
struct PlannedRec {
  QString sourceId;
  MediaItem channel; ///< as it is kept: see `TitleIds`
  QString title;     ///< the programme's; empty for what was started in the player
  QDateTime start;
  QDateTime end;      ///< invalid: until it is stopped by hand
  QString limit;      ///< "30min", "2h": the length that was chosen in the player
  AgeGroup askedBy{}; ///< who watches when it begins may be somebody else
  QString recordKey;  ///< in the queue, once it has begun

  MediaItem channelToday() const;
};

/// Starts and stops recordings at their time, whichever screen is open. Plans live in memory only.
/// Interface thread only.
class RecScheduler : public QObject {
  Q_OBJECT

public:
  static RecScheduler& instance();

  void arm(const QString& sourceId, const MediaItem& channel, const EpgProgram& program);
  /// For so many minutes; 0 for no limit.
  void recordNow(const QString& sourceId, const MediaItem& channel, int minutes);

  /// The plan whose start lies less than two minutes from `start`. Good until the next change.
  const PlannedRec* planned(const QString& sourceId, const QString& channelId,
                            const QDateTime& start) const;
  /// The plan that records this channel now.
  const PlannedRec* running(const QString& sourceId, const QString& channelId) const;
  /// What has begun goes on, without its automatic stop.
  void cancel(const PlannedRec* plan);

signals:
  void changed();
  /// A recording with something in it has reached its end.
  void finished(const QString& sourceId, const QString& channelId);

private:
  RecScheduler();
  void begin(PlannedRec& plan);
  void finish(PlannedRec plan);
  void doWhatIsDue();
  void forgetWhatIsOver();

  std::list<PlannedRec> _plans;
  Timer _timer;
};
