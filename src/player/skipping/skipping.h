#pragma once

#include "player/skipping/chapter_markers.h"

class PlaybackEnding;
class PlayerControls;
class Seeking;

/// What an episode offers to skip where it stands: its recap or its intro, each once per open, and
/// its last 45 seconds when the next episode is known.
class Skipping : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a PlayerSession")
  Q_PROPERTY(ChapterMarkers* markers READ markers CONSTANT)
  Q_PROPERTY(Offer offer READ offer NOTIFY offerChanged)

public:
  enum Offer { None, Recap, Intro, Credits };
  Q_ENUM(Offer)

  Skipping(Playback& playback, PlayerControls& controls, Seeking& seeking,
           const PlaybackEnding& ending);

  Q_INVOKABLE void skip();

  ChapterMarkers* markers() { return &_markers; }
  Offer offer() const { return _offer; }

signals:
  void offerChanged();
  /// The viewer skips the credits.
  void nextWanted();

private:
  Offer offerHere() const;
  void follow();

  Playback& _playback;
  PlayerControls& _controls;
  Seeking& _seeking;
  const PlaybackEnding& _ending;
  ChapterMarkers _markers;
  Offer _offer = None;
  bool _recapSkipped = false;
  bool _introSkipped = false;
};
