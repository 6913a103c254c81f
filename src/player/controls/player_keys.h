#pragma once

#include <Qt>

/// What a key does in the player.
enum class KeyAction {
  Pass, ///< Left to the focused tile and to the movement of the focus.
  Swallow,
  Leave,
  CancelNext,
  CloseMiniGuide,
  LeaveMiniWindow,
  Play,
  Pause,
  TogglePlay,
  ShowHelp,
  TypeChannelDigit,
  CommitChannelNumber,
  JumpBack,    ///< By ten seconds, whatever the seek step is.
  JumpForward, ///< Likewise.
  JumpToTenth,
  ToggleMute,
  ToggleFullscreen,
  SubtitleMenu,
  AudioMenu,
  VolumeUp,
  VolumeDown,
  PreviousChannel,
  NextChannel,
  OpenMiniGuide,
  SeekBack,
  SeekForward,
  FocusUpperRow,
  FocusButtons,
  Wake,
  WakeAndPass,
};

/// What is on screen when a key arrives.
struct KeyContext {
  bool live = false;
  bool failed = false;      ///< The error screen is up.
  bool overlayUp = false;   ///< a card lies over the picture, and has the keys
  bool nextOffered = false; ///< that card offers the next episode
  bool controlsVisible = false;
  bool behindLive = false; ///< The way back to live is offered, in the seek bar's place.
  bool upperRowFocused = false;
  bool hasDuration = false;
  bool miniMode = false;
  bool miniGuideOpen = false;
  bool canZap = false; ///< There is another channel to go to.
  bool typingNumber = false;
  bool choosingChannel = false; ///< by its number, or by steps
};

/// The player's key table. It sees only presses that the focused control has left.
KeyAction actionFor(int key, Qt::KeyboardModifiers modifiers, const KeyContext& context);
/// A held key only walks along the controls: it never seeks, zaps or toggles again from here.
KeyAction actionForRepeat(int key, const KeyContext& context);
