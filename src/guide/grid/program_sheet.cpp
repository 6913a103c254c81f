#include "guide/grid/program_sheet.h"

#include "guide/reminders/program_reminders.h"
#include "store/store.h"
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

} // namespace

QCoro::Task<> futureProgramSheet(MediaItem channel, EpgProgram program,
                                 std::function<bool()> wanted) {
  return openMenu({.title = program.timeLabel() + u" · "_qs + program.title,
                   .subtitle = Store::get().arrangements().channelName(channel),
                   .rows = {{reminderRow(hasProgramReminder(channel, program)),
                             [=] { return toggleProgramReminder(channel, program); }}}},
                  wanted);
}
