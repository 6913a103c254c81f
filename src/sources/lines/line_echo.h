#pragma once

#include "base/clock.h"

/// How long a provider goes on counting a stream that was closed. It never says; the tries that it
/// refuses and serves narrow it down. An age is the time from the close to the next request.
class LineEcho {
public:
  /// What most need.
  static constexpr Millis usual = 1100ms;
  /// An older stream is no reason for a refusal any more.
  static constexpr Millis longest = 4s;

  /// The age at which the next try is worth it. A refused one moves it on by a fair pause.
  Millis due() const;
  /// The age at which it has most likely been forgotten.
  Millis enough() const { return _enough; }
  /// For those who have but one try.
  Millis safe() const { return _hasServed ? _enough : longest; }

  void noteRefused(Millis age);
  /// The viewer had to watch that refusal. From then on nothing is tried that may cost another.
  void noteSeenRefusal(Millis age);
  bool wasSeen() const { return _isSeen; }
  void noteServed(Millis age);

private:
  Millis _tooEarly{};
  Millis _enough = usual;
  int _doubt = 1;
  bool _isSeen = false;
  bool _hasServed = false;
};
