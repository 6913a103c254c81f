/*
 * Shows picks one by one with a countdown and launches the one that is not passed in time.
 * offerPicks() opens the page and waits for its answer, which LaunchPicker gives through
 * decided(): a place in the list, or an invalid value when all were passed. Each new pick starts
 * the count again.
 */
#include "discover/launch_picker.h"

#include "cards/continue_entry.h"
#include "cards/open_title.h"
#include "resume/resume.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

QCoro::Task<> offerPicks(QList<LaunchPick> picks) {
  if (picks.isEmpty()) {
    showToast(
        I18n::l("Rien de nouveau à proposer pour l’instant.", "Nothing new to suggest right now."));
    co_return;
  }
  const QVariant place =
      co_await Pages::get().open("surprise", {{"picks", QVariant::fromValue(picks)}});
  if (!place.isValid()) co_return;
  const LaunchPick pick = picks.at(place.toInt());
  // A pick without `resume` must have a `card`, as it is read here without a check.
  if (pick.resume)
    co_await resumeEntry(*pick.resume);
  else
    co_await openTitle(
        {.item = pick.card->item, .versions = pick.card->versions, .autoplay = true});
}

void LaunchPicker::setPicks(const QVariant& picks) {
  _picks = picks.value<QList<LaunchPick>>();
  _place = 0;
  emit changed();
}

QVariant LaunchPicker::item() const {
  const LaunchPick pick = _picks.value(_place);
  if (pick.resume) return QVariant::fromValue(titleOf(*pick.resume));
  // Without picks, value() gives an empty pick with neither part, hence the empty item.
  return QVariant::fromValue(pick.card ? pick.card->item : MediaItem());
}

QString LaunchPicker::title() const {
  const LaunchPick pick = _picks.value(_place);
  return pick.resume ? titleText(*pick.resume) : pick.title;
}

void LaunchPicker::launch() {
  // Stopped before answering, so that the timer can't launch a second time.
  _tick.stop();
  emit decided(_place);
}

void LaunchPicker::pass() {
  // Holds on the last pick, such as place 2 of 3, and for an empty list as well.
  if (_place + 1 >= _picks.size()) {
    _tick.stop();
    emit decided({});
    return;
  }
  ++_place;
  emit changed();
  countAnew();
}

void LaunchPicker::setCounting(bool counting) {
  // Setting the same value again must not restart the count. A pause isn't resumed where it stood:
  // the count begins anew at 5.
  if (std::exchange(_isCounting, counting) != counting) countAnew();
}

void LaunchPicker::countAnew() {
  _tick.stop();
  if (_isCounting) {
    _secondsLeft = seconds;
    _tick.every(1s, [this] {
      // Ticks announce 4, 3, 2 and 1; the fifth launches instead of announcing 0.
      if (--_secondsLeft == 0) return launch();
      emit ticked();
    });
  }
  emit ticked();
}
