#pragma once

#include "guide/reminders/program_reminders.h"

/// Looks for a due reminder every 30 s for as long as it lives, and offers its channel: one at a
/// time, each once, and only to somebody who may watch it.
class ReminderWatcher {
public:
  ReminderWatcher();

private:
  QCoro::Task<> check();

  Timer _timer;
  bool _busy = false;
  Turn _life;
};
