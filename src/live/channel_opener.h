#pragma once

#include "guide/catchup/replay.h"
#include "live/channels/channel_list.h"
#include "live/live_memory.h"
#include "live/preview/live_preview.h"
#include "playback/play_request.h"
#include "playback/screen/playback_visibility.h"

/// The ways from the live section to the full screen. Each has the preview give way first, and lets
/// it play again afterwards.
class ChannelOpener : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of LiveTv")
  /// Names the channel that was watched before the latest; empty when there is none.
  Q_PROPERTY(QString lastChannelLabel READ lastChannelLabel NOTIFY changed)

public:
  /// What the opener works with; all of it outlives the opener.
  struct Surroundings {
    const Source& source;
    const LiveMemory& memory;
    const LiveCategories& categories;
    const ChannelList& channels;
    const PlaybackVisibility& visibility;
    LivePreview& preview;
    SectionGate& gate;
  };
  explicit ChannelOpener(Surroundings around);

  /// These end when the user is back. A call while another opens a player does nothing.
  QCoro::Task<> play(MediaItem channel);
  QCoro::Task<> playTimeshift(MediaItem channel, EpgProgram program);
  QCoro::Task<> showCatchup(MediaItem channel);

  QString lastChannelLabel() const;
  Q_INVOKABLE void playLastChannel();

signals:
  void changed();

private:
  /// As it is listed today, if it is for the viewer.
  std::optional<MediaItem> offeredChannel() const;
  MediaItem toKeep(const MediaItem& channel) const;
  QCoro::Task<> watch(PlayRequest request);
  void comeBack();

  Surroundings _around;
  std::optional<MediaItem> _lastChannel; ///< as it is kept
  std::optional<MediaItem> _playedChannel;
  bool _opening = false;
  Replay _replay;
  Turn _life;
};
