#pragma once

#include "base/waiting.h"
#include "playback/engine/engine_types.h"

#include <atomic>

struct mpv_handle;

/// One libmpv instance. The engine player and the video output that draws it share it from their
/// two threads; whichever lets go last hands it to the thread that destroys all instances, one
/// after the other.
class EngineCore {
public:
  explicit EngineCore(const EngineOptions& options);
  ~EngineCore();
  Q_DISABLE_COPY_MOVE(EngineCore)

  /// Null when the library could not start.
  mpv_handle* handle() const { return _handle; }
  /// Resolved on the interface thread once the instance is gone.
  Pending<> destroyed() const { return _destroyed; }

  /// An instance takes one video output at a time. False while another still has it.
  [[nodiscard]] bool claimOutput();
  /// The claimed output can take pictures. Wakes the engine player.
  void outputReady();
  void releaseOutput();
  bool hasOutput() const { return _output == Output::Ready; }
  /// Tells a new output from the old, which may go and be replaced between two looks.
  int outputsMade() const { return _outputsMade; }

private:
  enum class Output { None, Claimed, Ready };

  mpv_handle* _handle = nullptr;
  std::atomic<Output> _output = Output::None;
  std::atomic<int> _outputsMade = 0;
  Pending<> _destroyed;
};
