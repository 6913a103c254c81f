#include "guide/grid/guide_lanes.h"

#include "guide/channel_guide.h"
#include "store/store.h"

namespace {
constexpr size_t mostBlocks = 40;
constexpr Millis gatheringTime = 150ms;
} // namespace

QCoro::Task<QList<EpgProgram>> GuideLanes::ofCurrentSource(QString channelId,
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
    lane.push_back({program, program.timeLabel(), left, right, program.start.toMSecsSinceEpoch(),
                    program.end.toMSecsSinceEpoch()});
    if (lane.size() == mostBlocks) break;
  }
  // Providers repeat programmes, and the cursor could never leave a block that has a twin.
  std::ranges::stable_sort(lane, {}, &PlacedProgram::left);
  const auto twins = std::ranges::unique(lane, {}, &PlacedProgram::left);
  lane.erase(twins.begin(), twins.end());
  return lane;
}

void GuideLanes::setWindow(const GuideWindow& window) {
  _window = window;
  _placed.clear();
}

void GuideLanes::want(std::span<const MediaItem> channels) {
  _inView.clear();
  for (const MediaItem& channel : channels) _inView << channel.id;
  loadMore();
}

void GuideLanes::forget(const QString& channelId) {
  _loads.end();
  _inFlight.clear();
  _placed.clear();
  if (channelId.isEmpty())
    _lists.clear();
  else
    _lists.remove(channelId);
}

const GuideLanes::Lane* GuideLanes::of(const QString& channelId) const {
  if (const auto placed = _placed.find(channelId); placed != _placed.end()) return &placed->second;
  const auto list = _lists.constFind(channelId);
  return list == _lists.cend() ? nullptr : &(_placed[channelId] = place(*list, _window));
}

void GuideLanes::loadMore() {
  for (const QString& id : QStringList(_inView))
    if (!_lists.contains(id) && !_inFlight.contains(id)) detach(load(id));
}

QCoro::Task<> GuideLanes::load(QString channelId) {
  const auto wanted = _loads.now();
  _inFlight << channelId;
  bool isAsked = true;
  const auto isInView = [&] { return isAsked = wanted() && _inView.contains(channelId); };
  const QList<EpgProgram> programs = co_await _schedule(channelId, isInView);
  if (!wanted()) co_return;
  _inFlight.remove(channelId);
  if (!isAsked) co_return loadMore(); // its row may be back in view by now
  _lists.insert(channelId, programs);
  if (!_telling.isActive()) _telling.once(gatheringTime, [this] { emit arrived(); });
}
