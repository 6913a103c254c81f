/*
 * Looks for a due reminder at a fixed interval, takes the earliest off the list, asks whether to
 * watch, and on a yes finds the stream and opens the player. `check` runs the whole course, and
 * `_busy` keeps a second one from starting while a question stands. Because each wait may be long,
 * `wanted` is asked again after it, before anything is shown or played.
 */
#include "guide/reminders/reminder_watcher.h"

#include "cards/open_title.h"
#include "diagnostics/telemetry.h"
#include "playback/open_player.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

#include "ui/texts/format.h"
#include <QScopeGuard>

namespace {

constexpr Millis checkEvery = 30s;
constexpr Millis providerTimeout = 15s;

// Profiles exist but none is chosen, so it isn't known yet who is watching.
bool profilePickerIsUp() {
  const ProfileList& profiles = Store::get().profiles();
  return !profiles.current() && !profiles.all().isEmpty();
}

bool screenTimeIsOver() { return Store::get().screenTime().block() != ScreenTime::Block::None; }

QString shownName(const ProgramReminder& reminder) {
  Store& store = Store::get();
  return reminder.src == store.sources().currentId() ? store.arrangements().channelName(reminder.ch)
                                                     : reminder.ch.name;
}

QCoro::Task<bool> askToWatch(const ProgramReminder& reminder) {
  return confirm({.title = I18n::l("🔔 C'est l'heure", "🔔 Starting now"),
                  .text = u"%1\n%2 · %3"_qs.arg(reminder.title, shownName(reminder),
                                                Format::clock(reminder.start)),
                  .yes = I18n::l("Regarder", "Watch"),
                  .no = I18n::l("Plus tard", "Later")});
}

QCoro::Task<> watch(ProgramReminder reminder, std::function<bool()> wanted) {
  const SourceList& sources = Store::get().sources();
  std::optional<PlayRequest> request;
  if (const Source* found = sources.byId(reminder.src)) {
    // A copy, since the list of sources may change while the request is awaited and `found` would
    // then point nowhere.
    const Source source = *found;
    reminder.ch.cover = CredentialMarks(source).fill(reminder.ch.cover);
    request = co_await withTimeout(playRequestFor(source, reminder.ch), providerTimeout);
  }
  if (!wanted()) co_return;
  if (!request || !request->hasStream()) {
    showToast(
        I18n::l("Chaîne indisponible pour le moment.", "This channel is unavailable right now."));
    co_return;
  }
  Pages::get().closeAbove();
  if (!switchToSource(reminder.src)) co_return;
  request->title = shownName(reminder);
  request->zapsFavorites = true;
  // Not awaited: the next reminder must be able to ring while this channel plays.
  detach(openPlayer(*request));
}

} // namespace

ReminderWatcher::ReminderWatcher() {
  _timer.every(checkEvery, [this] { detach(check()); });
}

QCoro::Task<> ReminderWatcher::check() {
  // Nothing has been removed yet, so a reminder that has to wait here is offered at a later check,
  // if it is still due by then.
  if (_busy || profilePickerIsUp()) co_return;
  const auto due = ProgramReminders::instance().due(Clock::now());
  if (due.isEmpty()) co_return;
  const ProgramReminder reminder = due.first();
  // Removed before the question, so that it can't ring twice. It doesn't come back if the viewer
  // may not see it, declines, or finds the channel unavailable.
  ProgramReminders::instance().remove(reminder.id());

  const auto alive = _life.now();
  _busy = true;
  // Frees the watcher on every way out, the early returns included. The watcher itself may be gone
  // by then, and `_busy` with it, hence the test.
  const auto done = qScopeGuard([&] {
    if (alive()) _busy = false;
  });
  // The question may stand for long: bedtime may come, or somebody else take the remote control.
  const auto wanted = [alive, viewer = Store::get().profiles().currentId()] {
    return alive() && viewer == Store::get().profiles().currentId() && !screenTimeIsOver();
  };
  if (!co_await mayBeOffered(reminder) || !wanted()) co_return;
  const bool accepted = co_await askToWatch(reminder);
  Telemetry::event("reminder_offer", {{"watch", accepted}});
  if (accepted && wanted()) co_await watch(reminder, wanted);
}
