#pragma once

#include "base/clock.h"
#include "relay/preload_plan.h"
#include "store/records.h"

#include <QObject>

/// Keeps the first two files among the titles to continue pre-buffered, for as long as it lives.
class HomePreload : public QObject {
public:
  HomePreload();
  ~HomePreload() override;

  static QList<PreloadTarget> targetsFor(const QList<WatchEntry>& entries);

private:
  void update();

  Timer _timer;
};
