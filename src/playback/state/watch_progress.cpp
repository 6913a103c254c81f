/*
 * Follows the position reports of one playback, adds up the seconds really played and stores the
 * position about once a minute. Nothing is saved until a report has come that is not in doubt, nor
 * while the resume point is still out of reach. Leaving saves once more, and that save's outcome
 * decides whether the episode counts.
 */
#include "playback/state/watch_progress.h"

#include "store/store.h"

#include <algorithm>

namespace {
/// Between two reported positions. Whatever is farther was a seek.
constexpr double longestStep = 4;
} // namespace

WatchProgress::WatchProgress(const PlaybackState& state, const ResumePoint& resume,
                             std::function<void(int)> saved)
    : _state(state), _resume(resume), _saved(std::move(saved)) {}

void WatchProgress::positionChanged() {
  _hasPlayed |= !_state.inDoubt;
  const double step = _state.position - std::exchange(_lastPosition, _state.position);
  if (step > 0 && step < longestStep) _watched += step;
  // The last saved second starts at 0, so a film resumed at 1200 is saved as soon as it plays, not
  // a minute later.
  if (_state.duration < 1 || std::abs(_state.second() - _lastSavedSecond) < 60) return;
  if (saveIfStarted()) _lastSavedSecond = _state.second();
}

bool WatchProgress::saveIfStarted() {
  if (!_state.request.item || !_hasPlayed || _state.inDoubt || _state.second() <= 5) return false;
  save();
  return true;
}

bool WatchProgress::saveAtExit() {
  const bool isSaved = saveIfStarted();
  if (isSaved && _isFinished) countEpisode();
  return isSaved;
}

void WatchProgress::countEpisode() {
  if (_state.request.is(MediaKind::series) && !std::exchange(_isCounted, true))
    Store::get().screenTime().recordEpisode();
}

bool WatchProgress::isTrueEnd(int position, int duration) {
  // Four percent of the length, within bounds: 5 seconds for a clip of 60, 12 for 300, and 20 from
  // about 500 upwards.
  const int gap = std::clamp(qRound(0.04 * duration), 5, 20);
  return duration < 1 || position >= duration - gap;
}

void WatchProgress::save() {
  const PlayRequest& request = _state.request;
  if (!request.item || request.isLive() || request.noBookkeeping || _resume.fallsShort()) return;
  const MediaItem& item = *request.item;

  const WatchEntry entry{.id = item.id,
                         .kind = item.kind,
                         .title = item.datedTitle(),
                         .cover = item.cover,
                         .url = request.url,
                         .positionSeconds = _state.watchedSecond(),
                         .durationSeconds = int(_state.duration),
                         .sourceId = request.sourceId,
                         .versionId = request.versionId,
                         .versionName = request.versionName.isEmpty() ? item.raw.text("_written")
                                                                      : request.versionName};
  auto otherIds = request.ids.isEmpty() ? item.allIds() : request.ids;
  otherIds.remove(item.id);
  const auto watchedSeconds = qint64(_watched);
  // The fraction stays for the next save: of 61.7 seconds, 61 are stored and 0.7 is kept.
  _watched -= double(watchedSeconds);
  WatchHistory& history = Store::get().history();
  // Only the first save does this, and before saveProgress() writes the new position.
  if (!std::exchange(_isSaved, true)) history.keepFinished(entry, otherIds);
  history.saveProgress(entry, otherIds, watchedSeconds);
  _isFinished = entry.isFinished();
  _saved(_state.watchedSecond());
}
