/*
 * Decides what a key means from the key, its modifiers and a KeyContext alone, without changing
 * anything. The helpers each cover one group of keys, and most answer with an empty optional when
 * the key is not theirs. actionFor asks them in turn and takes the first answer, so their order is
 * the priority of the rules.
 */
#include "player/controls/player_keys.h"

#include "ui/focus/remote_keys.h"

#include <optional>

namespace {

using enum KeyAction;
using Action = std::optional<KeyAction>;

bool isDigit(int key) { return RemoteKeys::digitOf(key) >= 0; }

// Undoes one thing per press, in this order: with the next episode offered in the mini window, the
// first press cancels the offer and leaves the window as it is.
KeyAction back(const KeyContext& context) {
  if (context.nextOffered) return CancelNext;
  if (context.miniGuideOpen) return CloseMiniGuide;
  return context.miniMode ? LeaveMiniWindow : Leave;
}

// X11 and Wayland report the one play/pause key of keyboards and remotes as "play".
#ifdef Q_OS_WIN
constexpr KeyAction playKeyAction = Play;
#else
constexpr KeyAction playKeyAction = TogglePlay;
#endif

Action remoteKey(int key) {
  switch (key) {
  case Qt::Key_MediaPlay: return playKeyAction;
  case Qt::Key_MediaPause: return Pause;
  case Qt::Key_MediaTogglePlayPause: return TogglePlay;
  case Qt::Key_Menu: return ShowHelp;
  default: return {};
  }
}

Action channelNumber(int key, const KeyContext& context) {
  if (!context.canZap) return {};
  // OK commits just while a number is being typed; otherwise it falls through to the later rules.
  if (context.typingNumber && RemoteKeys::isOk(key)) return CommitChannelNumber;
  return isDigit(key) ? Action(TypeChannelDigit) : std::nullopt;
}

Action shortcut(int key, bool keypad, const KeyContext& context) {
  // Digits get here if channelNumber did not claim them. In a film, 7 on the main keys jumps to 70
  // %, while a keypad digit goes on to the later rules.
  if (isDigit(key) && !keypad && !context.live && context.hasDuration) return JumpToTenth;
  switch (key) {
  case Qt::Key_K:
  case Qt::Key_P: return TogglePlay;
  case Qt::Key_J: return JumpBack;
  case Qt::Key_L: return JumpForward;
  case Qt::Key_M: return ToggleMute;
  case Qt::Key_F: return ToggleFullscreen;
  case Qt::Key_S: return SubtitleMenu;
  case Qt::Key_C: return AudioMenu;
  case Qt::Key_Equal:
  case Qt::Key_Plus: return keypad ? std::nullopt : Action(VolumeUp);
  case Qt::Key_Minus: return VolumeDown;
  default: return {};
  }
}

/// Up and Down zap, unless they are the only way to the button above the others, or back from it.
/// That they aren't while they choose a channel.
Action vertical(int key, const KeyContext& context) {
  // A film has an upper row whenever the controls show, a channel just when it is behind live.
  // There the first Up moves the focus, and a second one zaps.
  const bool upperRow = context.controlsVisible && (!context.live || context.behindLive);
  const bool movesFocus = !context.choosingChannel;
  if (key == Qt::Key_Up && movesFocus && upperRow && !context.upperRowFocused) return FocusUpperRow;
  if (key == Qt::Key_Down && movesFocus && context.upperRowFocused) return FocusButtons;
  if (context.live && key == Qt::Key_Up) return PreviousChannel;
  if (context.live && key == Qt::Key_Down) return NextChannel;
  return {};
}

/// A dead channel doesn't stop the zapping; all else belongs to the screen's buttons.
KeyAction onErrorScreen(int key, const KeyContext& context) {
  if (const auto action = channelNumber(key, context)) return *action;
  if (context.live && key == Qt::Key_Up) return PreviousChannel;
  return context.live && key == Qt::Key_Down ? NextChannel : Pass;
}

KeyAction withoutControls(int key, const KeyContext& context) {
  // Without another channel, or in the mini window, there is no guide to open, so Left seeks.
  if (key == Qt::Key_Left) return context.canZap && !context.miniMode ? OpenMiniGuide : SeekBack;
  if (key == Qt::Key_Right) return SeekForward;
  return RemoteKeys::isOk(key) ? TogglePlay : Wake;
}

} // namespace

KeyAction actionFor(int key, Qt::KeyboardModifiers modifiers, const KeyContext& context) {
  // Back comes before the overlay and error checks, as it must still cancel the next episode or
  // leave from there.
  if (RemoteKeys::isBack(key)) return back(context);
  // Shift is no command key: some layouts need it for digits and for "+".
  if (context.overlayUp || !RemoteKeys::isPlain(int(modifiers & ~Qt::ShiftModifier))) return Pass;
  if (context.failed) return onErrorScreen(key, context);
  if (const auto action = remoteKey(key)) return *action;
  if (const auto action = channelNumber(key, context)) return *action;
  if (const auto action = shortcut(key, modifiers.testFlag(Qt::KeypadModifier), context))
    return *action;
  // With the mini guide open, media keys, channel numbers and shortcuts still work, but arrows and
  // OK belong to the guide.
  if (context.miniGuideOpen) return Pass;
  if (const auto action = vertical(key, context)) return *action;
  return context.controlsVisible ? WakeAndPass : withoutControls(key, context);
}

KeyAction actionForRepeat(int key, const KeyContext& context) {
  if (!context.controlsVisible) return Pass;
  // Left and Right may walk on while held. Other keys are swallowed, so that a held OK does not
  // press its button again.
  return key == Qt::Key_Left || key == Qt::Key_Right ? WakeAndPass : Swallow;
}
