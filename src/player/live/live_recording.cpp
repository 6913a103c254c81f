/*
 * Starts and stops the recording of the playing channel and describes it for the button. No
 * recording state is held here: `plan` asks the scheduler each time, so a recording started
 * elsewhere shows up as well. `toggle` stops a running one or opens a menu of limits, whose rows
 * call `start`. The signals of the downloads and the scheduler are passed on as `changed`.
 */
#include "player/live/live_recording.h"

#include "downloads/downloads.h"
#include "downloads/rec_scheduler.h"
#include "playback/playback.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"

LiveRecording::LiveRecording(Playback& playback) : _playback(playback) {
  if (!playback.isLive()) return;
  // The badge depends on both: the scheduler knows the plan, the downloads know its error.
  connect(&Downloads::get(), &Downloads::changed, this, &LiveRecording::changed);
  connect(&RecScheduler::instance(), &RecScheduler::changed, this, &LiveRecording::changed);
  connect(&RecScheduler::instance(), &RecScheduler::finished, this,
          [this](const QString& sourceId, const QString& channelId) {
            const PlayRequest& playing = _playback.request();
            // The signal comes for other channels too, so source and channel must both match
            // before anything is said here.
            if (sourceId == playing.sourceId && channelId == playing.item->id)
              showToast(I18n::l("Enregistrement terminé (limite atteinte) — dans Téléchargements.",
                                "Recording finished (time limit) — in Downloads."));
          });
}

const PlannedRec* LiveRecording::plan() const {
  if (!_playback.isLive()) return nullptr;
  const PlayRequest& playing = _playback.request();
  return RecScheduler::instance().running(playing.sourceId, playing.item->id);
}

QString LiveRecording::badge() const {
  const PlannedRec* running = plan();
  // A running plan must have its entry in the downloads, found by `recordKey`. An entry with an
  // error hides the badge, though `isRunning` stays true.
  if (!running || !Downloads::get().find(running->recordKey)->error.isEmpty()) return {};
  return running->limit.isEmpty() ? u"REC"_qs : u"REC · "_qs + running->limit;
}

void LiveRecording::toggle() {
  // The result of `stopKeep` decides between the two messages: something was kept, or nothing was.
  if (const PlannedRec* running = plan())
    return showToast(Downloads::get().stopKeep(running->recordKey)
                         ? I18n::l("Enregistrement arrêté — dans Téléchargements.",
                                   "Recording stopped — in Downloads.")
                         : I18n::l("Rien n’a pu être enregistré.", "Nothing could be recorded."));
  const auto row = [this](const QString& text, int minutes) {
    // Copies `minutes`, because the row is chosen after `toggle` has returned. 0 stands for no
    // limit.
    return MenuRow{{.text = text}, [=, this] { start(minutes); }};
  };
  detach(openMenu(
      Menu{.title = I18n::l("Arrêter l'enregistrement après…", "Auto-stop the recording after…"),
           .rows = {row(I18n::l("30 minutes", "30 minutes"), 30),
                    row(I18n::l("1 heure", "1 hour"), 60), row(I18n::l("2 heures", "2 hours"), 120),
                    row(I18n::l("3 heures", "3 hours"), 180),
                    row(I18n::l("Sans limite (manuel)", "No limit (manual)"), 0)}},
      _life.now()));
}

/// Where it gets no line or no stream, the queue's own message follows and takes this one's place.
void LiveRecording::start(int minutes) {
  // A recording may have begun elsewhere while the menu was open.
  if (plan()) return;
  const PlayRequest& playing = _playback.request();
  RecScheduler::instance().recordNow(playing.sourceId, *playing.item, minutes);
  // The scheduler is asked again to see whether the recording took hold; without a plan there is
  // no start to announce and no limit to read.
  if (!plan()) return;
  showToast(minutes == 0 ? I18n::l("Enregistrement démarré — appuie sur ⏹ pour arrêter.",
                                   "Recording started — press ⏹ to stop.")
                         : I18n::l("Enregistrement démarré — arrêt auto dans %1.",
                                   "Recording started — auto-stops in %1.")
                               .arg(plan()->limit));
}
