#pragma once

#include "base/turn.h"
#include "home/rows/home_feeds.h"

/// What the home's tiles do that takes more than a line.
class HomeActions : public QObject {
  Q_OBJECT

public:
  using QObject::QObject;

  /// `row` is what the player zaps through. Does nothing while another channel opens or plays.
  QCoro::Task<> playChannel(MediaItem channel, QList<MediaItem> row);
  void launchSomething(const HomeContent& content, const QList<WatchEntry>& resumable);

signals:
  void sectionWanted(const QString& name);

private:
  bool _playingChannel = false;
  Turn _life;
};
