#include "playback/recovery/line_contest.h"

namespace {

constexpr int mostTakenUp = 2;
constexpr Millis soonAfter = 20s;
/// The first cut may be a mere hiccup, which nobody needs to notice.
constexpr Millis restAfterSecond = 2s;

} // namespace

std::optional<Millis> LineContest::takeUp() {
  const Millis now = Clock::steady();
  const auto before = std::exchange(_cutAt, now);
  if (!before || now - *before >= soonAfter) _takenUp = 0;
  _isLost = _isLost || _takenUp == mostTakenUp;
  if (_isLost) return std::nullopt;
  return ++_takenUp == 1 ? 0ms : restAfterSecond;
}
