/*
 * Builds the menu for a programme that is still to come, with one row for its reminder and one for
 * its recording. What the rows say is settled when the sheet opens, from the reminders and
 * recordings of that moment; their actions run only on a choice.
 */
#include "guide/grid/program_sheet.h"

#include "downloads/rec_scheduler.h"
#include "guide/reminders/program_reminders.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"

namespace {

SheetRow reminderRow(bool isSet) {
  if (isSet)
    return {.icon = "notifications_off",
            .text = I18n::l("Retirer le rappel", "Remove the reminder")};
  return {.icon = "notifications_active",
          .text = I18n::l("Me le rappeler", "Remind me"),
          .subtitle =
              I18n::l("Notification 10 min avant, puis la chaîne proposée au début",
                      "A notification 10 min before, then the channel offered at the start")};
}

MenuRow recordingRow(const MediaItem& channel, const EpgProgram& program) {
  // Kept with the row, so that a recording is planned or cancelled for the source that was current
  // when the sheet opened.
  const QString sourceId = Store::get().sources().currentId();
  // Asked twice: now, to choose between the two rows, and again when the user cancels, so that the
  // action works on the plan as it stands then.
  const auto plan = [=] {
    return RecScheduler::instance().planned(sourceId, channel.id, program.start);
  };
  if (plan())
    return {
        {.icon = "cancel",
         .text = I18n::l("Annuler l'enregistrement programmé", "Cancel the scheduled recording")},
        [plan] {
          RecScheduler::instance().cancel(plan());
          showToast(I18n::l("Enregistrement annulé.", "Recording cancelled."));
        }};
  return {{.icon = "fiber_manual_record-fill",
           .text = I18n::l("Enregistrer ce programme", "Record this program"),
           .subtitle = I18n::l("Démarre/s'arrête tout seul — Tavlo doit rester ouvert.",
                               "Starts/stops by itself — Tavlo must stay open.")},
          [=] {
            RecScheduler::instance().arm(sourceId, channel, program);
            showToast(I18n::l("Enregistrement programmé ⏺ (si Tavlo reste ouvert)",
                              "Recording scheduled ⏺ (while Tavlo stays open)"));
          }};
}

} // namespace

QCoro::Task<> futureProgramSheet(MediaItem channel, EpgProgram program,
                                 std::function<bool()> wanted) {
  // The actions hold copies of the channel and the programme. This function only hands on the
  // menu's task, so its own parameters are gone before the user chooses.
  return openMenu({.title = program.timeLabel() + u" · "_qs + program.title,
                   .subtitle = Store::get().arrangements().channelName(channel),
                   .rows = {{reminderRow(hasProgramReminder(channel, program)),
                             [=] { return toggleProgramReminder(channel, program); }},
                            recordingRow(channel, program)}},
                  wanted);
}
