#include "guide/channel_guide.h"

#include "catalog/catalog.h"
#include "catalog/kept_ids.h"
#include "guide/search/epg_search.h"
#include "guide/xmltv/xmltv_guide.h"
#include "store/store.h"
#include "ui/theme/perf.h"

namespace {

using Programs = ChannelGuide::Programs;

constexpr Millis rememberedFor = 5min;
constexpr int mostRemembered = 600;

bool hasEnded(const EpgProgram& program) {
  return program.end.isValid() && program.end.toMSecsSinceEpoch() <= Clock::nowMs();
}

int shiftOf(const QString& channelId) { return Store::get().channels().epgShiftMinutes(channelId); }

bool isEmpty(const Programs& programs) { return !programs || programs->isEmpty(); }

QCoro::Task<Programs> nextFew(Source source, QString channelId, int count) {
  Programs programs = co_await Catalog(source).epg(channelId, count);
  if (programs) EpgSearch::record(source.id, channelId, *programs);
  if (!isEmpty(programs)) co_return programs;
  const auto filed = co_await XmltvGuide::instance().programsFor(source.id, channelId, count);
  co_return filed.isEmpty() ? programs : filed;
}

QCoro::Task<Programs> wholeSchedule(Source source, QString channelId) {
  Programs programs = co_await Catalog(source).archiveEpg(channelId);
  if (!isEmpty(programs)) co_return programs;
  const auto filed = co_await XmltvGuide::instance().allFor(source.id, channelId);
  co_return filed.isEmpty() ? programs : filed;
}

Programs shiftedBy(int minutes, Programs programs) {
  if (programs) programs = EpgProgram::shiftAll(*std::move(programs), minutes);
  return programs;
}

} // namespace

NowAndNext NowAndNext::of(const QList<EpgProgram>& programs, const QDateTime& time) {
  const auto isLeft = [&](auto& program) { return !program.end.isValid() || program.end > time; };
  if (std::ranges::none_of(programs, isLeft))
    return {.now = programs.isEmpty() ? std::nullopt : std::optional(programs.first()),
            .next = programs.size() < 2 ? std::nullopt : std::optional(programs[1])};
  const auto next = std::ranges::find_if(
      programs, [&](const EpgProgram& program) { return program.start > time; });
  return {.now = EpgProgram::runningAt(programs, time),
          .next = next == programs.end() ? std::nullopt : std::optional(*next)};
}

ChannelGuide& ChannelGuide::get() {
  static auto& guide = *new ChannelGuide;
  return guide;
}

ChannelGuide::ChannelGuide()
    : _remembered(mostRemembered,
                  [](const Remembered& known) {
                    return isEmpty(known.programs) ? Keep::never : rememberedFor;
                  }),
      _requests({.places = [] { return Perf::reduced() ? 2 : 6; }}) {
  connect(&XmltvGuide::instance(), &XmltvGuide::changed, this, &ChannelGuide::forgetAll);
  connect(&NewIds::get(), &NewIds::came, this, [this](const QString& id, MediaKind kind) {
    if (kind != MediaKind::live) return;
    EpgSearch::forget(id);
    forgetAll();
  });
}

QCoro::Task<ChannelGuide::Remembered> ChannelGuide::ask(Source source, QString channelId,
                                                        int count) {
  const int shift = shiftOf(channelId);
  QList<EpgProgram> left;
  if (shift != 0) { // what is on now is then not among the provider's next few
    left = shiftedBy(shift, co_await wholeSchedule(source, channelId)).valueOr({});
    left.removeIf(hasEnded);
    std::ranges::stable_sort(left, {}, &EpgProgram::start);
    EpgSearch::record(source.id, channelId, EpgProgram::shiftAll(left.mid(0, count), -shift));
  }
  Programs programs = left;
  if (left.isEmpty()) programs = shiftedBy(shift, co_await nextFew(source, channelId, count));
  if (programs) programs = programs->mid(0, count);
  co_return Remembered{programs, count, shift};
}

QCoro::Task<Programs> ChannelGuide::upcoming(Source source, QString channelId, int count,
                                             Wanted wanted) {
  if (auto known = remembered(source.id, channelId, count)) co_return *known;
  const auto place = co_await _requests.enter(std::move(wanted));
  if (auto known = remembered(source.id, channelId, count)) co_return *known;
  if (!place) co_return Failure(Failure::Cancelled);

  Remembered answer;
  // The request that it joins may be for fewer, or older than the shift.
  while (answer.count < count || answer.shift != shiftOf(channelId))
    answer = co_await _remembered.refresh({source.id, channelId},
                                          [&] { return ask(source, channelId, count); });
  if (answer.programs) co_return answer.programs->mid(0, count);
  co_return answer.programs;
}

std::optional<QList<EpgProgram>>
ChannelGuide::remembered(const QString& sourceId, const QString& channelId, int count) const {
  const Remembered* known = _remembered.find({sourceId, channelId});
  if (!known || known->count < count || known->shift != shiftOf(channelId) ||
      hasEnded(known->programs->first()))
    return std::nullopt;
  return known->programs->mid(0, count);
}

QCoro::Task<Programs> ChannelGuide::schedule(Source source, QString channelId, Wanted wanted) {
  const auto place = co_await _requests.enter(std::move(wanted));
  if (!place) co_return Failure(Failure::Cancelled);
  co_return shiftedBy(shiftOf(channelId), co_await wholeSchedule(source, channelId));
}

QList<EpgProgram> ChannelGuide::shifted(const QString& channelId, QList<EpgProgram> programs) {
  return EpgProgram::shiftAll(std::move(programs), shiftOf(channelId));
}

void ChannelGuide::setShift(const MediaItem& channel, int minutes) {
  Store::get().channels().setEpgShiftMinutes(channel, minutes);
  emit changed(channel.id);
}

void ChannelGuide::forgetAll() {
  _remembered.clear();
  emit changed({});
}
