#pragma once

#include "base/retry_pauses.h"
#include "playback/engine/engine_link.h"

/// Brings the sound back after its server or its device was away. The engine plays on in silence
/// meanwhile, and would never look for it again. While it does, the picture stands: so it is made
/// to only once there is a device.
class SoundReturn {
public:
  /// Whether a sound device can be opened.
  static std::function<QCoro::Task<bool>()> findsDevice;

  explicit SoundReturn(EngineLink& link) : _link(link) {}

  /// Something that the engine reports has changed.
  void follow();

private:
  void lookLater();
  QCoro::Task<> look();

  EngineLink& _link;
  const bool _isMeantSilent = qgetenv("TAVLO_AUDIO_OUTPUT") == "null";
  Timer _timer;
  RetryPauses _pauses{2s, 30s};
  Turn _life;
};
