#pragma once

#include "base/json.h"
#include "base/waiting.h"

#include <QObject>

class Playback;

/// Once an episode that plays from the relay is saved to its end, has the relay store the beginning
/// of the next one, on the line that the playback no longer uses. It stops as soon as the playback
/// may need that line again, or another device is watching.
class NextPrefetch : public QObject {
public:
  explicit NextPrefetch(Playback& playback);
  ~NextPrefetch() override { stop(); }

  void stop();

  /// How much to fetch: what is `wanted` for playing through, as far as the disk allows.
  static qint64 maxBytesFor(std::optional<qint64> free, qint64 wanted);

private:
  bool mayRun() const;
  void fullySaved();
  QCoro::Task<> begin();
  qint64 wantedBytes() const;
  void watchIn(Millis span);
  QCoro::Task<> watchOthers();

  Playback& _playback;
  /// What was started and not stopped, even if it has ended by itself.
  QString _url;
  /// From `fullySaved` until the start is decided.
  bool _starting = false;
  Turn _round;
  Timer _timer;
};
