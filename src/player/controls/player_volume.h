#pragma once

class Playback;

/// The viewer's ways to change the volume. A channel remembers its own.
class PlayerVolume {
public:
  explicit PlayerVolume(Playback& playback) : _playback(playback) {}

  void set(double percent);
  /// Keys go up to 150 %; more is only for the menu to give.
  void nudge(int step);
  /// Silence is not remembered.
  void toggleMute();

private:
  Playback& _playback;
  double _beforeMute = 100;
};
