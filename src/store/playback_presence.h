#pragma once

#include <QObject>

/// Whether video is playing anywhere in the program, for the services that keep quiet meanwhile.
/// The counts change at once; the signals come once per turn of the event loop.
class PlaybackPresence : public QObject {
  Q_OBJECT

public:
  static PlaybackPresence& get();

  /// A full player.
  void opened();
  void closed();
  /// A preview or a trailer.
  void videoInScreen(bool shown);

  int openPlayers() const { return _openPlayers; }
  bool playing() const { return _playing; }
  bool anyVideo() const { return _anyVideo; }

signals:
  void playingChanged(bool playing);
  void anyVideoChanged(bool anyVideo);

private:
  void count(int& counter, bool up);
  void tell();

  int _openPlayers = 0;
  int _videosInScreen = 0;
  bool _playing = false;
  bool _anyVideo = false;
};
