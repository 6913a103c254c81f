#pragma once

#include "playback/state/playback_state.h"

/// Tells a film or an episode from what some providers send in its place: a short message, such as
/// that the subscription has ended.
class NoticeCheck {
public:
  /// `isLockedOut` asks the provider whether it turns the account away.
  NoticeCheck(const PlaybackState& state, std::function<QCoro::Task<bool>()> isLockedOut)
      : _state(state), _isLockedOut(std::move(isLockedOut)) {}

  void newAttempt() { _isTitle = false; }
  /// What plays lasts `seconds`. The answer comes at once, unless only the provider knows it.
  QCoro::Task<bool> isNotice(double seconds);

private:
  QCoro::Task<bool> ask(double seconds);

  const PlaybackState& _state;
  const std::function<QCoro::Task<bool>()> _isLockedOut;
  bool _isTitle = false; ///< as the provider has said
  SingleFlight<bool> _asking;
};
