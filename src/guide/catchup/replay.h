#pragma once

#include "base/waiting.h"
#include "media/epg_program.h"
#include "media/media_item.h"
#include "ui/pages/dialogs.h"

/// Plays programmes from the current source's archive, for one screen and one at a time. The user
/// is told when there is nothing to play.
class Replay {
public:
  struct Options {
    /// Of the player. Empty: "Replay · " and the programme's title.
    QString title;
    /// Asked once the address is known; false drops it without a word.
    std::function<bool()> wanted;
    /// Awaited right before the player opens: the moment to give up a preview.
    std::function<QCoro::Task<>()> makeRoom;
  };

  /// Ends when the player has closed; false when it never came to making room for one. A call
  /// while another is looking up its address does nothing. The task may outlive this object.
  QCoro::Task<bool> play(MediaItem channel, EpgProgram program, Options options);

private:
  bool _opening = false;
  std::optional<BusyDialog> _busy; ///< while the provider takes its time
  Turn _life;
};
