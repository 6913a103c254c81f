/*
 * Shows the controls on input and hides them after four seconds. Input comes in through wake,
 * which refuses under a card, after a failure and during a steady wait; scheduleHide then runs or
 * stops the one timer.
 */
#include "player/controls/player_controls.h"

#include "playback/playback.h"
#include "ui/pages/page.h"

PlayerControls::PlayerControls(Playback& playback) : _playback(playback) {
  connect(&playback, &Playback::failureShown, this, [this] { setVisible(false); });
  connect(playback.steadyWait(), &SteadyWait::activeChanged, this, [this] { setVisible(false); });
  connect(&playback, &Playback::intentChanged, this, [this](bool, const QString& reason) {
    // A change of intent with any other reason leaves the controls as they are.
    if (reason == u"user") wake();
  });
}

void PlayerControls::watch(Page& page) {
  _page = &page;
  connect(&page, &Page::coveredChanged, this, &PlayerControls::scheduleHide);
  scheduleHide();
  focus(Row::Buttons);
}

void PlayerControls::wake() {
  if (_covered || _playback.hasFailed() || _playback.steadyWait()->isActive()) return;
  emit woken();
  setVisible(true);
  scheduleHide();
}

void PlayerControls::focus(Row row) {
  if (row == Row::Upper)
    emit upperRowWanted();
  else
    emit buttonsWanted();
}

void PlayerControls::setCovered(bool covered) {
  _covered = covered;
  if (covered) setVisible(false);
}

void PlayerControls::setHeld(bool held) {
  _held = held;
  scheduleHide();
}

void PlayerControls::scheduleHide() {
  // A covered page keeps the controls up, whereas setCovered hides them. When the hold or the
  // cover ends, this runs again and grants a full four seconds.
  if (_held || (_page && _page->isCovered()))
    _hideTimer.stop();
  else
    _hideTimer.once(4s, [this] { setVisible(false); });
}

void PlayerControls::setVisible(bool visible) {
  if (std::exchange(_visible, visible) != visible) emit visibleChanged();
}
