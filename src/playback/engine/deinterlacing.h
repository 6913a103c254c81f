#pragma once

#include "playback/engine/engine_link.h"

/// Takes the combs out of moving pictures that were filmed in fields, as much of television still
/// is. The filter comes with the first such picture and stays for the stream, in which it lets all
/// others pass.
class Deinterlacing {
public:
  explicit Deinterlacing(EngineLink& link) : _link(link) {}

  /// Another stream begins.
  void reset();
  /// Something that the engine reports has changed.
  void follow();
  /// Each field is shown as a picture of its own, for smooth motion: twice as many as were decoded.
  bool doublesRate() const { return _way == Way::InGpu || _way == Way::ByField; }

private:
  /// `ByFrame` costs half, in the filter and in the drawing.
  enum class Way { None, InGpu, ByField, ByFrame };

  Way wanted() const;
  void apply(Way way);

  EngineLink& _link;
  Way _way = Way::None;
  bool _isNeeded = false;
};
