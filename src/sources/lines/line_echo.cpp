#include "sources/lines/line_echo.h"

#include <algorithm>

namespace {

/// Closer than this it isn't worth a refusal.
constexpr Millis precision = 200ms;
constexpr Millis shortestPause = 150ms;

} // namespace

Millis LineEcho::due() const {
  if (_isSeen) return _enough;
  const Millis open = _enough - _tooEarly;
  const bool isExplored = _hasServed || _tooEarly > 0ms;
  return isExplored && open > precision ? _tooEarly + open * 2 / 3 : _enough;
}

void LineEcho::noteRefused(Millis age) {
  _tooEarly = age;
  _enough = std::max(_enough, age + std::max(shortestPause, age / 4));
  _doubt = 1;
}

void LineEcho::noteSeenRefusal(Millis age) {
  noteRefused(age);
  _isSeen = true;
  _enough = std::clamp(std::max(_enough, 2 * age), 2 * usual, longest);
}

/// Providers are moody, and a refusal may have had another reason: what was too early once is
/// doubted a little more with every stream that comes at the first try.
void LineEcho::noteServed(Millis age) {
  if (age > _enough + precision) return; // nobody was waiting for it
  _hasServed = true;
  _enough = std::min(_enough, age);
  _tooEarly = std::min(_tooEarly, age);
  _tooEarly -= _tooEarly * _doubt / 128;
  _doubt = std::min(2 * _doubt, 32);
}
