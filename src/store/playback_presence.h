#pragma once

#include <QObject>

/// For a player that still reads its title from the network. What is large and can wait leaves the
/// line to it: on one that is just enough, the picture would stop.
class NetworkInUse {
public:
  NetworkInUse() { ++_count; }
  ~NetworkInUse() { --_count; }
  Q_DISABLE_COPY_MOVE(NetworkInUse)

  static bool byAny() { return _count > 0; }

private:
  static inline int _count = 0;
};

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
