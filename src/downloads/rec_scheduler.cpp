/*
 * Holds a list of planned recordings and, from a single timer, begins each in the download queue
 * when its start has come and stops it at its end. Adding a plan runs the same step at once: first
 * what has ended, then what begins, then the timer is set for the next moment. A plan and its
 * record in the queue are tied by recordKey, which is empty until the recording has begun. When
 * the queue changes, plans whose record is gone or over are dropped.
 */
#include "downloads/rec_scheduler.h"

#include "diagnostics/telemetry.h"
#include "downloads/downloads.h"
#include "media/quality.h"
#include "notices/notices.h"
#include "store/store.h"

namespace {

/// Timers stand still while the computer sleeps, and the date may be set: plans go by the date.
constexpr Millis longestNap = 30s;

// Called as the recording begins, so the time in the name of one without a title is the real
// beginning.
QString recordingTitle(const PlannedRec& plan) {
  const QString channel = Quality::cleanTitle(plan.channel.name);
  return plan.title.isEmpty()
             ? u"⏺ %1 · %2"_qs.arg(channel, Clock::now().toString(u"d-M H'h'mm"_qs))
             : u"⏺ %1 · %2"_qs.arg(plan.title, channel);
}

// 45 gives "45min", 120 gives "2h" and 90 gives "1h30"; 0 gives an empty text for no limit.
QString limitText(int minutes) {
  if (minutes <= 0) return {};
  if (minutes < 60) return u"%1min"_qs.arg(minutes);
  return u"%1h%2"_qs.arg(minutes / 60)
      .arg(minutes % 60 ? QString::number(minutes % 60) : QString());
}

/// Its provider may give it a new id until then.
MediaItem toKeep(const QString& sourceId, const MediaItem& channel) {
  Store::get().titleIds().noteName(sourceId, channel);
  return Store::get().titleIds().toKeep(sourceId, channel);
}

} // namespace

MediaItem PlannedRec::channelToday() const {
  return Store::get().titleIds().today(sourceId, channel);
}

RecScheduler& RecScheduler::instance() {
  static auto* const scheduler = new RecScheduler;
  return *scheduler;
}

RecScheduler::RecScheduler() {
  // Queued, because the queue may report a change while doWhatIsDue is still going through _plans;
  // a direct call could then remove plans under its feet.
  connect(&Downloads::get(), &Downloads::changed, this, &RecScheduler::forgetWhatIsOver,
          Qt::QueuedConnection);
}

void RecScheduler::arm(const QString& sourceId, const MediaItem& channel,
                       const EpgProgram& program) {
  const QDateTime now = Clock::now();
  const QDateTime start = program.start.isValid() ? program.start : now;
  // Without an end in the guide, two hours are counted from the start.
  const QDateTime end = program.end.isValid() ? program.end : start.addSecs(7200);
  // An end that has passed is replaced by half an hour from now: a programme until 21:00 that is
  // asked for at 21:10 is recorded until 21:40. Otherwise doWhatIsDue would finish the plan at
  // once.
  _plans.push_back({.sourceId = sourceId,
                    .channel = toKeep(sourceId, channel),
                    .title = program.title,
                    .start = start,
                    .end = end > now ? end : now.addSecs(1800),
                    .askedBy = Store::get().parental().ageGroup()});
  doWhatIsDue();
  emit changed();
}

void RecScheduler::recordNow(const QString& sourceId, const MediaItem& channel, int minutes) {
  const QDateTime now = Clock::now();
  _plans.push_back({.sourceId = sourceId,
                    .channel = toKeep(sourceId, channel),
                    .start = now,
                    .end = minutes > 0 ? now.addSecs(60 * minutes) : QDateTime(),
                    .limit = limitText(minutes),
                    .askedBy = Store::get().parental().ageGroup()});
  // The start is now, so this call begins the recording and emits changed by itself.
  doWhatIsDue();
}

