/*
 * Loads the programme lists of the channels in view and lays them out as blocks in pixels of the
 * window. `want` names the channels, `loadMore` starts a load for those that are due, and `load`
 * stores the answer with the time of the next question and announces it. `of` places a list when
 * first asked and keeps the lane, so its pointer holds only until the window changes or the list
 * is replaced or forgotten.
 */
#include "guide/grid/guide_lanes.h"

#include "guide/channel_guide.h"
#include "store/store.h"

namespace {
// Answers that come this soon after another share one `arrived`, and so one redraw.
constexpr Millis gatheringTime = 150ms;
constexpr Millis patience = 15s;
constexpr Millis patienceOfAPress = 3s;
/// A panel tells only of the next hours or days.
constexpr Millis keptFor = 3h;

/// When the next of them ends, or the list is too old.
qint64 nextEnd(const QList<EpgProgram>& programs) {
  // At 20:00, with programmes ending at 20:30 and 22:00, this is 20:30; if none ends before 23:00,
  // it is 23:00.
  const qint64 now = Clock::nowMs();
  qint64 next = now + keptFor.count();
  for (const EpgProgram& program : programs)
    if (const qint64 end = program.end.isValid() ? program.end.toMSecsSinceEpoch() : 0; end > now)
      next = std::min(next, end);
  return next;
}

/// Where in its lane a programme comes out from under the later ones, from its own place on.
int seenFrom(GuideLanes::Lane::const_iterator block, const GuideLanes::Lane& lane) {
  // Needs a lane sorted by start. For a block from 0 to 100 under later ones from 0 to 40 and 30
  // to 60, x goes to 40, then 60. A result at or beyond `right` means that it is wholly covered.
  int x = block->left;
  for (auto later = block + 1; later != lane.end() && later->left <= x; ++later)
    x = std::max(x, later->right);
  return x;
}
} // namespace

QCoro::Task<Result<QList<EpgProgram>>> GuideLanes::ofCurrentSource(QString channelId,
                                                                   std::function<bool()> wanted) {
  const Source* source = Store::get().sources().current();
  if (!source) co_return QList<EpgProgram>();
  co_return co_await ChannelGuide::get().schedule(*source, channelId, wanted);
}

GuideLanes::Lane GuideLanes::place(const QList<EpgProgram>& programs, const GuideWindow& window) {
  Lane lane;
  for (const EpgProgram& program : programs) {
    if (!program.start.isValid() || !program.end.isValid() || program.end <= window.start ||
        program.start >= window.end)
      continue;
    const int left = window.xOf(std::max(program.start, window.start));
    const int right = window.xOf(std::min(program.end, window.end));
    if (right <= left) continue;
    lane.push_back({.program = program,
                    .time = program.timeLabel(),
                    .left = left,
                    .right = right,
                    .startMs = program.start.toMSecsSinceEpoch(),
                    .endMs = program.end.toMSecsSinceEpoch()});
  }
  // Stable, so of programmes with the same start the one listed first survives.
  std::ranges::stable_sort(lane, {}, &PlacedProgram::startMs);
  const auto repeated = std::ranges::unique(lane, {}, &PlacedProgram::startMs);
  lane.erase(repeated.begin(), repeated.end());
  // The cursor could never leave a block that nobody can see.
  for (auto block = lane.begin(); block != lane.end(); ++block)
    block->seenFrom = seenFrom(block, lane);
  std::erase_if(lane, [](const PlacedProgram& block) { return block.seenFrom >= block.right; });
  return lane;
}

void GuideLanes::setWindow(const GuideWindow& window) {
  _window = window;
  _placed.clear();
}

void GuideLanes::want(std::span<const MediaItem> channels) {
  _inView = QList(channels.begin(), channels.end());
  loadMore();
}

void GuideLanes::forget(const QString& channelId) {
  // This ends the loads of other channels too. They return without removing themselves from
  // `_inFlight`, so it is emptied here; otherwise those channels would not be asked for again.
  _loads.end();
  _inFlight.clear();
  _placed.clear();
  if (channelId.isEmpty())
    _lists.clear();
  else
    _lists.remove(channelId);
}

const GuideLanes::Lane* GuideLanes::of(const QString& channelId) const {
  const auto list = _lists.constFind(channelId);
  if (list == _lists.cend()) return nullptr;
  const auto [placed, isNew] = _placed.try_emplace(channelId);
  if (isNew) placed->second = place(list->programs, _window);
  // A list that has programmes but none in this window shows as loading, not as empty, while a new
  // one is on its way.
  const bool isOutOfDate = placed->second.empty() && !list->programs.isEmpty();
  return isOutOfDate && _inFlight.contains(channelId) ? nullptr : &placed->second;
}

QCoro::Task<bool> GuideLanes::mayReplay(MediaItem channel, EpgProgram program) {
  if (program.archive || !channel.hasArchive) co_return program.archive;
  // Only a list asked for after the programme's end can tell whether it has a replay.
  const auto isTold = [&] { return _lists[channel.id].toldAt >= program.end.toMSecsSinceEpoch(); };
  if (!isTold()) {
    const auto wanted = _loads.now();
    co_await withTimeout(load(channel), patienceOfAPress);
    if (!wanted()) co_return true; // all that was told is forgotten
  }
  // In doubt the answer is yes: a load that failed or took too long does not forbid the replay.
  co_return !isTold() ||
      std::ranges::any_of(_lists[channel.id].programs, [&](const EpgProgram& fresh) {
        return fresh.archive && fresh.start == program.start;
      });
}

bool GuideLanes::isDue(const QString& channelId) const {
  const auto list = _lists.constFind(channelId);
  return list == _lists.cend() || list->dueAt <= Clock::nowMs();
}

void GuideLanes::loadMore() {
  // A copy, as loads begin to run inside the loop and `_inView` may be replaced meanwhile.
  for (const MediaItem& channel : QList(_inView))
    if (isDue(channel.id) && !_inFlight.contains(channel.id)) detach(load(channel));
}

QCoro::Task<> GuideLanes::load(MediaItem channel) {
  const auto wanted = _loads.now();
  _inFlight << channel.id;
  bool isAsked = true;
  const qint64 askedAt = Clock::nowMs();
  const auto isInView = [&] {
    // Remembers the last reply, so that an answer skipped for a row out of view is not taken for a
    // real one.
    return isAsked = wanted() && std::ranges::count(_inView, channel.id, &MediaItem::id);
  };
  const auto programs = co_await _schedule(channel.id, isInView);
  // Must precede the removal: `_inFlight` may already hold a newer load of this channel.
  if (!wanted()) co_return;
  _inFlight.remove(channel.id);
  if (!isAsked) co_return loadMore(); // its row may be back in view by now
  List& list = _lists[channel.id];
  // What is known stays until there is something else.
  if (programs && (!programs->isEmpty() || list.programs.isEmpty())) {
    list.programs = channel.hasArchive ? EpgProgram::withReplays(*programs) : *programs;
    // The time of asking, not of arrival: a programme that ended in between may not be marked yet.
    list.toldAt = askedAt;
  }
  // A failure is retried after 15 seconds, an empty answer after growing pauses. With an archive,
  // the list is renewed when the next programme ends.
  list.dueAt = !programs             ? Clock::nowMs() + patience.count()
               : programs->isEmpty() ? Clock::nowMs() + list.emptyPauses.next().count()
               : channel.hasArchive  ? nextEnd(list.programs)
                                     : Clock::nowMs() + keptFor.count();
  _placed.erase(channel.id);
  if (!_telling.isActive()) _telling.once(gatheringTime, [this] { emit arrived(); });
}
