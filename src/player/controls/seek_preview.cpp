/*
 * Folds a run of seek presses into one target second within the film, counted from the position
 * that came with the first press.
 */
#include "player/controls/seek_preview.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

// A held key moves gently: remotes repeat far too fast to aim with.
constexpr auto repeatPace = 750ms;
constexpr int repeatSeconds = 5;
constexpr int endlessSeconds = 1 << 30;

} // namespace

bool SeekPreview::move(Press press, int position, int duration) {
  if (press.seconds == 0) return false;
  const int direction = press.seconds > 0 ? 1 : -1;
  // A dropped repeat leaves `_lastMoveAt` alone, so the pace counts from the last press that
  // moved. A change of direction passes at once.
  if (press.repeat && direction == _direction && press.at - _lastMoveAt < repeatPace) return false;

  _lastMoveAt = press.at;
  _direction = direction;
  if (!_target) _origin = position;
  // A held key with a step of 30 moves from 100 to 105, a single press to 130.
  const int delta =
      press.repeat ? std::clamp(press.seconds, -repeatSeconds, repeatSeconds) : press.seconds;
  const int end = duration > 0 ? duration : endlessSeconds;
  _target = std::clamp(_target.value_or(position) + delta, 0, end);
  return true;
}

std::optional<int> SeekPreview::takeTarget() { return std::exchange(_target, std::nullopt); }
