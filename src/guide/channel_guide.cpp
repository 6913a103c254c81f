#include "guide/channel_guide.h"

#include "catalog/catalog.h"
#include "guide/xmltv/xmltv_guide.h"
#include "store/store.h"
#include "ui/theme/perf.h"

#include <QScopeGuard>

namespace {

constexpr Millis rememberedFor = 5min;
constexpr int mostRemembered = 600;

bool hasEnded(const EpgProgram& program) {
  return program.end.isValid() && program.end.toMSecsSinceEpoch() <= Clock::nowMs();
}

} // namespace

NowAndNext NowAndNext::of(const QList<EpgProgram>& programs) {
  QList<EpgProgram> left = programs;
  left.removeIf(hasEnded);
  if (left.isEmpty()) left = programs;
  const auto at = [&](int place) {
    return place < left.size() ? std::optional(left.at(place)) : std::nullopt;
  };
  return {at(0), at(1)};
}

ChannelGuide& ChannelGuide::get() {
  static auto& guide = *new ChannelGuide;
  return guide;
}

ChannelGuide::ChannelGuide() : _remembered(mostRemembered) {
  connect(&XmltvGuide::instance(), &XmltvGuide::changed, this, &ChannelGuide::forgetAll);
}

int ChannelGuide::mostRequests() { return Perf::reduced() ? 2 : 6; }

QCoro::Task<QList<EpgProgram>> ChannelGuide::upcoming(Source source, QString channelId, int count,
                                                      Wanted wanted) {
  if (auto known = remembered(source.id, channelId, count)) co_return *known;
  co_await takePlace();
  const auto leaving = qScopeGuard([this] { leavePlace(); });
  if (auto known = remembered(source.id, channelId, count)) co_return *known;
  if (wanted && !wanted()) co_return QList<EpgProgram>();

  const auto stillTrue = _guideFiles.now();
  auto programs = co_await Catalog(source).epg(channelId, count);
  if (programs.isEmpty())
    programs = co_await XmltvGuide::instance().programsFor(source.id, channelId, count);
  if (stillTrue() && !programs.isEmpty())
    _remembered.insert({source.id, channelId}, new Remembered{programs, count, Clock::steady()});
  co_return shifted(channelId, programs);
}

std::optional<QList<EpgProgram>>
ChannelGuide::remembered(const QString& sourceId, const QString& channelId, int count) const {
  const Remembered* known = _remembered.object({sourceId, channelId});
  if (!known || known->count < count || Clock::steady() - known->at >= rememberedFor ||
      hasEnded(known->programs.first()))
    return std::nullopt;
  return shifted(channelId, known->programs.mid(0, count));
}

QCoro::Task<QList<EpgProgram>> ChannelGuide::schedule(Source source, QString channelId,
                                                      Wanted wanted) {
  co_await takePlace();
  const auto leaving = qScopeGuard([this] { leavePlace(); });
  if (wanted && !wanted()) co_return QList<EpgProgram>();
  auto programs = co_await Catalog(source).archiveEpg(channelId);
  if (programs.isEmpty()) programs = co_await XmltvGuide::instance().allFor(source.id, channelId);
  co_return shifted(channelId, programs);
}

QList<EpgProgram> ChannelGuide::shifted(const QString& channelId, QList<EpgProgram> programs) {
  return EpgProgram::shiftAll(std::move(programs),
                              Store::get().channels().epgShiftMinutes(channelId));
}

void ChannelGuide::setShift(const QString& channelId, int minutes) {
  Store::get().channels().setEpgShiftMinutes(channelId, minutes);
  emit changed(channelId);
}

void ChannelGuide::forgetAll() {
  _guideFiles.end();
  _remembered.clear();
  emit changed({});
}

Pending<> ChannelGuide::takePlace() {
  const Pending<> place;
  if (_underWay < mostRequests()) {
    ++_underWay;
    place.resolve();
  } else {
    _waiting.push_back(place);
  }
  return place;
}

void ChannelGuide::leavePlace() {
  for (--_underWay; !_waiting.empty() && _underWay < mostRequests(); ++_underWay) {
    _waiting.front().resolve();
    _waiting.pop_front();
  }
}
