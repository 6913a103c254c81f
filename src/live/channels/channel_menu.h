#pragma once

#include "base/turn.h"
#include "media/media_item.h"
#include "ui/pages/menu.h"

class LiveTv;

/// The quick menu of a channel: favourite, number, groups, name, hiding and guide shift.
class ChannelMenu {
public:
  explicit ChannelMenu(LiveTv& live) : _live(live) {}

  /// Ends when the chosen entry has been carried out.
  QCoro::Task<> show(MediaItem channel);

private:
  void addNumbering(MenuRows& rows, const MediaItem& channel);
  void addArranging(MenuRows& rows, const MediaItem& channel);
  void addGuide(MenuRows& rows, const MediaItem& channel);
  QCoro::Task<> rename(MediaItem channel);
  QCoro::Task<> renumber(MediaItem channel);
  void hide(const MediaItem& channel);

  LiveTv& _live;
  Turn _life;
};
