#include "guide/channel_guide.h"

#include "catalog/catalog.h"
#include "guide/search/epg_search.h"
#include "guide/xmltv/xmltv_guide.h"
#include "store/store.h"
#include "ui/theme/perf.h"

namespace {

constexpr Millis rememberedFor = 5min;
constexpr int mostRemembered = 600;

bool hasEnded(const EpgProgram& program) {
  return program.end.isValid() && program.end.toMSecsSinceEpoch() <= Clock::nowMs();
}

int shiftOf(const QString& channelId) { return Store::get().channels().epgShiftMinutes(channelId); }

QCoro::Task<QList<EpgProgram>> nextFew(Source source, QString channelId, int count) {
  auto programs = co_await Catalog(source).epg(channelId, count);
  EpgSearch::record(source.id, channelId, programs);
  if (!programs.isEmpty()) co_return programs;
  co_return co_await XmltvGuide::instance().programsFor(source.id, channelId, count);
}

QCoro::Task<QList<EpgProgram>> wholeSchedule(Source source, QString channelId) {
  auto programs = co_await Catalog(source).archiveEpg(channelId);
  if (!programs.isEmpty()) co_return programs;
  co_return co_await XmltvGuide::instance().allFor(source.id, channelId);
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

ChannelGuide::ChannelGuide()
    : _remembered(mostRemembered,
                  [](const Remembered& known) {
                    return known.programs.isEmpty() ? Keep::never : rememberedFor;
                  }),
      _requests({.places = [] { return Perf::reduced() ? 2 : 6; }}) {
  connect(&XmltvGuide::instance(), &XmltvGuide::changed, this, &ChannelGuide::forgetAll);
}

QCoro::Task<ChannelGuide::Remembered> ChannelGuide::ask(Source source, QString channelId,
                                                        int count) {
  const int shift = shiftOf(channelId);
  QList<EpgProgram> programs;
  if (shift != 0) { // what is on now is then not among the provider's next few
    programs = EpgProgram::shiftAll(co_await wholeSchedule(source, channelId), shift);
    programs.removeIf(hasEnded);
    std::ranges::stable_sort(programs, {}, &EpgProgram::start);
  }
  if (programs.isEmpty())
    programs = EpgProgram::shiftAll(co_await nextFew(source, channelId, count), shift);
  co_return Remembered{programs.mid(0, count), count, shift};
}

QCoro::Task<QList<EpgProgram>> ChannelGuide::upcoming(Source source, QString channelId, int count,
                                                      Wanted wanted) {
  if (auto known = remembered(source.id, channelId, count)) co_return *known;
  const auto place = co_await _requests.enter(std::move(wanted));
  if (auto known = remembered(source.id, channelId, count)) co_return *known;
  if (!place) co_return QList<EpgProgram>();

  Remembered answer;
  // The request that it joins may be for fewer, or older than the shift.
  while (answer.count < count || answer.shift != shiftOf(channelId))
    answer = co_await _remembered.refresh({source.id, channelId},
                                          [&] { return ask(source, channelId, count); });
  co_return answer.programs.mid(0, count);
}

std::optional<QList<EpgProgram>>
ChannelGuide::remembered(const QString& sourceId, const QString& channelId, int count) const {
  const Remembered* known = _remembered.find({sourceId, channelId});
  if (!known || known->count < count || known->shift != shiftOf(channelId) ||
      hasEnded(known->programs.first()))
    return std::nullopt;
  return known->programs.mid(0, count);
}

QCoro::Task<QList<EpgProgram>> ChannelGuide::schedule(Source source, QString channelId,
                                                      Wanted wanted) {
  const auto place = co_await _requests.enter(std::move(wanted));
  if (!place) co_return QList<EpgProgram>();
  co_return shifted(channelId, co_await wholeSchedule(source, channelId));
}

QList<EpgProgram> ChannelGuide::shifted(const QString& channelId, QList<EpgProgram> programs) {
  return EpgProgram::shiftAll(std::move(programs), shiftOf(channelId));
}

void ChannelGuide::setShift(const QString& channelId, int minutes) {
  Store::get().channels().setEpgShiftMinutes(channelId, minutes);
  emit changed(channelId);
}

void ChannelGuide::forgetAll() {
  _remembered.clear();
  emit changed({});
}
