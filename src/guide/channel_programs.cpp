#include "guide/channel_programs.h"

#include "base/waiting.h"
#include "store/store.h"

namespace {

constexpr Millis tickPeriod = 60s;
constexpr int nowAndNext = 2;

} // namespace

ChannelPrograms::ChannelPrograms(QObject* parent) : QObject(parent) {
  connect(&ChannelGuide::get(), &ChannelGuide::changed, this, [this](const QString& channelId) {
    if (!channelId.isEmpty() && channelId != _channelId) return;
    _pending = !_channelId.isEmpty();
    _answered = false;
    arm();
  });
}

ChannelPrograms::ChannelPrograms(int count, Millis wait) : ChannelPrograms() {
  _count = count;
  _wait = int(wait.count());
}

void ChannelPrograms::setChannelId(const QString& id) {
  if (id == _channelId) return;
  _channelId = id;
  _pending = !id.isEmpty();
  _answered = false;
  arm();
  // What another row or tile has learnt is good enough until the answer comes.
  const QString source = Store::get().sources().currentId();
  show(ChannelGuide::get().remembered(source, id, nowAndNext).value_or(QList<EpgProgram>()));
}

void ChannelPrograms::setActive(bool active) {
  if (active == _active) return;
  _active = active;
  arm();
}

void ChannelPrograms::arm() {
  _request.end();
  _timer.stop();
  _retryPauses.reset();
  _emptyPauses.reset();
  if (!_active || _channelId.isEmpty()) return;
  // Later: a delegate may be given its `wait` after its channel.
  _timer.once(0ms, [this] { _timer.once(Millis(_wait), [this] { tick(); }); });
}

void ChannelPrograms::tick() {
  _timer.once(tickPeriod, [this] { tick(); });
  show(_programs);
  const bool hasRunOut = _programs.isEmpty() ||
                         (hasNow() && (now()->isPast() || (!hasNext() && _programs.size() > 1)));
  if (!_answered || hasRunOut) detach(load());
}

QCoro::Task<> ChannelPrograms::load() {
  const auto wanted = _request.next();
  const Source* source = Store::get().sources().current();
  if (!source) co_return;
  auto programs = co_await ChannelGuide::get().upcoming(*source, _channelId, _count, wanted);
  if (!wanted()) co_return;
  _pending = false;
  if (!programs || programs->isEmpty())
    _timer.once((programs ? _emptyPauses : _retryPauses).next(), [this] { tick(); });
  if (!programs) co_return show(_programs);
  // What has ended stays until there is something else.
  if (!std::exchange(_answered, true) || !programs->isEmpty()) show(*std::move(programs));
}

void ChannelPrograms::show(QList<EpgProgram> programs) {
  _programs = std::move(programs);
  _shown = NowAndNext::of(_programs);
  emit changed();
}

double ChannelPrograms::progress() const {
  const qint64 length = hasNow() ? now()->start.secsTo(now()->end) : 0; // 0 for unknown times
  if (length <= 0) return -1;
  return std::clamp(double(now()->start.secsTo(Clock::now())) / double(length), 0.0, 1.0);
}

int ChannelPrograms::minutesLeft() const {
  const auto onAir = hasNow() ? now()->progressAt(Clock::now()) : std::nullopt;
  return onAir ? onAir->minutesLeft : -1;
}
