#pragma once

#include <QString>

class EngineLink;

/// Prepares the process for the media engine; only the first call does anything. It comes before
/// any instance of the library, whatever that is for.
void ensureMediaEngine();

/// FFmpeg has one log per process. The library hands it to the first instance alone, and once that
/// is gone prints it, addresses and all. So the first instance is one that never plays or goes.
EngineLink& ffmpegLog();

/// How pictures get from the decoder to the screen on this machine.
namespace VideoPath {

/// Whether video items can draw here. Without OpenGL the engine plays with no picture.
bool drawsPictures();
/// The engine's "hwdec" value for hardware decoding.
QString hardwareValue();

/// Direct D3D11 decoding was found not to work here, by this version of the program.
bool d3d11DirectBroken();
void markD3d11DirectBroken();
/// Gives direct decoding another chance, from the next playback on.
void resetHardware();

} // namespace VideoPath

/// What is known some seconds after an open.
struct DecodeOutcome {
  bool broken = false; ///< already demoted
  QString version;
  QString error;
  bool failed = false;
  QString hwdec; ///< the decoder in use
  bool opened = false;
  bool software = false;
};

/// Whether a clean playback did without D3D11 although it stands first in the decoder list.
bool shouldDemoteDecoder(const DecodeOutcome& outcome);
