#pragma once

#include "playback/playback.h"
#include "player/controls/pause_info.h"
#include "player/controls/player_controls.h"
#include "player/controls/player_volume.h"
#include "player/controls/seeking.h"
#include "player/ending/end_cards.h"
#include "player/ending/next_prefetch.h"
#include "player/ending/playback_ending.h"
#include "player/live/live_controls.h"
#include "player/live/live_recording.h"
#include "player/live/zapping.h"
#include "player/party/player_party.h"
#include "player/playback_handoff.h"
#include "player/playing_title.h"
#include "player/skipping/skipping.h"
#include "player/subtitles/online_subtitles.h"
#include "player/tracks/track_choice.h"

/// One title on the player's screen: its `Playback`, and one object for each thing that the viewer
/// can do with it.
class PlayerSession : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Made by the Player")
  Q_PROPERTY(Playback* playback READ playback CONSTANT)
  Q_PROPERTY(PlayingTitle* info READ info CONSTANT)
  Q_PROPERTY(PlayerControls* controls READ controls CONSTANT)
  Q_PROPERTY(Seeking* seeking READ seeking CONSTANT)
  Q_PROPERTY(PauseInfo* pause READ pause CONSTANT)
  Q_PROPERTY(TrackChoice* tracks READ tracks CONSTANT)
  Q_PROPERTY(Zapping* zapping READ zapping CONSTANT)
  Q_PROPERTY(LiveControls* live READ live CONSTANT)
  Q_PROPERTY(LiveRecording* recording READ recording CONSTANT)
  Q_PROPERTY(PlayerParty* party READ party CONSTANT)
  Q_PROPERTY(Skipping* skipping READ skipping CONSTANT)
  Q_PROPERTY(EndCards* cards READ cards CONSTANT)
  Q_PROPERTY(PictureMode pictureMode READ pictureMode NOTIFY pictureModeChanged)

public:
  /// `Wide` fills a box of 16:9, `Zoom` the whole screen; both crop.
  enum PictureMode { Fit, Wide, Zoom, Stretch };
  Q_ENUM(PictureMode)

  PlayerSession(const PlayRequest& request, QObject* parent);

  void start(Page& page);
  void close();
  /// Closes, and leaves the engine to the session that will play `next`.
  void closeFor(const PlayRequest& next);

  Playback* playback() { return &_playback; }
  PlayingTitle* info() { return &_info; }
  PlayerControls* controls() { return &_controls; }
  Seeking* seeking() { return &_seeking; }
  PauseInfo* pause() { return &_pause; }
  TrackChoice* tracks() { return &_tracks; }
  Zapping* zapping() { return &_zapping; }
  LiveControls* live() { return &_live; }
  LiveRecording* recording() { return &_recording; }
  PlayerParty* party() { return &_party; }
  Skipping* skipping() { return &_skipping; }
  EndCards* cards() { return &_cards; }
  OnlineSubtitles& onlineSubtitles() { return _onlineSubtitles; }
  PlayerVolume& volume() { return _volume; }
  PlaybackEnding& ending() { return _ending; }

  PictureMode pictureMode() const { return _pictureMode; }
  void setPictureMode(PictureMode mode);

signals:
  /// The stream is stopped, and `request` is to take this session's place.
  void replacementReady(const PlayRequest& request);
  /// There is nothing more to show.
  void ended();
  void pictureModeChanged();

private:
  Playback _playback;
  PlaybackHandoff _handoff;
  PlayingTitle _info{_playback.request()};
  PlayerControls _controls{_playback};
  Seeking _seeking{_playback, _controls};
  PauseInfo _pause{_playback, _controls};
  PlayerVolume _volume{_playback};
  TrackChoice _tracks{_playback};
  OnlineSubtitles _onlineSubtitles{_playback.request(), _tracks};
  Zapping _zapping{_playback, _controls, _handoff};
  LiveControls _live{_playback, _controls, _handoff};
  LiveRecording _recording{_playback};
  PlaybackEnding _ending{_playback, _handoff};
  EndCards _cards{_playback, _ending, _controls};
  Skipping _skipping{_playback, _controls, _seeking, _ending};
  NextPrefetch _nextPrefetch{_playback};
  PlayerParty _party{_playback, _controls};
  PictureMode _pictureMode = Fit;
};
