#include "playback/recovery/line_contest.h"

namespace {

constexpr int mostTakenUp = 2;
constexpr Millis soonAfter = 20s;
/// The first cut may be a mere hiccup, which nobody needs to notice.
constexpr Millis restAfterSecondCut = 2s;

} // namespace

bool LineContest::isOn() const { return _cutAt && Clock::steady() - *_cutAt < soonAfter; }

std::optional<Millis> LineContest::takeUp() {
  if (!isOn()) _takenUp = 0;
  _cutAt = Clock::steady();
  _isLost = _isLost || _takenUp == mostTakenUp;
  if (_isLost) return std::nullopt;
  return ++_takenUp == 1 ? 0ms : restAfterSecondCut;
}
