#include "player/controls/player_keys.h"
#include "player/controls/seek_preview.h"
#include "player/controls/time_texts.h"
#include "player/playing_title.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

TEST(SeekPreview, AddsUpPressesWithinTheTitle) {
  struct Case {
    const char* what;
    int duration;
    std::vector<SeekPreview::Press> presses;
    int target;
  };
  const Case cases[] = {
      {"there and back", 600, {{10}, {10}, {-10}}, 70},
      {"stops at the end", 75, {{10}, {10}, {-10}}, 65},
      {"stops at the start", 600, {{-90}, {10}}, 10},
      {"has no end without a duration", 0, {{90}, {90}}, 240},
      {"a held key is slow", 600, {{30}, {30, true, 749ms}, {30, true, 750ms}}, 95},
      {"a held key turns at once", 600, {{30}, {-30, true, 50ms}}, 85},
  };
  for (const Case& each : cases) {
    SeekPreview preview;
    for (const auto& press : each.presses) preview.move(press, 60, each.duration);
    EXPECT_EQ(preview.deltaSeconds(), each.target - 60) << each.what;
    EXPECT_EQ(preview.takeTarget(), each.target) << each.what;
    EXPECT_FALSE(preview.target()) << each.what;
  }
}

TEST(PlayerKeys, MeanWhatTheScreenCallsFor) {
  using enum KeyAction;
  const KeyContext film{.hasDuration = true};
  const KeyContext filmControls{.controlsVisible = true, .hasDuration = true};
  const KeyContext seekBar{.controlsVisible = true, .upperRowFocused = true};
  const KeyContext channel{.live = true, .canZap = true};
  const KeyContext channelControls{.live = true, .controlsVisible = true, .canZap = true};
  const KeyContext behind{.live = true, .controlsVisible = true, .behindLive = true};
  const KeyContext zapping{
      .live = true, .controlsVisible = true, .behindLive = true, .choosingChannel = true};
  const KeyContext zappingAbove{.live = true, .upperRowFocused = true, .choosingChannel = true};
  const KeyContext strip{.live = true, .miniGuideOpen = true, .canZap = true};
  const KeyContext typing{.live = true, .canZap = true, .typingNumber = true};
  struct Case {
    KeyContext context;
    QKeyCombination key;
    KeyAction action;
  };
  const Case cases[] = {
      {film, Qt::Key_Escape, Leave},
      {film, Qt::Key_Left, SeekBack},
      {film, Qt::Key_Space, TogglePlay},
      {film, Qt::Key_Red, Wake},
      {film, Qt::Key_Up, Wake},
      {film, Qt::SHIFT | Qt::Key_5, JumpToTenth},
      {film, Qt::KeypadModifier | Qt::Key_5, Wake},
      {film, Qt::KeypadModifier | Qt::Key_Plus, Wake},
      {film, Qt::KeypadModifier | Qt::Key_Minus, VolumeDown},
      {film, Qt::CTRL | Qt::Key_F, Pass},
      {filmControls, Qt::Key_Left, WakeAndPass},
      {filmControls, Qt::Key_Up, FocusUpperRow},
      {seekBar, Qt::Key_Up, WakeAndPass},
      {seekBar, Qt::Key_Down, FocusButtons},
      {channel, Qt::Key_Left, OpenMiniGuide},
      {channel, Qt::KeypadModifier | Qt::Key_5, TypeChannelDigit},
      {channelControls, Qt::Key_Up, PreviousChannel},
      {behind, Qt::Key_Up, FocusUpperRow},
      {behind, Qt::Key_Down, NextChannel},
      {zapping, Qt::Key_Up, PreviousChannel},
      {zappingAbove, Qt::Key_Down, NextChannel},
      {strip, Qt::Key_Back, CloseMiniGuide},
      {strip, Qt::Key_Down, Pass},
      {strip, Qt::Key_MediaPause, Pause},
      {typing, Qt::Key_Return, CommitChannelNumber},
      {{.live = true}, Qt::Key_5, Wake},
      {{.miniMode = true}, Qt::Key_Back, LeaveMiniWindow},
      {{.failed = true}, Qt::Key_K, Pass},
      {{.failed = true}, Qt::Key_Down, Pass},
      {{.live = true, .failed = true}, Qt::Key_Up, PreviousChannel},
      {{.failed = true}, Qt::Key_Back, Leave},
  };
  for (const Case& each : cases)
    EXPECT_EQ(actionFor(each.key.key(), each.key.keyboardModifiers(), each.context), each.action)
        << "row " << &each - cases;
}

TEST(PlayingTitle, LosesTheProvidersTags) {
  const std::tuple<MediaKind, QString, QString> cases[] = {
      {MediaKind::vod, "|FR| Wonder Woman 1984 (2020) HD", "Wonder Woman 1984"},
      {MediaKind::series, "FR| Dark (2017) — S1E3 · Secrets", "Dark — S1 E3 · Secrets"},
      {MediaKind::live, "FR| Palisse 2 HD", "FR| Palisse 2 HD"},
  };
  for (const auto& [kind, title, shown] : cases) {
    const PlayRequest request{.title = title, .item = MediaItem{.kind = kind}};
    EXPECT_EQ(PlayingTitle(request).title(), shown);
  }
}

TEST(TimeTexts, ReadAsOnASetTopBox) {
  I18n::setLang(AppLang::en);
  const QDateTime eight({2025, 3, 7}, {20, 0});
  const std::pair<QString, QString> cases[] = {
      {endClock(eight, 100, 100), ""},
      {timeLeftLine(eight, 3000, 430, 2), "42 min left  ·  ends at 20:21"},
      {timeLeftLine(eight, 3000, 2970, 1), "Almost done  ·  ends at 20:00"},
      {timeLeftLine(eight, 0, 12, 1), ""},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}