const PlannedRec* RecScheduler::planned(const QString& sourceId, const QString& channelId,
                                        const QDateTime& start) const {
  for (const PlannedRec& plan : _plans)
    if (plan.sourceId == sourceId && plan.channelToday().id == channelId && !plan.title.isEmpty() &&
        start.isValid() && std::abs(plan.start.secsTo(start)) < 120)
      return &plan;
  return nullptr;
}

const PlannedRec* RecScheduler::running(const QString& sourceId, const QString& channelId) const {
  for (const PlannedRec& plan : _plans) {
    if (plan.sourceId != sourceId || plan.channelToday().id != channelId) continue;
    if (const Download* record = Downloads::get().find(plan.recordKey);
        record && record->isUnderWay())
      return &plan;
  }
  return nullptr;
}

void RecScheduler::cancel(const PlannedRec* plan) {
  // A plan is known by its address, which a std::list keeps while others come and go. The record
  // in the queue is left alone.
  if (_plans.remove_if([plan](const PlannedRec& each) { return &each == plan; })) emit changed();
}

void RecScheduler::doWhatIsDue() {
  const QDateTime now = Clock::now();
  // Ends first: the programme that follows may need the line.
  bool hasChanged = 0 < _plans.remove_if([&](const PlannedRec& plan) {
    const bool isOver = plan.end.isValid() && plan.end <= now;
    if (isOver) finish(plan);
    return isOver;
  });
  Millis nap = longestNap;
  for (PlannedRec& plan : _plans) {
    if (plan.recordKey.isEmpty() && plan.start <= now) {
      begin(plan);
      hasChanged = true;
    }
    // A plan that has not begun waits for its start, one that runs for its end. An end in 12
    // seconds gives a nap of 12 seconds, a start in ten minutes one of 30 seconds, and an invalid
    // end leaves the nap as it is.
    const QDateTime next = plan.recordKey.isEmpty() ? plan.start : plan.end;
    if (next.isValid()) nap = std::min(nap, Millis(now.msecsTo(next)));
  }
  // Without plans the timer is not set again; the next plan that is added sets it.
  if (!_plans.empty()) _timer.once(nap, [this] { doWhatIsDue(); });
  if (hasChanged) emit changed();
}

void RecScheduler::begin(PlannedRec& plan) {
  const MediaItem channel = plan.channelToday();
  // The time in the id gives a later recording of the same channel a record of its own.
  const MediaItem item{
      .id = u"rec_%1_%2"_qs.arg(TitleIds::plainId(channel.id), QString::number(Clock::nowMs())),
      .name = recordingTitle(plan),
      .cover = plan.channel.cover,
      .ext = u"ts"_qs};
  Telemetry::event(u"rec_start"_qs);
  Downloads::get().start(
      {.item = item, .sourceId = plan.sourceId, .stream = channel, .askedBy = plan.askedBy});
  plan.recordKey = Downloads::get().forId(item.id, plan.sourceId)->key();
}

/// One that the computer has slept through leaves a record too, which says that it has failed.
void RecScheduler::finish(PlannedRec plan) {
  if (plan.recordKey.isEmpty()) begin(plan);
  Downloads& queue = Downloads::get();
  // When nothing was kept, there is neither a notice nor the finished signal.
  if (!queue.stopKeep(plan.recordKey)) return;
  const QString title = plan.title.isEmpty() ? queue.find(plan.recordKey)->title : plan.title;
  Notices::get().notifyRecordingDone(announcedTitle(title, plan.askedBy));
  emit finished(plan.sourceId, plan.channelToday().id);
}

/// What was stopped or removed by hand. One that has failed may be tried again, and keeps its end.
void RecScheduler::forgetWhatIsOver() {
  const auto isOver = [](const PlannedRec& plan) {
    const Download* record = Downloads::get().find(plan.recordKey);
    // A plan that has not begun has no record yet, and must not be taken for one whose record was
    // removed.
    return !plan.recordKey.isEmpty() && (!record || record->isOver);
  };
  if (_plans.remove_if(isOver)) emit changed();
}
