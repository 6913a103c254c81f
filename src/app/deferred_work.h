#pragma once

#include "base/retry_pauses.h"
#include "base/waiting.h"
#include "guide/reminders/reminder_watcher.h"
#include "guide/xmltv/guide_refresh.h"
#include "playback/ahead/home_preload.h"

#include <QObject>

/// What can wait until the first screens have been drawn.
class DeferredWork : public QObject {
public:
  DeferredWork();

private:
  /// Regroups the catalogs when the rules have changed since their import, the current one first;
  /// never beside playback or an import of the same source.
  void regroupWhenQuiet();
  /// Repeats a first import that was killed or has failed, or whose catalog is damaged: once per
  /// run and source, and again later as long as it fails.
  void completeCatalog(Millis after);
  /// Does what belongs to a start again on each new day: a television's program may run for weeks.
  void renewDaily();
  void renewLists();

  Timer _preload;
  Timer _engine;
  Timer _maintenance;
  Timer _upNext;
  Timer _deviceTuner;
  Timer _regroup;
  QSet<QString> _regroupedIds;
  Timer _firstRenewal; ///< for whoever begins with a film
  Timer _renewal;
  QDate _renewedOn = Clock::now().date();
  SingleFlight<> _listRenewal;
  HomePreload _homePreload;
  Timer _completion;
  RetryPauses _retryPauses{30s, 10min};
  QSet<QString> _completedIds;
  Turn _life;
  GuideRefresh _guideRefresh;
  ReminderWatcher _reminderWatcher;
};
