/*
 * Keeps reminders in memory by notice id and hands them to the system's desk when they are due.
 * One timer serves them all: showWhatIsDue starts or drops what is due, erases it, and sets the
 * timer for the next look. Finished recordings skip the schedule and go straight to show.
 */
#include "notices/notices.h"

#include "base/app_log.h"
#include "ui/texts/i18n.h"

namespace {

constexpr Millis warningTime = 10min;

// The mask drops the sign bit, so the id is never negative.
int noticeIdOf(const QString& title) { return int(qHash(title) & 0x7FFF'FFFF); }

} // namespace

Notices& Notices::get() {
  // The object is never deleted, so it stays usable while the program's other statics are
  // destroyed.
  static auto& one = *new Notices;
  return one;
}

QCoro::Task<bool> Notices::show(Notice notice) {
  const bool isShown = co_await _desk->show(notice);
  if (!isShown) AppLog::add("notice", "notify failed: the system didn't take it");
  co_return isShown;
}

QCoro::Task<bool> Notices::scheduleProgramReminder(QString title, QString channel, QDateTime start,
                                                   std::optional<int> id, Condition mayShow) {
  const Notice notice{.id = id.value_or(noticeIdOf(title)),
                      .title = I18n::l("Ça commence bientôt 📺", "Starting soon 📺"),
                      .body =
                          I18n::l("%1 — %2h%3 sur %4", "%1 — %2:%3 on %4")
                              .arg(title, start.toString(u"H"), start.toString(u"mm"), channel)};
  const QDateTime moment = start.addMSecs(-warningTime.count());
  // A start at 9:05 gives 8:55. If it is already 8:57, the notice comes five seconds from now.
  _scheduled[notice.id] = {notice, moment < Clock::now() ? Clock::now().addSecs(5) : moment,
                           std::move(mayShow)};
  // The timer may be set for up to a minute ahead, and the new reminder may be due sooner.
  showWhatIsDue();

  const bool isOpen = co_await _desk->isOpen();
  if (!isOpen) _scheduled.erase(notice.id);
  co_return isOpen;
}

void Notices::cancelReminder(int id) {
  _scheduled.erase(id);
  _desk->withdraw(id);
}

void Notices::notifyRecordingDone(const QString& title) {
  detach(show({.id = noticeIdOf(title),
               .title = I18n::l("Enregistrement terminé ⏺", "Recording finished ⏺"),
               .body = I18n::l("%1 · dans Téléchargements", "%1 · in Downloads").arg(title)}));
}

// Takes a copy, because the entry is erased while this still waits for the condition.
QCoro::Task<> Notices::showIfWanted(Scheduled due) {
  if (!due.mayShow || co_await due.mayShow()) co_await show(due.notice);
}

/// Looks at the date at least once a minute: timers stand still while the computer sleeps. What was
/// slept through is dropped.
void Notices::showWhatIsDue() {
  Millis next = 1min;
  for (auto one = _scheduled.begin(); one != _scheduled.end();) {
    const Millis left(Clock::now().msecsTo(one->second.moment));
    if (left > 0ms) {
      next = std::min(next, left);
      ++one;
      continue;
    }
    // For a moment of 8:55, waking at 8:56 is one minute late and still shows it; waking at 9:05
    // or after drops it.
    if (-left < warningTime) detach(showIfWanted(one->second));
    one = _scheduled.erase(one);
  }
  if (!_scheduled.empty()) _timer.once(next, [this] { showWhatIsDue(); });
}
