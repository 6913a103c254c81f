#pragma once

#include "playback/play_request.h"

/// What has started by itself since the last sign that somebody is there. One for the process,
/// since it spans the titles of an evening; never saved.
class StillWatching {
public:
  using Titles = QList<std::pair<QString, MediaKind>>;

  static StillWatching& get();

  void touched(const PlayRequest& playing, int second);
  void startedByItself(const MediaItem& item) { _slept.append({item.id, item.kind}); }

  /// The next automatic start is one too many.
  bool shouldAsk() const { return _slept.size() >= 2; }
  const Titles& slept() const { return _slept; }
  /// The title that played at the last touch, from there.
  const std::optional<PlayRequest>& backToTouch() const { return _backTo; }

private:
  Titles _slept;
  std::optional<PlayRequest> _backTo;
};
