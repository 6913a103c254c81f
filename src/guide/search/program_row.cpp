/*
 * Makes the row that shows a found programme, and keeps a list of such rows up to date. `of`
 * derives all that is shown from the channel, the programme, the clock and the reminders, so
 * `refresh` simply builds every row again, at each change of a reminder and every 30 s.
 */
#include "guide/search/program_row.h"

#include "guide/reminders/program_reminders.h"
#include "media/quality.h"
#include "store/store.h"

ProgramRow ProgramRow::of(const MediaItem& channel, const EpgProgram& program) {
  const QDateTime now = Clock::now();
  const auto onAir = program.progressAt(now);
  // A name that differs from the channel's own comes from the user's arrangements and is shown
  // untouched; only the source's name is cleaned.
  const QString name = Store::get().arrangements().channelName(channel);
  return {.key = QStringList{channel.id, QString::number(program.start.toMSecsSinceEpoch()),
                             program.title}
                     .join(u'|'),
          .channel = channel,
          .program = program,
          .channelName = name == channel.name ? Quality::cleanTitle(name) : name,
          .isNow = onAir.has_value(),
          .isComing = program.start.isValid() && program.start > now,
          .progress = onAir ? onAir->progress : 0,
          .hasReminder = hasProgramReminder(channel, program)};
}

ProgramRows::ProgramRows(QObject* parent) : RowsModel(parent) {
  connect(&ProgramReminders::instance(), &ProgramReminders::changed, this, &ProgramRows::refresh);
  _tick.every(30s, [this] { refresh(); });
}

void ProgramRows::refresh() {
  for (int row = 0; row < count(); ++row)
    update(row, ProgramRow::of(at(row).channel, at(row).program));
}
