#pragma once

#include <QString>

/// Notices that a provider gives no more of a stream that comes in pieces, by a list. Left alone,
/// FFmpeg would ask for all that follow at once, and take it for the end that none comes; or, where
/// a piece has broken off, insist on the rest of it for half a minute.
class PieceWatch {
public:
  /// `format`: the engine's name for that of the stream.
  void begin(const QString& format) { _isList = format == u"hls"; }
  /// For each line of FFmpeg's log; `status` is that of the latest answer. True once.
  bool tellsRefusal(const QString& text, int status);
  bool isRefused() const { return _isRefused; }

private:
  bool _isList = false;
  qint64 _lastLost = -2;
  bool _isRefused = false;
};
