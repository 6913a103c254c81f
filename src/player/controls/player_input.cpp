/*
 * Turns a key into an effect in three steps: it gathers the state of the session into a
 * KeyContext, lets the key table choose an action from that, and carries the action out. The table
 * never sees the player, so a rule that needs a new condition needs a new field in the context
 * too.
 */
#include "player/controls/player_input.h"

#include "player/controls/player_keys.h"
#include "player/player.h"
#include "ui/focus/remote_keys.h"
#include "ui/pages/pages.h"

namespace {

using enum KeyAction;

// The player must have a session here. In the mini window the controls count as hidden even if
// they are marked visible, so keys follow the rules for a bare picture.
KeyContext contextOf(Player& player) {
  PlayerSession& session = *player.session();
  const bool mini = player.window()->miniMode();
  return {.live = session.playback()->isLive(),
          .failed = session.playback()->hasFailed(),
          .overlayUp = session.playback()->steadyWait()->isActive() || session.cards()->isUp(),
          .nextOffered = session.cards()->card() == EndCards::Next,
          .controlsVisible = session.controls()->isVisible() && !mini,
          .behindLive = session.live()->isBehind(),
          .upperRowFocused = session.controls()->isUpperRowFocused(),
          .hasDuration = session.playback()->duration() >= 1,
          .miniMode = mini,
          .miniGuideOpen = session.zapping()->isMiniGuideOpen(),
          .canZap = session.zapping()->canZap(),
          .typingNumber = session.zapping()->isTyping(),
          .choosingChannel = session.zapping()->isChoosing()};
}

void showHelp(bool live) {
  const QString name = u"remote_help"_qs;
  // A further press while the help is open must not stack a second page.
  if (!Pages::get().find(name))
    Pages::get().push(
        name, {{"place", live ? u"playerLive"_qs : u"player"_qs}, {"seekStep", Seeking::step()}});
}

void perform(KeyAction action, int key, Player& player) {
  PlayerSession& session = *player.session();
  Playback& playback = *session.playback();
  PlayerControls& controls = *session.controls();
  Seeking& seeking = *session.seeking();
  Zapping& zapping = *session.zapping();
  // Cases that return leave the controls alone; cases that break go on to the wake at the end. A
  // new action has to choose between the two.
  switch (action) {
  case Leave: return player.leave();
  case CancelNext: return session.cards()->cancelNext();
  case CloseMiniGuide: return zapping.setMiniGuideOpen(false);
  case OpenMiniGuide: return zapping.setMiniGuideOpen(true);
  case LeaveMiniWindow: return player.window()->toggleMini();
  case ToggleFullscreen: return player.window()->toggleFullscreen();
  case Play: return playback.setPlaying(true);
  case Pause: return playback.setPlaying(false);
  case TogglePlay: return playback.togglePlay();
  case ShowHelp: return showHelp(playback.isLive());
  case SubtitleMenu: return player.showSubtitleMenu();
  case AudioMenu: return player.showAudioMenu();
  case TypeChannelDigit: return zapping.typeDigit(RemoteKeys::digitOf(key));
  case CommitChannelNumber: return zapping.commitNumber();
  case PreviousChannel: return zapping.step(-1);
  case NextChannel: return zapping.step(1);
  case JumpBack: return seeking.seek(-10);
  case JumpForward: return seeking.seek(10);
  // The divisor is a floating-point number, so digit 7 gives 0.7 and not 0.
  case JumpToTenth: return seeking.seekToFraction(RemoteKeys::digitOf(key) / 10.0);
  case SeekBack: return seeking.seek(-Seeking::step());
  case SeekForward: return seeking.seek(Seeking::step());
  case Pass:
  case Swallow: return;

  // These leave it to the key to wake the controls.
  case ToggleMute: session.volume().toggleMute(); break;
  case VolumeUp: session.volume().nudge(10); break;
  case VolumeDown: session.volume().nudge(-10); break;
  case FocusUpperRow: controls.focus(PlayerControls::Row::Upper); break;
  case FocusButtons: controls.focus(PlayerControls::Row::Buttons); break;
  case Wake:
  case WakeAndPass: break;
  }
  controls.wake();
}

} // namespace

bool handlePlayerKey(Player& player, int key, Qt::KeyboardModifiers modifiers, bool repeat) {
  // The state is read once, before the action changes it, so both the choice and the result refer
  // to the moment of the press.
  const KeyContext context = contextOf(player);
  const KeyAction action =
      repeat ? actionForRepeat(key, context) : actionFor(key, modifiers, context);
  perform(action, key, player);
  // WakeAndPass has done its part by now, but the focused control still needs the key.
  return action != Pass && action != WakeAndPass;
}
